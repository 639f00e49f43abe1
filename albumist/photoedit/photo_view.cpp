#include "albumist/photoedit/photo_view.h"

#include <cmath>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/script_host.h"
#include "albumist/foundation/script_value.h"
#include "albumist/gob/gob.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/toolkit/message_boxes.h"
#include "albumist/toolkit/scoped_value.h"

using namespace platform;

const RuntimeClass& AB_PhotoView::GetRuntimeClass() const {
    return RuntimeClassOf<AB_PhotoView>();
}

AB_AlbumDoc& AB_PhotoView::document() const {
    return static_cast<AB_AlbumDoc&>(*GetDocument());
}

PV_Frame& AB_PhotoView::frame() const {
    return static_cast<PV_Frame&>(*CFrameWnd::Around(window()));
}

Rect AB_PhotoView::Area() const {
    return Inflate(GetClientRect(window()), -PV_Viewport::margin, -PV_Viewport::margin);
}

void AB_PhotoView::SetPhoto(const ici::Value& photo) {
    photo_ = ICI_Hold(photo);
}

void AB_PhotoView::OnInitialUpdate() {
    undo_index_ = document().GetUndoIndex();
    const VWDX_Display& display = GetViewContent().display();
    cropper_.emplace(display);
    border_ = {display, VWDX_CreateQuadOutlineNode(display, {}, PV_Viewport::margin, white)};
    GetViewContent().AppendChild(border_);
    GetViewContent().AppendChild(cropper_->root());

    ReadPhotoInfo();
    const Rect screen = GetWorkArea(GetWindowRect(frame()));
    const double pixels = std::min<double>(document().PhotoGetAreaInPixels(photo_),
                                           screen.width() * screen.height() / 4);
    const UT_Rect& bounds = viewport_.bounds;
    viewport_.SetZoom(std::sqrt(pixels / (bounds.Width() * bounds.Height())));
    FitFrame(viewport_.PhotoSize(), bounds.Centre());
    OnUpdate(nullptr, 0, nullptr);
}

void AB_PhotoView::OnDestroy() {
    if (cropper_ && GetDocument() && !document().album().is_null())
        document().DiscardUndosAfterIndex(undo_index_);
    closing_ = true;
    image_.SetGob(nullptr);
    VQK_View::OnDestroy();
}

bool AB_PhotoView::IsPhotoInAlbum() const {
    const ici::Root pages = document().GetPages();
    for (size_t page = 0; page < pages.get().size(); ++page) {
        const ici::Root photos = document().PagePhotos(pages.get().at(page));
        for (size_t photo = 0; photo < photos.get().size(); ++photo)
            if (photos.get().at(photo).object() == photo_.get().object())
                return true;
    }
    return false;
}

void AB_PhotoView::OnUpdate(CView*, LParam, CObject*) {
    if (!cropper_ || closing_)
        return;
    if (!IsPhotoInAlbum()) {
        closing_ = true;
        return frame().RequestClose();
    }
    const std::string paths[] = {document().PhotoGetImagePath(photo_)};
    if (document().PhotoGetAutoCorrect(photo_) && !GetAlbumShell().PrepareCorrections(paths))
        return document().PhotoSetAutoCorrect(photo_, false, true);

    const VQK_RedrawLock lock(*this);
    const Size before = viewport_.PhotoSize();
    const bool showed_all = before.width <= Area().width() && before.height <= Area().height();
    const UT_Point centre = viewport_.PointAtCentre(Area());
    if (ReadPhotoInfo() && viewport_.PhotoSize() != before)
        FitFrame(showed_all ? viewport_.PhotoSize() : Area().size(), viewport_.bounds.Centre());
    else
        Place(centre);
}

bool AB_PhotoView::ReadPhotoInfo() {
    const ici::Root info = document().PhotoGetPhotoViewInfo(photo_);
    const UT_Rect bounds = UT_Rect::FromScript(ICI_Fetch(info, "photo_bounds"_key));
    viewport_.SetPhoto(bounds, ICI_FetchInt(info, "width"_key));

    std::optional<UT_Rect> crop;
    if (const ici::Value value = ICI_Fetch(info, "crop_bounds"_key); !value.is_null())
        crop = UT_Rect::FromScript(value);
    const ici::Value rule = ICI_Fetch(info, "autoclip"_key);
    const std::string_view autoclip = rule.is(ici::Kind::String) ? rule.text() : "";
    auto_clipped_ = autoclip == "fixed" || autoclip == "swap";
    const UT_Rect shape = crop.value_or(bounds);
    cropper_->SetCrop({.limits = bounds,
                       .aspect = auto_clipped_ ? shape.Width() / shape.Height() : 0,
                       .may_turn = autoclip != "fixed"},
                      crop);

    const RC_Ptr<O_GodTag> tag = ICI_GetHandle<O_Gob>(ICI_Fetch(info, "igob"_key))->GetGodTag();
    auto* record = tag ? dynamic_cast<GOD_RendrixGob*>(&tag->record()) : nullptr;
    const bool is_new = image_.SetGob(RC_Ptr<GOD_RendrixGob>(record));
    cropper_->SetPhoto(image_.pixels());
    return is_new;
}

// The window never has more room than the photo fills.
void AB_PhotoView::FitFrame(Size room, UT_Point centre) {
    constexpr int margins = 2 * PV_Viewport::margin;
    const Size photo = viewport_.PhotoSize();
    const Size most = {photo.width + margins, photo.height + margins};
    {
        const VQK_ScopedValue guard(placing_, true);
        frame().FitWindowToClient({std::min(room.width + margins, most.width),
                                   std::min(room.height + margins, most.height)},
                                  most);
    }
    Place(centre);
}

// The window grows with the photo, up to three quarters of the screen.
void AB_PhotoView::ZoomTo(double zoom, UT_Point centre) {
    const double before = viewport_.zoom;
    viewport_.SetZoom(zoom);
    const Size screen = GetWorkArea(GetWindowRect(frame())).size();
    const Size now =
        Inflate(GetWindowRect(window()), -PV_Viewport::margin, -PV_Viewport::margin).size();
    const auto grown = [&](int length, int of_screen) {
        const int wanted = int(std::ceil((length + 1) * viewport_.zoom / before));
        return std::max(length, std::min(wanted, of_screen * 3 / 4 - 2 * PV_Viewport::margin));
    };
    FitFrame({grown(now.width, screen.width), grown(now.height, screen.height)}, centre);
}

void AB_PhotoView::OnSize(uint32_t kind, int width, int height) {
    VQK_View::OnSize(kind, width, height);
    if (cropper_ && !placing_ && !closing_)
        Place(viewport_.PointAtCentre(placed_area_));
}

void AB_PhotoView::Place(UT_Point centre) {
    const VQK_RedrawLock lock(*this);
    const Rect client = MakeRect({}, viewport_.SizeBesideBars(GetWindowRect(window()).size()));
    placed_area_ = Inflate(client, -PV_Viewport::margin, -PV_Viewport::margin);
    viewport_.CentreOn(centre, placed_area_);
    UpdateScrollBars();

    constexpr double inset = PV_Viewport::margin / 2.0;
    const double right = client.right - inset;
    const double bottom = client.bottom - inset;
    VWDX_SetQuadOutline(border_.display(), border_,
                        {{{inset, inset}, {right, inset}, {right, bottom}, {inset, bottom}}});
    cropper_->SetShadeNode(client);
    ShowPlacement();
}

void AB_PhotoView::UpdateScrollBars() {
    const VQK_ScopedValue guard(placing_, true);
    const auto set = [&](int bar, int length, int page, int position) {
        SetScrollInfo(window(), bar, {.maximum = length - 1, .page = page, .position = position});
        ShowScrollBar(window(), bar, length > page);
    };
    const Size photo = viewport_.PhotoSize();
    const Point hidden = placed_area_.corner() - viewport_.origin;
    set(SB_HORZ, photo.width, placed_area_.width(), hidden.x);
    set(SB_VERT, photo.height, placed_area_.height(), hidden.y);
    LayoutBars();
}

AB_PhotoView::Steps AB_PhotoView::GetSteps(VQK_Axis axis) const {
    const int page = axis == VQK_Axis::horizontal ? placed_area_.width() : placed_area_.height();
    return {.line = (page + 9) / 10, .page = (page + 1) / 2};
}

bool AB_PhotoView::OnScroll(uint32_t code, int position, bool) {
    const VQK_RedrawLock lock(*this);
    VQK_View::OnScroll(code, position, false);
    viewport_.origin = placed_area_.corner() -
                       Point{GetScrollPos(window(), SB_HORZ), GetScrollPos(window(), SB_VERT)};
    viewport_.KeepPhotoInArea(placed_area_);
    ShowPlacement();
    return true;
}

void AB_PhotoView::ShowPlacement() {
    cropper_->ApplyViewMatrix(viewport_.Matrix());
    cropper_->PlacePhoto(image_.Placement(viewport_));
    if (!cropper_->IsInDrawableRange())
        return CloseWithWarning(IDS_PHOTO_TOO_LARGE);
    RequestDisplayImage();
    Redraw();
}

void AB_PhotoView::RequestDisplayImage() {
    if (!closing_ && !frame().IsSizing())
        image_.Request(viewport_, placed_area_);
}

void AB_PhotoView::OnDisplayImageReady(const std::optional<std::string>& error) {
    if (error)
        return CloseWithWarning(IDS_PHOTO_NOT_SHOWN, *error);
    cropper_->SetPhoto(image_.pixels());
    ShowPlacement();
}

void AB_PhotoView::CloseWithWarning(unsigned text, const std::string& insert) {
    if (std::exchange(closing_, true))
        return;
    AfxMessageBox(UT_SubstituteParams(LoadString(text).value_or(""), insert), MB_ICONWARNING);
    if (window())
        frame().RequestClose();
}

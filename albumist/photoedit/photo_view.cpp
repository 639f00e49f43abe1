#include "albumist/photoedit/photo_view.h"

#include <climits>
#include <cmath>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/document/album_shell.h"
#include "albumist/foundation/script_host.h"
#include "albumist/foundation/script_value.h"
#include "albumist/gob/gob.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "platform/base/path.h"
#include "platform/base/scoped_value.h"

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

void AB_PhotoView::SetPhoto(const ici::Value& photo) {
    photo_ = ICI_Hold(photo);
    // Only for people who have the window read out.
    SetWindowText(window(),
                  DisplayPath(PathStripPath(document().photos().PhotoGetImagePath(photo))));
}

void AB_PhotoView::OnInitialUpdate() {
    undo_index_ = document().GetUndoIndex();
    const VWDX_Display& display = GetViewContent().display();
    cropper_.emplace(display);
    border_ = {display, VWDX_CreateQuadOutlineNode(display, {}, PV_Viewport::margin, white)};
    GetViewContent().AppendChild(cropper_->root()); // Its handles reach over the margin.
    GetViewContent().AppendChild(border_);

    if (IsPhotoGrey())
        return CloseWithWarning(IDS_PHOTO_NOT_SHOWN,
                                DisplayPath(document().photos().PhotoGetImagePath(photo_)));
    ReadPhotoInfo();
    FitNewPhoto();
    OnUpdate(nullptr, 0, nullptr);
}

void AB_PhotoView::OnDestroy() {
    closing_ = true;
    if (cropper_ && GetDocument() && !document().album().is_null()) {
        FinishAdjusting();
        if (document().IsUndoAvailableAfterIndex(undo_index_)) // Or Redo would be lost by a look.
            document().DiscardUndosAfterIndex(undo_index_);
        document().ApplicationActivated(); // The photo's file may have been replaced meanwhile.
    }
    image_.SetGob(nullptr, false);
    VQK_View::OnDestroy();
}

bool AB_PhotoView::IsPhotoInAlbum() const {
    const ici::Root pages = document().pages().GetPages();
    for (size_t page = 0; page < pages.get().size(); ++page) {
        const ici::Root photos = document().pages().PagePhotos(pages.get().at(page));
        for (size_t photo = 0; photo < photos.get().size(); ++photo)
            if (photos.get().at(photo).object() == photo_.get().object())
                return true;
    }
    return false;
}

// The album shows a box in place of a photo that it cannot draw. There is nothing to edit in that.
bool AB_PhotoView::IsPhotoGrey() const {
    return !ICI_Fetch(photo_, "_trouble"_key).is_null();
}

void AB_PhotoView::OnUpdate(CView*, LParam, CObject*) {
    if (!cropper_ || closing_)
        return;
    if (!IsPhotoInAlbum() || IsPhotoGrey()) { // The album itself says why a photo has turned grey.
        closing_ = true;
        return frame().RequestClose();
    }
    const std::string paths[] = {document().photos().PhotoGetImagePath(photo_)};
    if (document().photos().PhotoGetAutoCorrect(photo_) &&
        !GetAlbumShell().PrepareCorrections(paths))
        return document().photos().PhotoSetAutoCorrect(photo_, false, true);

    const VQK_RedrawLock lock(*this);
    const Size before = viewport_.PhotoSize();
    const bool showed_all = viewport_.VisiblePart().size() == before;
    const UT_Point centre = viewport_.PointAtCentre();
    const auto shape = [this] { return viewport_.bounds.Width() / viewport_.bounds.Height(); };
    const double shape_before = shape();
    if (!ReadPhotoInfo() || viewport_.PhotoSize() == before)
        RePlace(centre);
    else if (std::abs(shape() - shape_before) < 0.00001) // Its file has another resolution now.
        FitNewPhoto();
    else if (showed_all)
        FitPhoto(centre);
    else
        FitFrame(GetWindowRect(window()).size(), centre);
    if (!adjusting_)
        frame().tool_bar().ShowAdjustments();
}

bool AB_PhotoView::ReadPhotoInfo() {
    const ici::Root info = document().photos().PhotoGetPhotoViewInfo(photo_);
    const Size before = viewport_.PhotoSize();
    viewport_.SetPhoto(UT_Rect::FromScript(ICI_Fetch(info, "photo_bounds"_key)),
                       ICI_FetchInt(info, "width"_key));
    ReadCrop(info);

    const RC_Ptr<O_GodTag> tag = ICI_GetHandle<O_Gob>(ICI_Fetch(info, "igob"_key))->GetGodTag();
    auto* record = tag ? dynamic_cast<GOD_RendrixGob*>(&tag->record()) : nullptr;
    if (!image_.SetGob(RC_Ptr<GOD_RendrixGob>(record), viewport_.PhotoSize() == before))
        return false;
    ShowPixels();
    return true;
}

// A crop that a layout has made keeps its shape.
void AB_PhotoView::ReadCrop(const ici::Value& info) {
    std::optional<UT_Rect> crop;
    if (const ici::Value value = ICI_Fetch(info, "crop_bounds"_key); !value.is_null())
        crop = UT_Rect::FromScript(value);
    const ici::Value rule = ICI_Fetch(info, "autoclip"_key);
    const std::string_view autoclip = rule.is(ici::Kind::String) ? rule.text() : "";
    auto_clipped_ = autoclip == "fixed" || autoclip == "swap";
    const UT_Rect shape = crop.value_or(viewport_.bounds);
    cropper_->SetCrop({.limits = viewport_.bounds,
                       .aspect = auto_clipped_ ? shape.Width() / shape.Height() : 0,
                       .may_turn = autoclip != "fixed"},
                      crop);
}

// ---- Zoom and placement

void AB_PhotoView::FitNewPhoto() {
    const Rect screen = GetWorkArea(GetWindowRect(frame()));
    const double pixels = std::min<double>(document().photos().PhotoGetAreaInPixels(photo_),
                                           screen.width() * screen.height() / 4);
    const UT_Rect& bounds = viewport_.bounds;
    chosen_zoom_ = std::sqrt(pixels / (bounds.Width() * bounds.Height()));
    FitPhoto(bounds.Centre());
}

// All of the photo shows, and none of it lies under the tools.
void AB_PhotoView::FitPhoto(UT_Point centre) {
    const Size room = frame().LargestView();
    viewport_.SetZoom(std::min(chosen_zoom_, viewport_.ZoomToFit(room)));
    FitFrame(room, centre);
}

// The window never has more room than the photo fills.
void AB_PhotoView::FitFrame(Size room, UT_Point centre) {
    const VQK_RedrawLock lock(*this);
    const Size size = viewport_.ViewSizeWithin(room);
    const Size all = viewport_.ViewSizeWithin({INT_MAX, INT_MAX});
    {
        const ScopedValue guard(placing_, true);
        frame().FitWindowToClient(
            size, {std::max(all.width, size.width), std::max(all.height, size.height)});
    }
    RePlace(centre);
}

// The window grows with the photo, up to three quarters of the screen.
void AB_PhotoView::ZoomTo(double zoom, UT_Point centre) {
    const double before = viewport_.zoom;
    viewport_.SetZoom(zoom);
    chosen_zoom_ = viewport_.zoom;
    const auto grown = [&](int length, int of_screen) {
        const int wanted = static_cast<int>(std::ceil(length * viewport_.zoom / before));
        return std::max(length, std::min(wanted, of_screen * 3 / 4));
    };
    const Size screen = GetWorkArea(GetWindowRect(frame())).size();
    const Size now = GetWindowRect(window()).size();
    FitFrame({grown(now.width, screen.width), grown(now.height, screen.height)}, centre);
}

void AB_PhotoView::OnSize(uint32_t kind, int width, int height) {
    VQK_View::OnSize(kind, width, height);
    if (cropper_ && !placing_ && !closing_)
        RePlace(viewport_.PointAtCentre());
}

// In whatever size the view has now, which need not be the one that was asked for.
void AB_PhotoView::RePlace(UT_Point centre) {
    const VQK_RedrawLock lock(*this);
    viewport_.SetViewSize(GetWindowRect(window()).size());
    viewport_.CentreOn(centre);
    UpdateScrollBars();

    const Rect client = Inflate(viewport_.area, PV_Viewport::margin, PV_Viewport::margin);
    constexpr double inset = PV_Viewport::margin / 2.0;
    const double right = client.right - inset;
    const double bottom = client.bottom - inset;
    VWDX_SetQuadOutline(border_.display(), border_,
                        {{{inset, inset}, {right, inset}, {right, bottom}, {inset, bottom}}});
    cropper_->SetShadeNode(viewport_.area);
    ShowPlacement();
}

void AB_PhotoView::UpdateScrollBars() {
    const ScopedValue guard(placing_, true);
    const auto set = [&](int bar, int length, int page, int position) {
        SetScrollInfo(window(), bar, {.maximum = length - 1, .page = page, .position = position});
        ShowScrollBar(window(), bar, length > page);
    };
    const Size photo = viewport_.PhotoSize();
    const Point position = viewport_.ScrollPosition();
    set(SB_HORZ, photo.width, viewport_.area.width(), position.x);
    set(SB_VERT, photo.height, viewport_.area.height(), position.y);
    LayoutBars();
}

// A tenth and a half of what is visible, rounded up.
AB_PhotoView::Steps AB_PhotoView::GetSteps(VQK_Axis axis) const {
    const Rect& area = viewport_.area;
    const int page = axis == VQK_Axis::horizontal ? area.width() : area.height();
    return {.line = (page + 9) / 10, .page = (page + 1) / 2};
}

bool AB_PhotoView::OnScroll(uint32_t code, int position, bool) {
    const VQK_RedrawLock lock(*this);
    VQK_View::OnScroll(code, position, true);
    GetViewContent().MoveTo({}); // Only the photo moves, not its margin.
    viewport_.ScrollTo({GetScrollPos(window(), SB_HORZ), GetScrollPos(window(), SB_VERT)});
    ShowPlacement();
    return true;
}

// ---- Pixels

void AB_PhotoView::ShowPixels() {
    cropper_->SetPhoto(image_.current().pixels);
    // Scaling it anew after every strip would take longer than all the rest.
    const VWDX_Pixels& overview = image_.overview().pixels;
    if (std::exchange(stand_in_, overview.image()) != overview.image())
        cropper_->SetStandIn(overview);
}

void AB_PhotoView::ShowPlacement() {
    cropper_->ApplyViewMatrix(viewport_.Matrix());
    cropper_->PlacePhoto(image_.current().Placement(viewport_));
    cropper_->PlaceStandIn(image_.overview().Placement(viewport_));
    if (!cropper_->IsInDrawableRange())
        return CloseWithWarning(IDS_PHOTO_TOO_LARGE);
    RequestDisplayImage();
    Redraw();
}

// While an edge is dragged or a scroll bar held, each picture would be out of date before it came.
void AB_PhotoView::RequestDisplayImage() {
    if (!closing_ && !frame().IsSizing() && !IsTrackingScrollBar())
        image_.Request(viewport_, !adjusting_);
}

void AB_PhotoView::OnDisplayImageReady(const std::optional<std::string>& error) {
    if (closing_)
        return;
    if (error)
        return OnRenderFailed(*error);
    ShowPixels();
    ShowPlacement();
    ShowAdjustment();
}

// The page would fail as well and bring a second message, so the album hears of it at once.
void AB_PhotoView::OnRenderFailed(const std::string& error) {
    const ici::Root info = document().photos().PhotoGetPhotoViewInfo(photo_);
    ICI_Assign(photo_, "_trouble_told"_key, ici::Value(1));
    {
        const ScopedValue ignores_updates(closing_, true);
        ICI_GetHandle<O_Gob>(ICI_Fetch(info, "igob"_key))->ReportRenderError(error);
    }
    CloseWithWarning(IDS_PHOTO_NOT_SHOWN, error);
}

void AB_PhotoView::CloseWithWarning(unsigned text, const std::string& insert) {
    if (std::exchange(closing_, true))
        return;
    const WindowHandle editor = frame(); // The program may be ended while the box is open.
    AfxMessageBox(UT_SubstituteParams(LoadText(text), insert), MB_ICONWARNING);
    PostMessage(editor, WM_CLOSE);
}

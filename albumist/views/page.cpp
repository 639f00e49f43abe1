#include "albumist/views/page.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/foundation/exception.h"
#include "albumist/gob/gob.h"
#include "albumist/language/views.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/views/album_view.h"
#include "albumist/views/drag.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/page_frame.h"

using namespace platform;

AV_Page::AV_Page(AB_AlbumView& view, const ici::Value& page)
    : AV_SelectableItem(view, page),
      frame_(std::make_unique<AV_PageFrame>(picture_group_, IsInRow())) {
    page_ = this;
    BuildNodes(frame_->node());
    ShowTransform(); // Without a parent it is never cut off: its frame lies outside the sheet.
}

AV_Page::~AV_Page() = default;

void AV_Page::Retire() {
    AV_SelectableItem::Retire();
    frame_->perforation_node().Remove();
    photos_.clear();
    text_art_.clear();
}

bool AV_Page::IsInRow() const {
    return view().GetScrollAxis() == VQK_Axis::horizontal;
}

bool AV_Page::IsFrontCover() const {
    return document().pages().PageIsFrontCover(GetScriptObject());
}

RC_Ptr<O_Gob> AV_Page::GetGob() const {
    return document().pages().PageGetBackgroundGob(GetScriptObject());
}

UT_Matrix AV_Page::ReloadUnitSquareMatrix() const {
    return UT_Matrix::Scale(ICI_FetchFloat(GetScriptObject(), "width"_key),
                            ICI_FetchFloat(GetScriptObject(), "height"_key));
}

UT_Point AV_Page::PixelToPage(Point point) const {
    if (!AV_IsInvertible(view_matrix()))
        ThrowAppError("si_ViewMx is not invertible.\n");
    const Point in_scene = view().ToScene(point);
    return view_matrix().Inverse().Transform({double(in_scene.x), double(in_scene.y)});
}

// ---- What lies on it

template <class Action>
void AV_Page::ForEachChild(Action action) {
    for (const RC_Ptr<AV_Photo>& photo : photos_)
        action(*photo);
    for (const RC_Ptr<AV_TextArt>& item : text_art_)
        action(*item);
}

void AV_Page::SyncPhotos(std::vector<RC_Ptr<AV_Photo>> photos) {
    photos_ = std::move(photos);
    items_ = Items::changed;
    for (const RC_Ptr<AV_Photo>& photo : photos_)
        photo->SetPage(this);
}

void AV_Page::SyncTextArt(AV_TextArtItems text_art) {
    text_art_ = std::move(text_art);
    items_ = Items::changed;
    for (const RC_Ptr<AV_TextArt>& item : text_art_) {
        item->SetPage(this);
        item->SetOwnerPhoto(nullptr);
    }
}

void AV_Page::Place(const AV_Cell& cell) {
    cell_ = cell;
    place_ = AV_PlacePage(size(), cell);
    SetViewMatrix(place_.view_matrix);
    items_ = std::min(items_, Items::read);
}

void AV_Page::UpdateItems() {
    if (items_ == Items::changed)
        ForEachItem([this](AV_SelectableItem& item) {
            if (&item != this)
                item.UpdateImage();
        });
    frame_->Place(cell_, place_, document().pages().PageName(GetScriptObject(), IsInRow()));
    ForEachChild([this](AV_SelectableItem& item) {
        item.SetClipRect(sheet_rect());
        item.SetViewMatrix(place_.view_matrix);
    });
    items_ = Items::placed;
}

// A page only ever moves; it is neither scaled nor turned.
void AV_Page::ShowTransform() {
    AV_SelectableItem::ShowTransform();
    const UT_Matrix& shift = drag_transform();
    frame_->Shift({shift.tx * GetViewScale(), -shift.ty * GetViewScale()});
    ForEachChild([](AV_TransformableItem& item) { item.ShowTransform(); });
}

// ---- The mouse

uint32_t AV_Page::GetHelpContext() const {
    return AV_help_page;
}

unsigned AV_Page::GetContextMenu() const {
    if (document().settings()->GetAlbumType() <= ASG_AlbumType::free_layout)
        return IsInRow() ? IDM_PAGE_IN_ROW : IDM_PAGE;
    return IsInRow() ? IDM_FIXED_PAGE_IN_ROW : IDM_FIXED_PAGE;
}

bool AV_Page::OnLButtonDown(uint32_t keys, Point point) {
    if (IsInRow())
        return AV_SelectableItem::OnLButtonDown(keys, point);
    if (!(keys & (MK_SHIFT | MK_CONTROL)))
        view().SelectItem(this, true);
    else if (IsSelected())
        view().Deselect(this, true);
    else
        view().AddToSelection(this, true);
    return true;
}

bool AV_Page::CanMove() const {
    return IsInRow() && !document().pages().PageIsFrontOrBackCover(GetScriptObject());
}

std::unique_ptr<AV_Drag> AV_Page::MakeDrag(const AV_Press& press) {
    return std::make_unique<AV_PageDrag>(*this, press);
}

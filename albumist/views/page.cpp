#include "albumist/views/page.h"

#include "albumist/document/album_doc.h"
#include "albumist/foundation/exception.h"
#include "albumist/gob/gob.h"
#include "albumist/language/views.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/page_frame.h"
#include "albumist/views/page_manager.h"

using namespace platform;

AV_Page::AV_Page(AB_AlbumView& view, const ici::Value& page)
    : AV_SelectableItem(view, page),
      frame_(std::make_unique<AV_PageFrame>(picture_group_, IsInRow())) {
    page_ = this;
    BuildNodes(frame_->node());
    AV_SelectableItem::SetClipped(false); // Its frame lies outside the sheet.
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
    return document().PageIsFrontCover(GetScriptObject());
}

RC_Ptr<O_Gob> AV_Page::GetGob() const {
    return document().PageGetBackgroundGob(GetScriptObject());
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
    items_read_ = items_placed_ = false;
    for (const RC_Ptr<AV_Photo>& photo : photos_)
        photo->SetPage(this);
}

void AV_Page::SyncTextArt(AV_TextArtItems text_art) {
    text_art_ = std::move(text_art);
    items_read_ = items_placed_ = false;
    for (const RC_Ptr<AV_TextArt>& item : text_art_) {
        item->SetPage(this);
        item->SetOwnerPhoto(nullptr);
    }
}

void AV_Page::Place(const AV_Cell& cell) {
    cell_ = cell;
    place_ = AV_PlacePage(size(), cell);
    SetViewMatrix(place_.view_matrix);
    items_placed_ = false;
}

void AV_Page::CatchUp() {
    if (!items_read_)
        ForEachItem([this](AV_SelectableItem& item) {
            if (&item != this)
                item.UpdateImage();
        });
    items_read_ = true;
    frame_->Place(cell_, place_, document().PageName(GetScriptObject(), IsInRow()));
    ForEachChild([this](AV_SelectableItem& item) {
        item.SetClipRect(sheet_rect());
        item.SetViewMatrix(place_.view_matrix);
    });
    items_placed_ = true;
}

// A page only ever moves; it is neither scaled nor turned.
void AV_Page::SetDragTransform(const UT_Matrix& matrix) {
    AV_SelectableItem::SetDragTransform(matrix);
    frame_->Shift({matrix.tx * GetViewScale(), -matrix.ty * GetViewScale()});
    ForEachChild([&](AV_SelectableItem& item) { item.SetDragTransform(matrix); });
}

void AV_Page::SetClipped(bool clipped) {
    ForEachChild([=](AV_SelectableItem& item) { item.SetClipped(clipped); });
}

void AV_Page::RaiseToTop() {
    AV_SelectableItem::RaiseToTop();
    ForEachChild([](AV_SelectableItem& item) { item.RaiseToTop(); });
}

void AV_Page::RestoreFromTop() {
    AV_SelectableItem::RestoreFromTop();
    ForEachChild([](AV_SelectableItem& item) { item.RestoreFromTop(); });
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

void AV_Page::BeginMove(Point point) {
    dragged_ = false;
    if (IsInRow() && !document().PageIsFrontOrBackCover(GetScriptObject()))
        AV_SelectableItem::BeginMove(point);
}

void AV_Page::MoveTo(Point point) {
    if (IsRaised())
        AV_SelectableItem::MoveTo(point);
}

void AV_Page::OnLButtonUp(const AV_Drag& drag, Point point) {
    AV_SelectableItem::OnLButtonUp(drag, point);
    const AV_Page* first_moved = dragged_ ? DropPage(view().ToScene(point).x) : nullptr;
    for (const RC_Ptr<AV_SelectableItem>& item : drag.items)
        item->SetDragTransform({});
    if (!first_moved)
        return;
    document().Checkpoint();
    for (AB_AlbumView* other : view().OtherViews())
        other->ScrollToPage(view().page_manager()->GetPageNumber(first_moved));
}

const AV_Page* AV_Page::DropPage(int x) {
    const AV_PageManager& manager = *view().page_manager();
    const std::vector<RC_Ptr<AV_Page>> pages = manager.pages();
    std::vector<AV_PageInRow> row;
    for (const RC_Ptr<AV_Page>& page : pages)
        row.push_back({page->cell_rect().left + page->sheet_rect().width() / 2,
                       page->IsFrontCover(), document().PageIsBackCover(page->GetScriptObject())});
    const std::optional<size_t> before =
        AV_FindPageDrop(row, static_cast<size_t>(manager.GetPageNumber(this) - 1), x);
    if (!before)
        return nullptr;

    const ici::Value target =
        *before < pages.size() ? pages[*before]->GetScriptObject() : ici::Value();
    const AV_Page* first_moved = nullptr;
    for (const RC_Ptr<AV_Page>& page : pages) {
        if (!page->IsSelected())
            continue;
        view().animations().RecordTransform(*page, page->drag_transform());
        document().MovePage(page->GetScriptObject(), target);
        first_moved = first_moved ? first_moved : page.get();
    }
    return first_moved;
}

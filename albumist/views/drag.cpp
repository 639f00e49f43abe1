#include "albumist/views/drag.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/handles.h"
#include "albumist/views/item_outline.h"
#include "albumist/views/page_manager.h"

using namespace platform;

namespace {

bool IsCoverTitle(const AV_SelectableItem& item) {
    return ICI_FetchFlag(item.GetScriptObject(), "is_cover_title"_key);
}

// Until it has been moved itself, nothing else moves it.
void SetOnItsWay(const AV_SelectableItem& item, bool on) {
    ICI_Assign(item.GetScriptObject(), "_on_its_way"_key, on ? 1 : ici::Value());
}

} // namespace

AV_Drag::AV_Drag(AV_SelectableItem& leader, Point mouse)
    : leader_(&leader), start_(leader.view().ToScene(mouse)) {}

AB_AlbumDoc& AV_Drag::document() const {
    return view().document();
}

void AV_Drag::Lift(AV_SelectableItem& item) {
    view().page_manager()->UpdatePage(*item.GetPage()); // It may be far from the window.
    item.Lift();
    lifted_.push_back(&item);
}

bool AV_Drag::IsLifted(const AV_SelectableItem& item) const {
    return std::ranges::count(lifted_, &item, &RC_Ptr<AV_SelectableItem>::get) != 0;
}

Point AV_Drag::Travel(Point mouse) const {
    return view().ToScene(mouse) - start_;
}

void AV_Drag::FollowMouse(Point mouse) {
    const Point travel = Travel(mouse);
    moved_ |= std::abs(travel.x) >= system_metrics.drag_width ||
              std::abs(travel.y) >= system_metrics.drag_height;
    if (moved_)
        Show(travel);
}

void AV_Drag::Drop(Point mouse) {
    Cancel();
    if (!leader_->GetPage()) // It has left the album meanwhile.
        return;
    if (moved_)
        Land(mouse);
    else
        Click();
}

void AV_Drag::Cancel() {
    for (const RC_Ptr<AV_SelectableItem>& item : lifted_)
        item->PutBack();
}

// ---- Moving

AV_MoveDrag::AV_MoveDrag(AV_SelectableItem& leader, const AV_Press& press)
    : AV_Drag(leader, press.point), press_(press) {
    if (!leader.CanMove())
        return; // Nor does anything else then.
    for (const RC_Ptr<AV_SelectableItem>& item : view().GetSelectedItems())
        if (item->CanMove())
            Lift(*item);
}

void AV_MoveDrag::Show(Point travel) {
    for (const RC_Ptr<AV_SelectableItem>& item : lifted_)
        item->SetDragTransform(AV_MoveMatrix(travel, item->GetViewScale()));
}

Point AV_MoveDrag::DropPoint(const AV_SelectableItem& item, Point mouse) const {
    const UT_Point anchor = item.view_matrix().Transform(item.GetAnchor());
    const Point in_scene = {static_cast<int>(anchor.x), static_cast<int>(anchor.y)};
    return view().FromScene(in_scene + Travel(mouse));
}

// Beyond the view's edge is no place to land on, though a page may go on there.
AV_SelectableItem* AV_MoveDrag::FindTarget(const AV_TransformableItem& item, Point mouse) const {
    return view().IsInClient(mouse) ? item.FindDropTarget(DropPoint(item, mouse)) : nullptr;
}

AV_SelectableItem* AV_MoveDrag::FindHighlight(Point mouse) const {
    const AV_DragKind kind = AV_ItemOutline::DragKind(leader());
    if (!HasMoved() || !IsLifted(leader()) || kind == AV_DragKind::none ||
        !view().IsInClient(mouse))
        return nullptr;
    return AV_ItemOutline::FindHighlightItem(view().ItemsAt(DropPoint(leader(), mouse)), kind);
}

// The leader decides whether the selection goes to another page. If it does not, each item stays
// with what it lies on, however far it is moved. But texts that lie on the same photo or page go
// onto another one together.
void AV_MoveDrag::Land(Point mouse) {
    if (!IsLifted(leader()))
        return;
    auto& held = dynamic_cast<AV_TransformableItem&>(leader());
    AV_SelectableItem* target = FindTarget(held, mouse);
    if (!target)
        return;
    AV_Page& page = *target->GetPage();
    const bool leaves_page = &page != held.GetPage();
    AV_SelectableItem* const ground = held.GetParent();
    if (IsLifted(*target)) // It is moved itself, and would take along what lands on it.
        target = leaves_page ? &page : ground;
    for (const RC_Ptr<AV_SelectableItem>& lifted : lifted_)
        SetOnItsWay(*lifted, !leaves_page);
    for (const RC_Ptr<AV_SelectableItem>& lifted : lifted_) {
        auto& item = dynamic_cast<AV_TransformableItem&>(*lifted);
        SetOnItsWay(item, false);
        if (!item.GetPage())
            continue;
        const bool joins = dynamic_cast<AV_TextBlock*>(&held) &&
                           dynamic_cast<AV_TextBlock*>(&item) && item.GetParent() == ground &&
                           !IsCoverTitle(item);
        if (&item == &held)
            LandOn(item, *target, mouse);
        else if (leaves_page)
            FollowTo(page, item, joins ? target : nullptr, mouse);
        else
            LandOn(item, joins ? *target : *item.GetParent(), mouse);
    }
    RaiseLonePhoto();
}

// The photos come together on the leader's new page, which finds room for them. What else lay
// beside the leader keeps its distance from it, but the album's title stays on the cover.
void AV_MoveDrag::FollowTo(AV_Page& page, AV_TransformableItem& item, AV_SelectableItem* joined,
                           Point mouse) {
    if (dynamic_cast<const AV_Photo*>(&item)) {
        if (item.GetPage() == &page)
            return;
        LandOn(item, page, mouse);
        document().photos().PhotoUnlockPosition(item.GetScriptObject());
    } else if (item.GetPage() == leader().GetPage() && !IsCoverTitle(item)) {
        if (AV_SelectableItem* target = FindTarget(item, mouse))
            LandOn(item, joined && target->GetPage() == &page ? *joined : *target, mouse);
    }
}

// The album counts from the corner of the page that the item is dropped on.
void AV_MoveDrag::LandOn(AV_TransformableItem& item, AV_SelectableItem& target, Point mouse) {
    const Point between =
        item.GetPage()->cell_rect().corner() - target.GetPage()->cell_rect().corner();
    item.CommitTransform(AV_MoveMatrix(Travel(mouse) + between, item.GetViewScale()),
                         AV_DragMode::moving, &target);
    document().SetPendingChange();
}

void AV_MoveDrag::Click() {
    RaiseLonePhoto();
    for (const RC_Ptr<AV_SelectableItem>& item : lifted_)
        if (dynamic_cast<AV_TransformableItem*>(item.get()))
            document().SetPendingChange();

    if (!(press_.keys & (MK_SHIFT | MK_CONTROL)))
        view().SelectItem(&leader(), true);
    else if (press_.was_selected)
        view().Deselect(&leader(), true);
}

void AV_MoveDrag::RaiseLonePhoto() {
    if (view().GetSelectedItems().size() == 1 && dynamic_cast<AV_Photo*>(&leader()))
        document().photos().RaisePhoto(leader().GetScriptObject());
}

// ---- Pages in the row

void AV_PageDrag::Land(Point mouse) {
    const std::vector<RC_Ptr<AV_Page>> pages = view().page_manager()->pages();
    std::vector<AV_PageInRow> row;
    for (const RC_Ptr<AV_Page>& page : pages)
        row.push_back({.middle = page->cell_rect().left + page->sheet_rect().width() / 2,
                       .is_front_cover = page->IsFrontCover(),
                       .is_back_cover = document().pages().PageIsBackCover(page->GetScriptObject()),
                       .is_dragged = IsLifted(*page)});
    const std::optional<size_t> before = AV_FindPageDrop(row, view().ToScene(mouse).x);
    if (!before)
        return;

    const ici::Value target =
        *before < pages.size() ? pages[*before]->GetScriptObject() : ici::Value();
    const AV_Page* first_moved = nullptr;
    for (size_t i = 0; i < pages.size(); ++i) {
        if (!row[i].is_dragged)
            continue;
        view().animations().RecordTransform(*pages[i],
                                            AV_MoveMatrix(Travel(mouse), pages[i]->GetViewScale()));
        document().pages().MovePage(pages[i]->GetScriptObject(), target);
        first_moved = first_moved ? first_moved : pages[i].get();
    }
    document().Checkpoint();
    for (AB_AlbumView* other : view().OtherViews())
        other->ScrollToPage(view().page_manager()->GetPageNumber(first_moved));
}

// ---- Scaling and turning

AV_HandleDrag::AV_HandleDrag(AV_TransformableItem& leader, AV_DragMode mode, Point mouse,
                             Point handle)
    : AV_Drag(leader, mouse), mode_(mode), handle_(view().ToScene(handle)) {
    constexpr double smallest_pixels = 4;
    for (const RC_Ptr<AV_SelectableItem>& selected : view().GetSelectedItems()) {
        auto* item = dynamic_cast<AV_TransformableItem*>(selected.get());
        if (!item || !item->CanScaleAndRotate())
            continue;
        Lift(*item);
        if (mode == AV_DragMode::scaling)
            item->HideOutline();
        const UT_Rect largest = document().photos().GetMaximumSize(item->GetScriptObject());
        held_.push_back(
            {item,
             {largest.Width(), largest.Height(), smallest_pixels / item->GetViewScale()},
             {}});
    }
}

// All follow the leader: by its factor, or by its angle.
void AV_HandleDrag::Show(Point travel) {
    const AV_Page& page = *leader().GetPage();
    const UT_Point centre = leader().GetUnitSquareMatrix().Transform({0.5, 0.5});
    const UT_Point start = page.PixelToPage(view().FromScene(handle_));
    const UT_Point now = page.PixelToPage(view().FromScene(handle_ + travel));
    for (Held& held : held_) {
        const UT_Matrix& place = held.item->own_unit_square();
        const UT_Point middle = held.item->GetCentre();
        held.shown =
            mode_ == AV_DragMode::scaling
                ? AV_ScaleMatrix(place, middle, AV_DragFactor(centre, start, now), held.limits)
                : AV_RotateMatrix(place, middle, AV_DragAngle(centre, start, now), held.limits);
        held.item->SetDragTransform(held.shown);
    }
}

void AV_HandleDrag::Land(Point) {
    for (const Held& held : held_) {
        if (!held.item->GetPage() || !AV_IsInvertible(held.shown))
            continue;
        held.item->CommitTransform(held.shown, mode_, nullptr);
        document().SetPendingChange();
    }
    AV_HandleDrag::Click();
}

void AV_HandleDrag::Click() {
    document().pages().SetPageAssisted(leader().GetPage()->GetScriptObject(), false);
}

void AV_SwitchDrag::Click() {
    leader().GetControlManager()->SwitchMode(mode() == AV_DragMode::rotating);
}

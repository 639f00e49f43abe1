#include "albumist/views/transformable_item.h"

#include "albumist/document/album_doc.h"
#include "albumist/views/album_view.h"
#include "albumist/views/handles.h"
#include "albumist/views/page.h"

AV_TransformableItem::AV_TransformableItem(AB_AlbumView& view, const ici::Value& script_object)
    : AV_SelectableItem(view, script_object) {}

AV_TransformableItem::~AV_TransformableItem() = default;

void AV_TransformableItem::Retire() {
    AV_SelectableItem::Retire();
    if (control_manager_)
        control_manager_->Retire();
}

// ---- Its handles

AV_ControlManager& AV_TransformableItem::MakeControlManager() {
    if (!control_manager_) {
        control_manager_ = RC_Make<AV_ControlManager>(*this);
        control_manager_->SetHandleMode(handle_mode_);
        control_manager_->SetEnabled(handles_enabled_);
        PlaceHandles();
    }
    return *control_manager_;
}

void AV_TransformableItem::PlaceHandles() {
    if (control_manager_)
        control_manager_->Update(
            GetFrameMatrix(GetUnitSquareMatrix().Multiply(drag_transform()), view_matrix()));
}

void AV_TransformableItem::PlaceNodes() {
    AV_SelectableItem::PlaceNodes();
    PlaceHandles();
}

void AV_TransformableItem::SetDragTransform(const UT_Matrix& matrix) {
    AV_SelectableItem::SetDragTransform(matrix);
    PlaceHandles();
}

void AV_TransformableItem::SetHandleMode(AV_HandleMode mode) {
    if (std::exchange(handle_mode_, mode) != mode && control_manager_)
        control_manager_->SetHandleMode(mode);
}

void AV_TransformableItem::SetHandlesEnabled(bool enabled) {
    handles_enabled_ = enabled;
    if (control_manager_)
        control_manager_->SetEnabled(enabled);
}

// ---- Moving

void AV_TransformableItem::EndMove(const AV_Drag& drag, Point point) {
    AV_SelectableItem::EndMove(drag, point);
    if (!dragged_)
        document().SetPendingChange();
    else if (AV_SelectableItem* target = FindDropTarget(GetClickOffset(point)))
        CommitMove(*target, Travel(point));
    SetDragTransform({});
}

// The album counts from the corner of the page that the item is dropped on.
void AV_TransformableItem::CommitMove(AV_SelectableItem& target, Point travel) {
    const Point between = page_->cell_rect().corner() - target.GetPage()->cell_rect().corner();
    CommitTransform(AV_MoveMatrix(travel + between, GetViewScale()), AV_DragMode::moving, &target);
    document().SetPendingChange();
}

// ---- Scaling and turning

std::vector<AV_TransformableItem*> AV_TransformableItem::ItemsThatTransform(const AV_Drag& drag) {
    std::vector<AV_TransformableItem*> items;
    for (const RC_Ptr<AV_SelectableItem>& selected : drag.items) {
        auto* item = dynamic_cast<AV_TransformableItem*>(selected.get());
        if (item && item->GetPage() && item->CanScaleAndRotate())
            items.push_back(item);
    }
    return items;
}

void AV_TransformableItem::BeginScale(Point handle, Point mouse) {
    handle_offset_ = handle - mouse;
    for (AV_TransformableItem* item :
         ItemsThatTransform(view().BeginDrag(AV_DragMode::scaling, *this))) {
        item->BeginScaleOrRotate(handle);
        item->ShowOutline(false);
    }
}

void AV_TransformableItem::BeginRotate(Point mouse) {
    handle_offset_ = {};
    for (AV_TransformableItem* item :
         ItemsThatTransform(view().BeginDrag(AV_DragMode::rotating, *this)))
        item->BeginScaleOrRotate(mouse);
}

void AV_TransformableItem::BeginScaleOrRotate(Point start) {
    constexpr double smallest_pixels = 4;
    Lift(start);
    const UT_Rect largest = document().GetMaximumSize(GetScriptObject());
    limits_ = {largest.Width(), largest.Height(), smallest_pixels / GetViewScale()};
}

UT_Point AV_TransformableItem::GetCentre() const {
    return GetUnitSquareMatrix().Transform({0.5, 0.5});
}

void AV_TransformableItem::OnDrag(const AV_Drag& drag, Point point) {
    if (drag.mode == AV_DragMode::moving)
        return AV_SelectableItem::OnDrag(drag, point);
    if (!PassesDragThreshold(point + handle_offset_))
        return;
    const UT_Point start = page_->PixelToPage(view().FromScene(drag_start_));
    const UT_Point now = page_->PixelToPage(point + handle_offset_);
    for (AV_TransformableItem* item : ItemsThatTransform(drag)) {
        item->dragged_ = true;
        if (drag.mode == AV_DragMode::scaling)
            item->ScaleBy(AV_DragFactor(GetCentre(), start, now));
        else
            item->RotateBy(AV_DragAngle(GetCentre(), start, now));
    }
}

void AV_TransformableItem::ScaleBy(double factor) {
    SetDragTransform(AV_ScaleMatrix(own_unit_square(), GetCentre(), factor, limits_));
}

void AV_TransformableItem::RotateBy(double angle) {
    SetDragTransform(AV_RotateMatrix(own_unit_square(), GetCentre(), angle, limits_));
}

void AV_TransformableItem::OnLButtonUp(const AV_Drag& drag, Point point) {
    if (drag.mode == AV_DragMode::moving)
        return AV_SelectableItem::OnLButtonUp(drag, point);
    const RC_Ptr<AV_Page> page = page_;
    for (AV_TransformableItem* item : ItemsThatTransform(drag)) {
        if (drag.mode == AV_DragMode::scaling)
            item->EndScale();
        else
            item->EndRotate();
    }
    document().SetPageAssisted(page->GetScriptObject(), false);
}

void AV_TransformableItem::EndScaleOrRotate(AV_DragMode how) {
    const UT_Matrix matrix = drag_transform();
    const bool commits = dragged_ && AV_IsInvertible(matrix);
    CancelDrag();
    if (commits) {
        CommitTransform(matrix, how, nullptr);
        document().SetPendingChange();
    }
}

void AV_TransformableItem::CancelDrag() {
    AV_SelectableItem::CancelDrag();
    if (control_manager_)
        control_manager_->RestoreIsolated();
}

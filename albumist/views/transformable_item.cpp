#include "albumist/views/transformable_item.h"

#include "albumist/views/handles.h"

AV_TransformableItem::AV_TransformableItem(AB_AlbumView& view, const ici::Value& script_object)
    : AV_SelectableItem(view, script_object) {}

AV_TransformableItem::~AV_TransformableItem() = default;

void AV_TransformableItem::Retire() {
    AV_SelectableItem::Retire();
    if (control_manager_)
        control_manager_->Retire();
}

void AV_TransformableItem::SetPage(AV_Page* page) {
    if (std::exchange(page_, page) != page)
        ShowTransform();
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
            AV_FrameOfHandles(GetUnitSquareMatrix().Multiply(GetShownTransform()), view_matrix()));
}

void AV_TransformableItem::PlaceNodes() {
    AV_SelectableItem::PlaceNodes();
    PlaceHandles();
}

void AV_TransformableItem::ShowTransform() {
    AV_SelectableItem::ShowTransform();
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

// ---- For drags

UT_Point AV_TransformableItem::GetCentre() const {
    return GetUnitSquareMatrix().Transform({0.5, 0.5});
}

void AV_TransformableItem::PutBack() {
    AV_SelectableItem::PutBack();
    if (control_manager_)
        control_manager_->RestoreIsolated();
}

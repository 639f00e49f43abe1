#include "albumist/views/selectable_item.h"

#include "albumist/document/album_doc.h"
#include "albumist/gob/gob.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/drag.h"
#include "albumist/views/item_outline.h"
#include "albumist/views/nodes.h"
#include "albumist/views/render_node.h"

using namespace platform;

namespace {

enum ItemSlot { outline_slot, content_slot, hit_slot };

} // namespace

AV_SelectableItem::AV_SelectableItem(AB_AlbumView& view, const ici::Value& script_object)
    : picture_group_(VWDX_Node::Group(view.GetDisplay())), view_(view),
      script_object_(ICI_Hold(script_object)) {
    const VWDX_Display& display = view.GetDisplay();
    VWDX_Check(display, vwd_set_transform_levels(display, picture_group_, AV_level_count));
}

AV_SelectableItem::~AV_SelectableItem() = default;

AB_AlbumDoc& AV_SelectableItem::document() const {
    return view_.document();
}

void AV_SelectableItem::BuildNodes(vwd_node* shown) {
    const VWDX_Display& display = view_.GetDisplay();
    clip_quad_ = VWDX_Node::Rectangle(display);
    area_fill_ = AV_MakeFill(display);
    mask_group_ = VWDX_Node::Group(display, VWD_GROUP_OVER, {clip_quad_, area_fill_});
    area_fill_.Show(false);
    content_group_ = VWDX_Node::Group(display, VWD_GROUP_IN, {shown, mask_group_});
    hit_area_ = VWDX_Node::Group(display);
    hit_area_.SetHitRect({0, 0, 1, 1});

    top_group_ = VWDX_Node::Group(display);
    top_group_.Cache();
    top_group_.SetChild(content_slot, content_group_);
    top_group_.SetChild(hit_slot, hit_area_);
    top_group_.SetUserData({static_cast<AV_VWDNodeExtra*>(this), nullptr});
}

void AV_SelectableItem::Retire() {
    view_.ForgetItem(*this);
    view_.animations().ForgetItem(*this);
    picture_.reset();
    top_group_.Remove();
    page_ = nullptr;
}

// ---- Following the album

bool AV_SelectableItem::UpdateImage() {
    if (!IM_MakeRenderedImageNode(GetGob().get(), *this, picture_group_, picture_) && picture_)
        return false;
    const UT_Matrix before = std::exchange(unit_square_, ReloadUnitSquareMatrix());
    if (picture_ && !KeepsOldPicture(before))
        picture_->MovePredecessor(before.Inverse().Multiply(unit_square_));
    if (!AV_SameMatrix(before, unit_square_))
        InvalidatePlace();
    return true;
}

bool AV_SelectableItem::KeepsOldPicture(const UT_Matrix& old_unit_square) const {
    return old_unit_square.ApproxEqual(unit_square_);
}

void AV_SelectableItem::SetViewMatrix(const UT_Matrix& matrix) {
    if (placed_ && AV_SameMatrix(matrix, view_matrix_))
        return;
    if (raised_)
        view_.InterruptDrag();
    view_matrix_ = matrix;
    PlaceNodes();
    placed_ = true;
}

void AV_SelectableItem::PlaceNodes() {
    VWDX_SetTransform(picture_group_, AV_view_level, view_matrix_);
    hit_area_.SetTransform(AV_ToRenderer(unit_square_.Multiply(view_matrix_)));
    PlaceOutline();
}

void AV_SelectableItem::SetClipRect(const Rect& in_scene) {
    clip_quad_.Cover(in_scene);
}

// ---- Drags and animations

AV_SelectableItem* AV_SelectableItem::GetParent() const {
    if (AV_SelectableItem* owner = GetOwnerItem())
        return owner;
    return page_ == this ? nullptr : page_;
}

UT_Matrix AV_SelectableItem::GetShownTransform() const {
    const AV_SelectableItem* parent = GetParent();
    return parent ? drag_transform_.Multiply(parent->GetTransformOfChildren()) : drag_transform_;
}

void AV_SelectableItem::SetDragTransform(const UT_Matrix& matrix) {
    drag_transform_ = matrix;
    ShowTransform();
}

// What is on its way is seen whole, also beyond the edge of its page.
void AV_SelectableItem::ShowTransform() {
    const UT_Matrix shown = GetShownTransform();
    VWDX_SetTransform(picture_group_, AV_drag_level, shown);
    if (outline_)
        outline_->SetDragTransform(shown);
    SetClipped(GetParent() && !IsHeld() && AV_SameMatrix(shown, {}));
}

void AV_SelectableItem::SetOpacity(int alpha) {
    if (std::exchange(opacity_, alpha) == alpha)
        return;
    clip_quad_.SetAlpha(alpha);
    area_fill_.SetAlpha(alpha);
    content_group_.Show(alpha != 0); // What nobody sees is not drawn either.
}

void AV_SelectableItem::SetClipped(bool clipped) {
    if (std::exchange(clipped_, clipped) == clipped)
        return;
    clip_quad_.Show(clipped);
    area_fill_.Show(!clipped);
}

// ---- Pictures

void AV_SelectableItem::RequestPictures(bool on_screen) {
    if (picture_)
        picture_->RequestPicture(on_screen);
    OnPictureArrived();
}

void AV_SelectableItem::WithdrawRequests() {
    if (!picture_ || !picture_->IsRendering())
        return;
    picture_->WithdrawRequest();
    OnPictureArrived();
}

void AV_SelectableItem::ReleasePictures() {
    WithdrawRequests();
    if (picture_)
        picture_->ReleasePicture();
}

bool AV_SelectableItem::IsPictureAwaited() const {
    return picture_ && picture_->IsAwaited();
}

void AV_SelectableItem::OnPictureArrived() {
    if (!IsPictureAwaited())
        view_.animations().StartWhenReady(*this);
}

// ---- The selection

void AV_SelectableItem::Select() {
    if (std::exchange(selected_, true))
        return;
    ICI_Assign(script_object_, "is_selected"_key, 1);
    outline_ = std::make_unique<AV_ItemOutline>(top_group_, outline_slot);
    outline_->SetDragTransform(GetShownTransform());
    PlaceOutline();
}

void AV_SelectableItem::Deselect() {
    if (!std::exchange(selected_, false))
        return;
    outline_.reset();
    ICI_Assign(script_object_, "is_selected"_key, {});
}

void AV_SelectableItem::PlaceOutline() {
    if (outline_)
        outline_->Show(this, AV_ItemOutline::Style::selection);
}

void AV_SelectableItem::HideOutline() {
    if (outline_)
        outline_->Hide();
}

// ---- The mouse

bool AV_SelectableItem::OnLButtonDown(uint32_t keys, Point point) {
    const bool adds = keys & (MK_SHIFT | MK_CONTROL);
    if (AV_SelectableItem* owner = GetOwnerItem(); adds && owner && owner->IsSelected())
        return owner->OnLButtonDown(keys, point);

    const AV_Press press = {point, keys, selected_};
    if (selected_ || adds)
        view_.AddToSelection(this, true);
    else
        view_.SelectItem(this, true);
    view_.HideOtherControlManagers(nullptr);
    view_.BeginDrag(MakeDrag(press));
    return true;
}

std::unique_ptr<AV_Drag> AV_SelectableItem::MakeDrag(const AV_Press& press) {
    return std::make_unique<AV_MoveDrag>(*this, press);
}

bool AV_SelectableItem::OnContextMenu(Point point) {
    if (!selected_)
        view_.SelectItem(this, true);
    view_.TrackContextMenu(GetContextMenu(), point);
    return true;
}

// What reaches beyond the edge of its page is cut off.
bool AV_SelectableItem::IsDrawnAt(Point point) const {
    return !clipped_ || page_->sheet_rect().Contains(view_.ToScene(point));
}

// ---- For drags

UT_Point AV_SelectableItem::GetAnchor() const {
    return unit_square_.Transform({0.5, 0.5});
}

void AV_SelectableItem::Lift() {
    view_.animations().StopAnimation(*page_);
    SetRaised(true);
}

void AV_SelectableItem::PutBack() {
    SetRaised(false);
    SetDragTransform({});
    PlaceOutline();
}

void AV_SelectableItem::SetRaised(bool raised) {
    if (raised)
        view_.animations().StopAnimation(*this);
    raised_ = raised;
    ShowTransform();
}

bool AV_SelectableItem::IsRaised() const {
    return raised_ || (page_ && GetParent() == page_ && page_->IsRaised());
}

bool AV_SelectableItem::IsHeld() const {
    const AV_SelectableItem* parent = GetParent();
    return raised_ || (parent && parent->IsHeld());
}

#include "albumist/views/handles.h"

#include <cmath>

#include "albumist/language/views.h"
#include "albumist/skins/pictures.h"
#include "albumist/toolkit/look/pictures.h"
#include "albumist/views/album_view.h"
#include "albumist/views/drag.h"
#include "albumist/views/help_contexts.h"
#include "albumist/views/nodes.h"
#include "albumist/views/page.h"

using namespace platform;

namespace {

struct HandleLook {
    int picture;
    unsigned tool_tip;
    uint32_t help;
};
constexpr HandleLook handle_looks[] = {
    {IDB_HANDLE_BOTTOM, IDS_DRAG_TO_RESIZE, AV_help_scale_handle},
    {IDB_HANDLE_RIGHT, IDS_DRAG_TO_RESIZE, AV_help_scale_handle},
    {IDB_HANDLE_TURN, IDS_DRAG_TO_TURN, AV_help_rotate_handle},
    {IDB_SWITCH_TO_RESIZING, IDS_SWITCH_TO_RESIZING, AV_help_handle_mode},
    {IDB_SWITCH_TO_TURNING, IDS_SWITCH_TO_TURNING, AV_help_handle_mode},
};
static_assert(std::size(handle_looks) == AV_handle_count);

enum HandlesSlot { handles_slot, hit_slot };

const HandleLook& LookOf(AV_Handle handle) {
    return handle_looks[static_cast<size_t>(handle)];
}

} // namespace

AV_ViewControl::AV_ViewControl(AV_ControlManager& manager, const VWDX_Display& display,
                               AV_Handle type)
    : manager_(manager), type_(type) {
    const RC_Ptr<VWDC_Image> picture = VQK_LoadPicture(LookOf(type).picture);
    size_ = picture->size();
    image_ = VWDX_Node(display, picture->MakeNode(display, nullptr, true));
    VWDX_Check(display, vwd_set_image_smoothing(display, image_, VWD_RENDER_SMOOTH));
    image_.SetHitRect(MakeRect({}, size_));
    group_ = VWDX_Node::Group(display, VWD_GROUP_OVER, {image_});
    group_.SetUserData({static_cast<AV_VWDNodeExtra*>(this), nullptr});
}

bool AV_ViewControl::OnLButtonDown(uint32_t, Point point) {
    manager_.OnControlClick(type_, point);
    return true;
}

bool AV_ViewControl::GivesWayTo(const AV_TransformableItem& item) const {
    return manager_.HidesSmall(item, type_);
}

uint32_t AV_ViewControl::GetHelpContext() const {
    return LookOf(type_).help;
}

unsigned AV_ViewControl::GetToolTipId() const {
    return LookOf(type_).tool_tip;
}

// ---- The manager

AV_ControlManager::AV_ControlManager(AV_TransformableItem& item) : item_(item) {
    const VWDX_Display& display = item.view().GetDisplay();
    for (size_t i = 0; i < handles_.size(); ++i)
        sizes_[i] = VQK_LoadPicture(LookOf(AV_Handle(i)).picture)->size();
    hit_area_ = VWDX_Node::Group(display);
    hit_group_ = VWDX_Node::Group(display);
    hit_group_.SetChild(hit_slot, hit_area_);
    hit_group_.SetUserData({static_cast<AV_VWDNodeExtra*>(this), nullptr});
}

void AV_ControlManager::MakeHandles() {
    const VWDX_Display& display = item_.view().GetDisplay();
    handles_group_ = VWDX_Node::Group(display);
    // The buttons, which come last, lie in front.
    for (size_t i = handles_.size(); i-- > 0;) {
        handles_[i] = RC_Make<AV_ViewControl>(*this, display, AV_Handle(i));
        handles_group_.AppendChild(handles_[i]->node());
    }
    fade_fill_ = AV_MakeFill(display);
    faded_group_ = VWDX_Node::Group(display, VWD_GROUP_IN, {handles_group_, fade_fill_});
    hit_group_.SetChild(handles_slot, faded_group_);
    Layout(frame_.size);
}

void AV_ControlManager::Retire() {
    item_.view().ForgetHoveredItem(*this);
    for (const RC_Ptr<AV_ViewControl>& handle : handles_)
        if (handle)
            item_.view().ForgetHoveredItem(*handle);
    hit_group_.Remove();
}

int AV_ControlManager::Margin() const {
    return sizes_[static_cast<size_t>(AV_Handle::bottom_edge)].height / 2;
}

void AV_ControlManager::Update(const AV_HandleFrame& frame) {
    SetFrameMatrix(frame.to_scene);
    Layout(frame.size);
}

void AV_ControlManager::SetFrameMatrix(const UT_Matrix& to_scene) {
    frame_.to_scene = to_scene;
    hit_group_.SetTransform(AV_ToRenderer(to_scene));
}

void AV_ControlManager::Layout(Size size) {
    frame_.size = size;
    hit_area_.SetHitRect(AV_FadeRect(size, Margin()));
    for (size_t i = 0; i < handles_.size(); ++i)
        if (handles_[i])
            handles_[i]->node().MoveTo(AV_HandlePosition(AV_Handle(i), size, sizes_));
    ShowHandles();
}

Rect AV_ControlManager::PlaceOf(AV_Handle handle) const {
    return MakeRect(AV_HandlePosition(handle, frame_.size, sizes_),
                    sizes_[static_cast<size_t>(handle)]);
}

UT_Point AV_ControlManager::InFrame(Point point) const {
    const Point in_scene = item_.view().ToScene(point);
    return frame_.to_scene.Inverse().Transform({double(in_scene.x), double(in_scene.y)});
}

Point AV_ControlManager::FromFrame(Point point) const {
    const UT_Point in_scene = frame_.to_scene.Transform({double(point.x), double(point.y)});
    return item_.view().FromScene({static_cast<int>(in_scene.x), static_cast<int>(in_scene.y)});
}

Point AV_ControlManager::GetCentre(AV_Handle handle) const {
    const Rect place = PlaceOf(handle);
    return FromFrame(place.corner() + Point{place.width() / 2, place.height() / 2});
}

bool AV_ControlManager::IsOnHandle(Point point) const {
    const UT_Point at = InFrame(point);
    for (size_t i = 0; i < handles_.size(); ++i)
        if (IsShown(AV_Handle(i)) &&
            PlaceOf(AV_Handle(i))
                .Contains({static_cast<int>(std::floor(at.x)), static_cast<int>(std::floor(at.y))}))
            return true;
    return false;
}

bool AV_ControlManager::HidesSmall(const AV_TransformableItem& item, AV_Handle handle) const {
    const UT_Matrix& square = item.own_unit_square();
    const double thickness =
        std::min(square.UnitSquareWidth(), square.UnitSquareHeight()) * item.GetViewScale();
    const Size own = sizes_[static_cast<size_t>(handle)];
    if (thickness > 2 * std::max(own.width, own.height))
        return false;
    const UT_Point middle =
        frame_.to_scene.Inverse().Transform(item.view_matrix().Transform(item.GetCentre()));
    return AV_IsInTheWay(handle, frame_.size, sizes_,
                         {static_cast<int>(middle.x), static_cast<int>(middle.y)});
}

// ---- Which of them show

bool AV_ControlManager::IsShown(AV_Handle handle) const {
    if (isolated_)
        return handle == isolated_;
    const Rect place = PlaceOf(handle);
    const Point on_item = {std::clamp((place.left + place.right) / 2, 0, frame_.size.width),
                           std::clamp((place.top + place.bottom) / 2, 0, frame_.size.height)};
    if (!IsDrawnAt(FromFrame(on_item)) || AV_CoversMiddle(handle, frame_.size, sizes_))
        return false;
    if (handle_mode_ != AV_HandleMode::all)
        return handle_mode_ == AV_HandleMode::rotation_only && handle == AV_Handle::corner;
    if (handle == AV_Handle::right_edge && AV_IsNarrow(frame_.size, sizes_) &&
        !AV_CoversMiddle(AV_Handle::bottom_edge, frame_.size, sizes_))
        return false; // The other one is enough.
    return rotating_ == (handle == AV_Handle::corner || handle == AV_Handle::switch_to_scaling);
}

void AV_ControlManager::ShowHandles() {
    for (size_t i = 0; i < handles_.size(); ++i)
        if (handles_[i])
            handles_[i]->node().Show(IsShown(AV_Handle(i)));
}

void AV_ControlManager::SetHandleMode(AV_HandleMode mode) {
    handle_mode_ = mode;
    ShowHandles();
}

void AV_ControlManager::SwitchMode(bool rotating) {
    rotating_ = rotating;
    ShowHandles();
}

void AV_ControlManager::Isolate(AV_Handle handle) {
    isolated_ = handle;
    ShowHandles();
}

void AV_ControlManager::RestoreIsolated() {
    isolated_.reset();
    ShowHandles();
}

void AV_ControlManager::SetEnabled(bool enabled) {
    if (!enabled)
        FadeTo(0);
    enabled_ = enabled;
}

void AV_ControlManager::FadeTo(int alpha) {
    if (!enabled_ || std::exchange(alpha_, alpha) == alpha)
        return;
    if (!faded_group_)
        MakeHandles();
    fade_fill_.SetAlpha(alpha);
    faded_group_.Show(alpha != 0); // Without it they take no clicks either.
}

// ---- The mouse

// They belong to what is seen of the item, which ends at the edge of its page.
bool AV_ControlManager::IsDrawnAt(Point point) const {
    if (!item_.GetPage())
        return false;
    const Rect sheet = item_.GetPage()->sheet_rect();
    return Move(AV_FadeRect(sheet.size(), Margin()), sheet.corner())
        .Contains(item_.view().ToScene(point));
}

// Those of an item that lies below another one are faint.
void AV_ControlManager::OnMouseMove(Point point) {
    const int alpha = IsOnHandle(point) ? 255 : GetFadeAlpha(InFrame(point), frame_.size, Margin());
    const AV_ControlManager* active = item_.view().active_control_manager();
    FadeTo(active && active != this ? alpha / 3 : alpha);
}

void AV_ControlManager::OnControlClick(AV_Handle handle, Point mouse) {
    AB_AlbumView& view = item_.view();
    if (item_.IsSelected())
        view.AddToSelection(&item_, true);
    else
        view.SelectItem(&item_, true);

    view.HideOtherControlManagers(this);
    Isolate(handle);
    const bool turns = handle == AV_Handle::corner || handle == AV_Handle::switch_to_rotating;
    const AV_DragMode mode = turns ? AV_DragMode::rotating : AV_DragMode::scaling;
    const Point held = turns ? mouse : GetCentre(handle);
    if (handle == AV_Handle::switch_to_scaling || handle == AV_Handle::switch_to_rotating)
        view.BeginDrag(std::make_unique<AV_SwitchDrag>(item_, mode, mouse, held));
    else
        view.BeginDrag(std::make_unique<AV_HandleDrag>(item_, mode, mouse, held));
}

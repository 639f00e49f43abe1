#include "albumist/photoedit/cropper/cropper.h"

#include <cmath>

#include "albumist/screen/bridge/matrices.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/skins/pictures.h"
#include "albumist/toolkit/pictures.h"

namespace {

constexpr int shade_alpha = 100;
constexpr int drag_threshold = 2;
constexpr int handle_pictures[] = {IDB_CROP_FALLING_CORNER, IDB_CROP_RISING_CORNER,
                                   IDB_CROP_FALLING_CORNER, IDB_CROP_RISING_CORNER,
                                   IDB_CROP_TO_LANDSCAPE};

VWDX_Quad CornersOf(const UT_Rect& r) {
    return {{{r.xmin, r.ymin}, {r.xmax, r.ymin}, {r.xmax, r.ymax}, {r.xmin, r.ymax}}};
}

UT_Point Exact(platform::Point point) {
    return {double(point.x), double(point.y)};
}

} // namespace

AB_PhotoCropper::AB_PhotoCropper(const VWDX_Display& display) {
    const VWDX_Quad unit = CornersOf({.xmax = 1, .ymax = 1});
    outline_ = {display, VWDX_CreateQuadOutlineNode(display, unit, 2, platform::black)};
    VWDX_Check(display, vwd_set_colour(display, outline_, 0, 120, 0));
    shade_ = {display, vwd_create_fill_node(display)};
    VWDX_Check(display, vwd_set_colour(display, shade_, 0, 0, 130));
    hover_ = {display, vwd_create_fill_node(display)};
    crop_area_ = {display, VWDX_CreateUnitQuadNode(display)};
    background_ = {display, VWDX_CreateUnitQuadNode(display)};
    photo_ = {display, VWDX_CreateBlankImageNode(display)};
    for (size_t i = 0; i < handles_.size(); ++i) {
        const RC_Ptr<VWDC_Image> picture = VQK_LoadPicture(handle_pictures[i]);
        handles_[i].node = {display, picture->MakeNode(display, nullptr, true)};
        handles_[i].size = picture->size();
    }

    const auto group = [&](int kind, std::initializer_list<vwd_node*> children) -> vwd_node* {
        return groups_.emplace_back(VWDX_Node::Group(display, kind, children));
    };
    vwd_node* frame = group(VWD_GROUP_OVER, {handles_[4].node, handles_[0].node, handles_[1].node,
                                             handles_[2].node, handles_[3].node, outline_});
    vwd_node* shaded = group(VWD_GROUP_ATOP, {group(VWD_GROUP_OUT, {shade_, crop_area_}),
                                              group(VWD_GROUP_OVER, {photo_, background_})});
    group(VWD_GROUP_OVER, {group(VWD_GROUP_IN, {frame, hover_}), shaded});
    SetCrop({}, std::nullopt);
}

void AB_PhotoCropper::SetShadeNode(const platform::Rect& client) {
    vwd_context* context = background_.display();
    const UT_Rect area =
        UT_Rect::Around(Exact(client.corner()), Exact({client.right, client.bottom}));
    VWDX_SetQuad(context, background_, CornersOf(area));
    VWDX_Check(context, vwd_set_colour_gradient(context, background_, 230, 230, 230, area.xmin,
                                                area.ymax, 100, 100, 100, area.xmax, area.ymin));
}

void AB_PhotoCropper::SetPhoto(const VWDX_Pixels& pixels) {
    photo_.Show(!pixels.empty());
    if (!pixels.empty())
        VWDX_Check(photo_.display(),
                   vwd_update_image_node(photo_.display(), photo_, pixels.image(), 0));
}

void AB_PhotoCropper::ApplyViewMatrix(const vwd_matrix& view) {
    view_ = view;
    RebuildNodes();
}

void AB_PhotoCropper::SetCrop(const CropRules& rules, const std::optional<UT_Rect>& crop) {
    rules_ = rules;
    shown_ = crop.has_value();
    crop_ = crop.value_or(rules.limits);
    shade_.SetAlpha(shown_ ? shade_alpha : 0);
    if (!shown_ && !drag_)
        hover_.SetAlpha(0);
    // The round handle shows what a click on it would give.
    VQK_LoadPicture(crop_.Width() > crop_.Height() ? IDB_CROP_TO_PORTRAIT : IDB_CROP_TO_LANDSCAPE)
        ->MakeNode(hover_.display(), handles_.back().node, true);
    RebuildNodes();
}

UT_Rect AB_PhotoCropper::OnScreen(const UT_Rect& rect) const {
    const vwd_point a = VWDX_TransformPoint(view_, {rect.xmin, rect.ymin});
    const vwd_point b = VWDX_TransformPoint(view_, {rect.xmax, rect.ymax});
    return UT_Rect::Around({a.x, a.y}, {b.x, b.y});
}

UT_Point AB_PhotoCropper::InPhoto(UT_Point point) const {
    const vwd_point mapped = VWDX_TransformPoint(VWDX_InvertMatrix(view_), {point.x, point.y});
    return {mapped.x, mapped.y};
}

bool AB_PhotoCropper::IsInDrawableRange() const {
    const UT_Rect frame = OnScreen(crop_);
    return !shown_ || (std::min(frame.xmin, frame.ymin) >= INT16_MIN &&
                       std::max(frame.xmax, frame.ymax) <= INT16_MAX);
}

void AB_PhotoCropper::RebuildNodes() {
    const UT_Rect frame = OnScreen(drag_ ? drag_->frame() : crop_);
    if (shown_ || drag_) {
        VWDX_SetQuadOutline(outline_.display(), outline_, CornersOf(frame));
        VWDX_SetQuad(crop_area_.display(), crop_area_, CornersOf(frame));
    }
    PlaceHandles(frame);
}

void AB_PhotoCropper::PlaceHandles(const UT_Rect& frame) {
    // On a smaller frame they would cover each other.
    const double least = 1.5 * handles_.back().size.width;
    const bool roomy = shown_ && frame.Width() >= least && frame.Height() >= least;
    const VWDX_Quad corners = CornersOf(frame);
    for (size_t i = 0; i < handles_.size(); ++i) {
        Handle& handle = handles_[i];
        if (i < corner_count) {
            handle.centre = {corners[i].x, corners[i].y};
            handle.visible = drag_ ? drag_->handle() == CropHandle(2 * i) : roomy;
        } else {
            handle.centre = {frame.Centre().x, frame.ymax};
            handle.visible = !drag_ && roomy && rules_.may_turn;
        }
        handle.node.Show(handle.visible);
        handle.node.MoveTo({int(std::lround(handle.centre.x - handle.size.width / 2.0)),
                            int(std::lround(handle.centre.y - handle.size.height / 2.0))});
    }
}

void AB_PhotoCropper::UpdateHoverAlpha(Point point) {
    hover_.SetAlpha(shown_ ? HoverAlpha(OnScreen(crop_), Exact(point)) : 0);
}

std::optional<size_t> AB_PhotoCropper::PictureAt(Point point) const {
    for (size_t i = handles_.size(); i-- > 0;) {
        const Handle& handle = handles_[i];
        if (handle.visible && 2 * std::abs(point.x - handle.centre.x) <= handle.size.width &&
            2 * std::abs(point.y - handle.centre.y) <= handle.size.height)
            return i;
    }
    return std::nullopt;
}

bool AB_PhotoCropper::IsOnMoveHandle(Point point) const {
    return PictureAt(point) == corner_count;
}

std::optional<CropHandle> AB_PhotoCropper::HandleUnder(Point point) const {
    if (drag_)
        return drag_->handle();
    if (!shown_ || IsOnMoveHandle(point))
        return std::nullopt;
    if (const std::optional<size_t> corner = PictureAt(point))
        return CropHandle(2 * *corner);
    return HandleAt(OnScreen(crop_), Exact(point));
}

std::optional<UT_Rect> AB_PhotoCropper::SwapOrientation(Point point) const {
    if (!IsOnMoveHandle(point))
        return std::nullopt;
    return TurnedFrame(crop_, rules_);
}

bool AB_PhotoCropper::BeginHandleDrag(Point point) {
    const std::optional<CropHandle> handle = HandleUnder(point);
    if (!handle)
        return false;
    grab_offset_ = {};
    if (const std::optional<size_t> corner = PictureAt(point))
        grab_offset_ = {handles_[*corner].centre.x - point.x, handles_[*corner].centre.y - point.y};
    BeginDrag(crop_, *handle, point);
    return true;
}

void AB_PhotoCropper::BeginNewFrame(Point point) {
    UT_Point corner = InPhoto(Exact(point));
    corner.x = std::clamp(corner.x, rules_.limits.xmin, rules_.limits.xmax);
    corner.y = std::clamp(corner.y, rules_.limits.ymin, rules_.limits.ymax);
    grab_offset_ = {};
    BeginDrag(UT_Rect::Around(corner, corner), CropHandle::bottom_right, point);
}

void AB_PhotoCropper::BeginDrag(const UT_Rect& frame, CropHandle handle, Point point) {
    drag_.emplace(rules_, frame, handle, InPhoto(Exact(point)));
    pressed_at_ = point;
    drag_started_ = false;
    hover_.SetAlpha(255);
    RebuildNodes();
}

void AB_PhotoCropper::DragTo(Point point) {
    const Point moved = point - pressed_at_;
    drag_started_ |= std::max(std::abs(moved.x), std::abs(moved.y)) > drag_threshold;
    if (!drag_started_)
        return;
    drag_->DragTo(InPhoto({point.x + grab_offset_.x, point.y + grab_offset_.y}));
    RebuildNodes();
}

UT_Rect AB_PhotoCropper::EndDrag(Point point) {
    if (drag_started_)
        DragTo(point);
    const UT_Rect crop = drag_->Finish(1 / view_.a);
    rules_.aspect = drag_->aspect();
    drag_.reset();
    SetCrop(rules_, crop);
    return crop;
}

void AB_PhotoCropper::CancelDrag() {
    drag_.reset();
    SetCrop(rules_, shown_ ? std::optional(crop_) : std::nullopt);
}

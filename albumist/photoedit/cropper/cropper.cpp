#include "albumist/photoedit/cropper/cropper.h"

#include <cmath>
#include <numeric>

#include "albumist/screen/bridge/matrices.h"
#include "albumist/screen/bridge/shapes.h"
#include "albumist/skins/pictures.h"
#include "albumist/toolkit/look/pictures.h"
#include "platform/windows/system.h"

namespace {

constexpr int shade_alpha = 100;
constexpr platform::Colour outline_colour = platform::RGB(0, 120, 0);
constexpr platform::Colour shade_colour = platform::RGB(40, 44, 52);
constexpr double outline_width = 2;
constexpr platform::Size drag_threshold = {(platform::system_metrics.drag_width + 1) / 2,
                                           (platform::system_metrics.drag_height + 1) / 2};
constexpr CropHandle corner_handles[] = {CropHandle::top_left, CropHandle::top_right,
                                         CropHandle::bottom_right, CropHandle::bottom_left};
constexpr int handle_pictures[] = {IDB_CROP_FALLING_CORNER, IDB_CROP_RISING_CORNER,
                                   IDB_CROP_FALLING_CORNER, IDB_CROP_RISING_CORNER,
                                   IDB_CROP_TO_LANDSCAPE};

VWDX_Quad CornersOf(const UT_Rect& r) {
    return {{{r.xmin, r.ymin}, {r.xmax, r.ymin}, {r.xmax, r.ymax}, {r.xmin, r.ymax}}};
}

UT_Point Exact(platform::Point point) {
    return {double(point.x), double(point.y)};
}

bool IsOpaque(const VWDX_Pixels& pixels) {
    const std::span all(pixels.data(), pixels.byte_count() / sizeof(uint32_t));
    return std::reduce(all.begin(), all.end(), UINT32_MAX, std::bit_and()) >> 24 == 255;
}

// True for an opaque picture, which the renderer copies without drawing what lies below.
bool UpdateNode(VWDX_Node& node, const VWDX_Pixels& pixels) {
    node.Show(!pixels.empty());
    if (pixels.empty())
        return false;
    const bool opaque = IsOpaque(pixels);
    VWDX_Check(node.display(), vwd_update_image_node(node.display(), node, pixels.image(),
                                                     opaque ? VWD_IMAGE_OPAQUE : 0));
    return opaque;
}

} // namespace

platform::CursorShape CursorOfHandle(std::optional<CropHandle> handle) {
    using platform::CursorShape;
    if (handle == CropHandle::top || handle == CropHandle::bottom)
        return CursorShape::size_ns;
    if (handle == CropHandle::left || handle == CropHandle::right)
        return CursorShape::size_we;
    return handle == CropHandle::inside ? CursorShape::size_all : CursorShape::arrow;
}

AB_PhotoCropper::AB_PhotoCropper(const VWDX_Display& display) {
    const VWDX_Quad unit = CornersOf({.xmax = 1, .ymax = 1});
    outline_ = {display, VWDX_CreateQuadOutlineNode(display, unit, outline_width, outline_colour)};
    shade_ = {display, vwd_create_fill_node(display)};
    shade_.SetColour(shade_colour);
    hover_ = {display, vwd_create_fill_node(display)};
    crop_area_ = {display, VWDX_CreateUnitQuadNode(display)};
    paper_ = {display, vwd_create_fill_node(display)};
    paper_.SetColour(platform::white);
    background_ = {display, VWDX_CreateUnitQuadNode(display)};
    client_ = VWDX_Node::Rectangle(display);
    photo_ = {display, VWDX_CreateBlankImageNode(display)};
    stand_in_ = {display, VWDX_CreateBlankImageNode(display)};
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
    // An enlarged picture reaches far beyond the window, where shading it would only take time.
    vwd_node* picture = group(
        VWD_GROUP_IN, {group(VWD_GROUP_OVER, {photo_, stand_in_, paper_, background_}), client_});
    vwd_node* shaded = group(VWD_GROUP_ATOP, {group(VWD_GROUP_OUT, {shade_, crop_area_}), picture});
    group(VWD_GROUP_OVER, {group(VWD_GROUP_IN, {frame, hover_}), shaded});
    stand_in_.Show(false);
    paper_.Show(false);
    SetCrop({}, std::nullopt);
}

void AB_PhotoCropper::SetShadeNode(const platform::Rect& client) {
    client_.Cover(client);
    vwd_context* context = background_.display();
    const UT_Rect area =
        UT_Rect::Around(Exact(client.corner()), Exact({client.right, client.bottom}));
    VWDX_SetQuad(context, background_, CornersOf(area));
    VWDX_Check(context, vwd_set_colour_gradient(context, background_, 230, 230, 230, area.xmin,
                                                area.ymax, 100, 100, 100, area.xmax, area.ymin));
}

void AB_PhotoCropper::SetPhoto(const VWDX_Pixels& pixels) {
    // Behind what is clear in it lies the paper, as on its page.
    paper_.Show(!UpdateNode(photo_, pixels) && !pixels.empty());
}

void AB_PhotoCropper::SetStandIn(const VWDX_Pixels& pixels) {
    // Below a photo with transparent parts it would shine through.
    if (!UpdateNode(stand_in_, pixels))
        stand_in_.Show(false);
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
    ChooseMoveHandlePicture();
    RebuildNodes();
}

// The round handle shows what a click on it would give.
void AB_PhotoCropper::ChooseMoveHandlePicture() {
    VWDX_Node& node = handles_.back().node;
    VQK_LoadPicture(crop_.Width() > crop_.Height() ? IDB_CROP_TO_PORTRAIT : IDB_CROP_TO_LANDSCAPE)
        ->MakeNode(node.display(), node, true);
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
    PlaceHandlesOnRect(frame);
}

void AB_PhotoCropper::Handle::Place(UT_Point at, bool shown) {
    centre = at;
    visible = shown;
    node.Show(shown);
    node.MoveTo(
        {int(std::lround(at.x - size.width / 2.0)), int(std::lround(at.y - size.height / 2.0))});
}

// During a drag only the corner that is held shows.
void AB_PhotoCropper::PlaceHandlesOnRect(const UT_Rect& frame) {
    // On a smaller frame they would cover each other.
    const double least = 1.5 * handles_.back().size.width;
    const bool roomy = shown_ && frame.Width() >= least && frame.Height() >= least;
    const VWDX_Quad corners = CornersOf(frame);
    for (size_t i = 0; i < corner_count; ++i)
        handles_[i].Place({corners[i].x, corners[i].y},
                          drag_ ? drag_->handle() == corner_handles[i] : roomy);
    handles_.back().Place({frame.Centre().x, frame.ymax}, !drag_ && roomy && rules_.may_turn);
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
        return corner_handles[*corner];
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
    if (std::abs(moved.x) > drag_threshold.width || std::abs(moved.y) > drag_threshold.height)
        drag_started_ = true;
    if (!drag_started_)
        return;
    drag_->DragTo(InPhoto({point.x + grab_offset_.x, point.y + grab_offset_.y}));
    RebuildNodes();
}

std::optional<UT_Rect> AB_PhotoCropper::EndDrag(Point point) {
    DragTo(point);
    if (!drag_started_) {
        CancelDrag();
        return std::nullopt;
    }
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

#include "albumist/photoedit/cropper/crop_frame.h"

#include <algorithm>
#include <cmath>

namespace {

using enum CropHandle;

// By handle: where the frame begins, counted from the anchor in its own width and height.
constexpr UT_Point anchor_fractions[] = {{-1, 0},    {-0.5, 0}, {0, 0},     {0, -0.5}, {0, -1},
                                         {-0.5, -1}, {-1, -1},  {-1, -0.5}, {0, 0}};
static_assert(std::size(anchor_fractions) == size_t(CropHandle::count));

UT_Rect PushedInside(UT_Point corner, UT_Point size, const UT_Rect& limits) {
    const double x = std::max(std::min(corner.x, limits.xmax - size.x), limits.xmin);
    const double y = std::max(std::min(corner.y, limits.ymax - size.y), limits.ymin);
    return {.xmin = x, .xmax = x + size.x, .ymin = y, .ymax = y + size.y};
}

UT_Point CappedSize(UT_Point size, const CropRules& rules) {
    const UT_Point most = {rules.limits.Width(), rules.limits.Height()};
    if (rules.aspect == 0)
        return {std::min(size.x, most.x), std::min(size.y, most.y)};
    const double scale = std::min(
        {1.0, size.x > most.x ? most.x / size.x : 1, size.y > most.y ? most.y / size.y : 1});
    return {size.x * scale, size.y * scale};
}

} // namespace

CropDrag::CropDrag(const CropRules& rules, const UT_Rect& frame, CropHandle handle, UT_Point start)
    : rules_(rules), first_frame_(frame), frame_(frame), handle_(handle), start_(start) {
    const UT_Point fraction = anchor_fractions[size_t(handle)];
    anchor_ = {frame.xmin - fraction.x * frame.Width(), frame.ymin - fraction.y * frame.Height()};
}

void CropDrag::DragTo(UT_Point point) {
    const UT_Rect& limits = rules_.limits;
    if (handle_ == inside) {
        frame_ = PushedInside(
            {first_frame_.xmin + point.x - start_.x, first_frame_.ymin + point.y - start_.y},
            {first_frame_.Width(), first_frame_.Height()}, limits);
        return;
    }
    const UT_Point wanted = SizeAt({std::clamp(point.x, limits.xmin, limits.xmax),
                                    std::clamp(point.y, limits.ymin, limits.ymax)});
    const UT_Point size = CappedSize(wanted, rules_);
    const UT_Point fraction = anchor_fractions[size_t(handle_)];
    frame_ = PushedInside({anchor_.x + fraction.x * size.x, anchor_.y + fraction.y * size.y}, size,
                          limits);
}

// Also finds which handle it is now, and whether the frame has turned.
UT_Point CropDrag::SizeAt(UT_Point point) {
    const double dx = point.x - anchor_.x;
    const double dy = point.y - anchor_.y;
    const double width = std::abs(dx);
    const double height = std::abs(dy);
    double& aspect = rules_.aspect;
    if (handle_ == top || handle_ == bottom) {
        if (dy != 0)
            handle_ = dy > 0 ? top : bottom;
        return {aspect != 0 ? aspect * height : frame_.Width(), height};
    }
    if (handle_ == left || handle_ == right) {
        if (dx != 0)
            handle_ = dx > 0 ? right : left;
        return {width, aspect != 0 ? width / aspect : frame_.Height()};
    }
    if (dx != 0 && dy != 0)
        handle_ = dy > 0 ? (dx > 0 ? top_right : top_left) : (dx > 0 ? bottom_right : bottom_left);
    if (aspect == 0)
        return {width, height};
    if (rules_.may_turn && ((height > width && aspect > 1) || (height < width && aspect < 1)))
        aspect = 1 / aspect;
    return aspect < 1 ? UT_Point{aspect * height, height} : UT_Point{width, width / aspect};
}

UT_Rect CropDrag::Finish(double pixel) const {
    constexpr double nothing = 0.00001;
    UT_Point corner = {frame_.xmin, frame_.ymin};
    UT_Point size = {frame_.Width(), frame_.Height()};
    if (size.x < nothing) {
        size.x = pixel;
        if (handle_ == top_left || handle_ == left || handle_ == bottom_left)
            corner.x -= pixel;
    }
    if (size.y < nothing) {
        size.y = pixel;
        if (handle_ != top_left && handle_ != top && handle_ != top_right)
            corner.y -= pixel;
    }
    return PushedInside(corner, size, rules_.limits);
}

UT_Rect TurnedFrame(const UT_Rect& frame, const CropRules& rules) {
    const UT_Point size = CappedSize({frame.Height(), frame.Width()}, rules);
    const UT_Point centre = frame.Centre();
    return PushedInside({centre.x - size.x / 2, centre.y - size.y / 2}, size, rules.limits);
}

std::optional<CropHandle> HandleAt(const UT_Rect& frame, UT_Point point) {
    const auto zone = [](double at, double first, double last) {
        constexpr double reach = 4;
        if (std::abs(at - first) <= reach)
            return 0;
        if (std::abs(at - last) <= reach)
            return 2;
        return at > first && at < last ? 1 : -1;
    };
    constexpr CropHandle handles[3][3] = {
        {top_left, top, top_right}, {left, inside, right}, {bottom_left, bottom, bottom_right}};
    const int column = zone(point.x, frame.xmin, frame.xmax);
    const int row = zone(point.y, frame.ymin, frame.ymax);
    if (column < 0 || row < 0)
        return std::nullopt;
    return handles[row][column];
}

int HoverAlpha(const UT_Rect& frame, UT_Point point) {
    constexpr double near = 3;
    constexpr double far = 10;
    const double sides[] = {frame.xmin - point.x, point.x - frame.xmax, frame.ymin - point.y,
                            point.y - frame.ymax};
    const double outside = std::ranges::max(sides);
    if (outside <= near)
        return 255;
    if (outside >= far)
        return 0;
    double distance = far;
    for (const double side : sides)
        distance = std::min(distance, std::abs(side - near));
    return int(255 - distance * 255 / (far - near));
}

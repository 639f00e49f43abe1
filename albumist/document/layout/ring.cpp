// One photo in the middle and the others on a loop around it.
#include "albumist/document/layout/photos.h"

#include <cmath>
#include <numbers>

namespace {

AL_Point centroidOf(Rectangles photos) {
    AL_Point sum{0, 0};
    for (const AL_Rect& photo : photos) {
        sum.x += photo.x;
        sum.y += photo.y;
    }
    const auto count = static_cast<double>(photos.size());
    return {sum.x / count, sum.y / count};
}

// The photo in the middle of the page goes first, or else the largest, and the others follow in the
// order in which they stand around the middle. Photos of one size stand in no ring yet.
void keepRing(PhotoOrder& order, AL_Point middle) {
    auto area = [](const AL_Rect* photo) { return areaOf(*photo); };
    const auto largest = std::ranges::max_element(order, {}, area);
    const auto smallest = std::ranges::min_element(order, {}, area);
    if (area(*largest) - area(*smallest) < 0.0001)
        return;
    auto centre = largest;
    for (auto photo = order.begin(); photo != order.end(); ++photo)
        if (std::abs((*photo)->x - middle.x) <= 5 && std::abs((*photo)->y - middle.y) <= 5)
            centre = photo;
    std::swap(order.front(), *centre);
    std::stable_sort(order.begin() + 1, order.end(), [middle](const AL_Rect* a, const AL_Rect* b) {
        auto angle = [middle](const AL_Rect* photo) {
            // Adding 0 turns -0 into 0, for which the angle to the left is pi and not -pi.
            return std::atan2(photo->y - middle.y + 0.0, photo->x - middle.x);
        };
        return angle(a) < angle(b);
    });
}

// Counter-clockwise from the top; a flat centre photo makes a flat loop.
struct Loop {
    CubicCurve left, right;

    Loop(const AL_PageArea& area, const AL_Rect& centre) {
        const double shape = std::pow(centre.height / centre.width, 0.25);
        const double x = centre.x, y = centre.y;
        const double dx = 0.4 * area.width / shape, dy = 0.4 * area.height * shape;
        left = {{{x, y + dy}, {x - dx, y + dy}, {x - dx, y - dy}, {x, y - dy}}};
        right = {{{x, y - dy}, {x + dx, y - dy}, {x + dx, y + dy}, {x, y + dy}}};
    }
};

void placeOnLoop(AL_Rect& photo, const Loop& loop, double position) {
    const bool isRight = position > 1 && position <= 2;
    const CubicCurve& curve = isRight ? loop.right : loop.left;
    const double t = position > 2 ? position - 2 : isRight ? position - 1 : position;
    const AL_Point point = curve.at(t);
    photo.x = point.x;
    photo.y = point.y;
    photo.rotation = slopeAngle(curve.derivative(t));
    if (photo.height > photo.width)
        photo.rotation += t < 0.5 ? -std::numbers::pi / 2 : std::numbers::pi / 2;
}

} // namespace

void AL_LayoutRing(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos,
                   bool keepArrangement) {
    if (photos.size() < 2)
        return AL_LayoutColumns(area, cameraTurn, photos, keepArrangement);
    PhotoOrder order = orderOf(photos);
    if (keepArrangement)
        keepRing(order, centroidOf(photos));

    AL_Rect& centre = *order.front();
    for (AL_Rect* photo : order)
        if (photo != &centre)
            scale(*photo, std::sqrt(areaOf(centre) / areaOf(*photo)));
    const double size = sizeScale(area);
    const double half = std::min(area.height / centre.height, area.width / centre.width) * size / 2;

    if (keepArrangement && centre.newness != AL_Rect::placedByUser) {
        centre.x = std::clamp(centre.x, 0.25 * area.width, 0.75 * area.width);
        centre.y = std::clamp(centre.y, 0.25 * area.height, 0.75 * area.height);
    } else {
        centre.x = area.width / 2;
        centre.y = area.height / 2;
    }
    centre.rotation = 0;
    scale(centre, size * half);

    const Loop loop(area, centre);
    const auto count = static_cast<double>(order.size());
    for (size_t i = 1; i < order.size(); ++i) {
        scale(*order[i], (std::exp(-0.14 * (count + 1)) + 0.3) * half);
        placeOnLoop(*order[i], loop, 2 * double(i - 1) / (count - 1) + 0.5 + 0.4 / count);
    }
}

// All photos on one curve across the page.
#include "albumist/document/layout/photos.h"

#include <array>
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

enum Corner { noCorner = -1, upperLeft = 0, upperRight = 1, lowerLeft = 2, lowerRight = 3 };

double distance(const AL_Rect& a, const AL_Rect& b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}

void moveToCorner(Corner corner, const AL_PageArea& area, AL_Rect& photo) {
    const double q = (photo.width + photo.height) / 4;
    switch (corner) {
    case noCorner:
        return;
    case upperLeft:
        photo.x = photo.width / 2;
        photo.y = area.height - q;
        return;
    case upperRight:
        photo.x = area.width - q;
        photo.y = area.height - q;
        return;
    case lowerLeft:
        photo.x = photo.y = q;
        return;
    case lowerRight:
        photo.x = area.width - q;
        photo.y = q;
        return;
    }
}

// Moves a photo into the nearest corner of the page that isn't taken, unless it is far from both
// the nearest and the next.
Corner AL_PickCorner(const AL_PageArea& area, Corner taken, AL_Rect& photo) {
    const double W = area.width, H = area.height;
    const AL_Point corners[] = {{0, H}, {W, H}, {0, 0}, {W, 0}};
    Corner nearest = noCorner, second = noCorner;
    double nearestDistance = std::max(W, H), secondDistance = nearestDistance;
    for (int i = upperLeft; i <= lowerRight; ++i) {
        const double away = std::hypot(photo.x - corners[i].x, photo.y - corners[i].y);
        if (away < nearestDistance) {
            second = nearest;
            secondDistance = nearestDistance;
            nearest = static_cast<Corner>(i);
            nearestDistance = away;
        } else if (away < secondDistance) {
            second = static_cast<Corner>(i);
            secondDistance = away;
        }
    }
    const Corner chosen = nearest == taken ? second : nearest;
    moveToCorner(chosen, area, photo);
    return chosen;
}

// From 0 to 2 pi.
double directionTo(const AL_Rect& from, const AL_Rect& to) {
    const double angle = std::atan2(to.y - from.y, to.x - from.x);
    return angle < 0 ? angle + 2 * pi : angle;
}

// Keeps a curve that starts in a corner on the page: a direction out of it becomes the nearer edge.
double limitToPage(Corner corner, double direction) {
    switch (corner) {
    case noCorner:
        return direction;
    case upperLeft:
        return direction >= 3 * pi / 2 ? direction : direction > 3 * pi / 4 ? 3 * pi / 2 : 0;
    case upperRight:
        if (direction >= pi && direction <= 3 * pi / 2)
            return direction;
        return direction > pi / 4 && direction < pi ? pi : 3 * pi / 2;
    case lowerLeft:
        return direction <= pi / 2 ? direction : direction > 5 * pi / 4 ? 0 : pi / 2;
    case lowerRight:
        return direction <= pi ? direction : direction > 7 * pi / 4 ? 0 : pi;
    }
    return direction;
}

// The control point at an end of the curve: it leaves the end photo towards a photo on the way, and
// a little more so than its neighbour suggests.
AL_Point AL_CurveControlPoint(Corner corner, const AL_PageArea& area, const AL_Rect& neighbour,
                              const AL_Rect& end, const AL_Rect& bend) {
    double direction = directionTo(end, bend);
    const double other = directionTo(end, neighbour);
    if (direction - other > pi)
        direction -= 2 * pi;
    else if (other - direction > pi)
        direction += 2 * pi;
    direction = std::fmod(direction + 0.7 * (direction - other), 2 * pi);
    if (direction < 0)
        direction += 2 * pi;
    direction = limitToPage(corner, direction);
    const double reach = 0.4 * std::hypot(area.width, area.height);
    return {end.x + reach * std::cos(direction), end.y + reach * std::sin(direction)};
}

// The curve that the photos are on now, between the corners nearest to the first and the last.
CubicCurve presentCurve(const AL_PageArea& area, Rectangles photos) {
    const size_t count = photos.size();
    AL_Rect &first = photos.front(), &last = photos.back();
    const Corner begin = AL_PickCorner(area, noCorner, first);
    const Corner end = AL_PickCorner(area, begin, last);
    const AL_Point from{first.x, first.y}, to{last.x, last.y};
    if (count == 2) {
        const double reach = 0.4 * std::max(area.width, area.height);
        return {{from, {from.x + reach, from.y}, {to.x, to.y + reach}, to}};
    }

    // In each half the curve bends at the photo with the widest and even spacing.
    size_t bends[] = {1, count - 2};
    double widest[] = {3 * area.width / double(count - 1), 3 * area.width / double(count - 1)};
    for (size_t k = 1; k + 1 < count; ++k) {
        const double before = distance(photos[k - 1], photos[k]);
        const double after = distance(photos[k], photos[k + 1]);
        const bool isEven = 1.5 * before > after && after > before * 2 / 3;
        const int half = k < count / 2 ? 0 : 1;
        if (isEven && before + after > widest[half]) {
            widest[half] = before + after;
            bends[half] = k;
        }
    }
    return {{from, AL_CurveControlPoint(begin, area, photos[bends[0] + 1], first, photos[bends[0]]),
             AL_CurveControlPoint(end, area, photos[bends[1] - 1], last, photos[bends[1]]), to}};
}

// From the upper left to the lower right.
CubicCurve newCurve(const AL_PageArea& area, double halfWidth, double halfHeight) {
    const double reach = 0.4 * std::max(area.width, area.height);
    const double left = halfWidth, top = area.height - halfHeight;
    const double right = area.width - halfHeight,
                 bottom = halfWidth; // the last photo stands on end
    return {{{left, top}, {left + reach, top}, {right, bottom + reach}, {right, bottom}}};
}

} // namespace

void AL_LayoutCurve(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos,
                    bool keepArrangement) {
    if (photos.size() < 2)
        return AL_LayoutColumns(area, cameraTurn, photos, keepArrangement);
    auto largerSide = [](const AL_Rect& photo) { return std::max(photo.width, photo.height); };
    const double side = largerSide(photos.front());
    double width = 0, height = 0;
    for (AL_Rect& photo : photos) {
        scale(photo, side / largerSide(photo));
        width = std::max(width, photo.width);
        height = std::max(height, photo.height);
    }
    const auto last = static_cast<double>(photos.size() - 1);
    const double size = std::min(area.height / height, area.width / width) *
                        (0.5 + 0.5 * area.sizeFactor) / (1 + last * 5 / 14);
    for (AL_Rect& photo : photos)
        scale(photo, size);

    const CubicCurve curve = keepArrangement && hasArrangement(photos)
                                 ? presentCurve(area, photos)
                                 : newCurve(area, width * size / 2, height * size / 2);
    for (size_t i = 0; i < photos.size(); ++i) {
        AL_Rect& photo = photos[i];
        const double t = static_cast<double>(i) / last;
        const AL_Point point = curve.at(t);
        photo.x = point.x;
        photo.y = point.y;
        photo.rotation =
            slopeAngle(curve.derivative(t)) + (photo.height > photo.width ? pi / 2 : 0);
    }
}

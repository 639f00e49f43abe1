// One photo in the middle and the others on their way to the corners, smaller and smaller.
#include "albumist/document/layout/photos.h"

#include <array>
#include <cmath>

namespace {

// Upper left, upper right, lower left, lower right.
using Quadrants = std::array<PhotoOrder, 4>;

// Whole millimetres from a point to the nearest corner of a photo, below 0 inside the photo.
int AL_NearestCornerDistance(AL_Point point, const AL_Rect& photo) {
    const double halfWidth = photo.width / 2, halfHeight = photo.height / 2;
    const double x = point.x > photo.x ? photo.x + halfWidth : photo.x - halfWidth;
    const double y = point.y > photo.y ? photo.y + halfHeight : photo.y - halfHeight;
    const int distance = static_cast<int>(std::hypot(point.x - x, point.y - y));
    const bool isInside =
        std::abs(point.x - photo.x) < halfWidth && std::abs(point.y - photo.y) < halfHeight;
    return isInside ? -distance : distance;
}

void AL_SortByCornerDistance(AL_Point point, std::span<AL_Rect*> photos) {
    std::ranges::stable_sort(photos, {}, [point](const AL_Rect* photo) {
        return AL_NearestCornerDistance(point, *photo);
    });
}

// The largest photo stays in the middle and the others in the quadrants around it.
Quadrants presentQuadrants(PhotoOrder& order) {
    for (AL_Rect*& photo : order)
        if (areaOf(*photo) > areaOf(*order.front()))
            std::swap(photo, order.front());
    const AL_Point centre{order.front()->x, order.front()->y};
    const std::span others = std::span(order).subspan(1);
    AL_SortByCornerDistance(centre, others);
    Quadrants quadrants;
    for (AL_Rect* photo : others)
        quadrants[(photo->x > centre.x ? 1 : 0) + (photo->y >= centre.y ? 0 : 2)].push_back(photo);
    return quadrants;
}

Quadrants newQuadrants(const PhotoOrder& order) {
    const size_t others = order.size() - 1;
    Quadrants quadrants;
    auto photo = order.begin() + 1;
    for (size_t k = 0; k < quadrants.size(); ++k)
        for (size_t count = others / 4 + (k < others % 4 ? 1 : 0); count > 0; --count)
            quadrants[k].push_back(*photo++);
    if (others == 2) // two photos look better in opposite corners
        std::swap(quadrants[1], quadrants[3]);
    return quadrants;
}

void moveInside(AL_Rect& photo, const AL_PageArea& area) {
    auto moved = [](double centre, double size, double limit) {
        if (centre + size / 2 > limit)
            return limit - size / 2;
        return centre - size / 2 < 0 ? size / 2 : centre;
    };
    photo.x = moved(photo.x, photo.width, area.width);
    photo.y = moved(photo.y, photo.height, area.height);
}

void placeCentre(AL_Rect& centre, const Quadrants& quadrants, const AL_PageArea& area,
                 size_t others) {
    auto share = [&](size_t a, size_t b) {
        return double(quadrants[a].size() + quadrants[b].size()) / double(others);
    };
    // Away from where most photos are.
    centre.x = area.width / 2 + (share(0, 2) - 0.5) * area.width / 2;
    centre.y = area.height / 2 + (share(2, 3) - 0.5) * area.height / 2;
    centre.rotation = 0;
}

} // namespace

void AL_LayoutRadial(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos,
                     bool keepArrangement) {
    if (photos.size() < 2)
        return AL_LayoutColumns(area, cameraTurn, photos, keepArrangement);
    PhotoOrder order = orderOf(photos);
    const Quadrants quadrants =
        keepArrangement && hasArrangement(photos) ? presentQuadrants(order) : newQuadrants(order);
    for (AL_Rect& photo : photos)
        scale(photo, 100 / std::hypot(photo.width, photo.height));
    AL_Rect& centre = *order.front();
    placeCentre(centre, quadrants, area, photos.size() - 1);

    const auto fullest = std::ranges::max_element(quadrants, {}, &PhotoOrder::size);
    for (size_t k = 0; k < quadrants.size(); ++k) {
        const PhotoOrder& quadrant = quadrants[k];
        const AL_Point start{centre.x, centre.y};
        const AL_Point way{(k % 2 == 0 ? 0 : area.width) - start.x,
                           (k / 2 == 0 ? area.height : 0) - start.y};
        const double step = 1 / (double(quadrant.size()) + 0.25);
        double size = std::hypot(way.x, way.y) * 0.01 * (0.85 + 0.45 * area.sizeFactor);
        if (fullest->size() == 1)
            size *= 0.8;
        if (&quadrant == &*fullest) {
            scale(centre, 2 * std::sqrt((quadrant.size() == 1 ? 0.2 : 0.3) * step) * size);
            scale(centre, std::min({1.0, area.width / centre.width, area.height / centre.height}));
            moveInside(centre, area);
        }
        for (size_t i = 0; i < quadrant.size(); ++i) {
            AL_Rect& photo = *quadrant[i];
            auto along = [&](double offset) { return std::sqrt((double(i) + offset) * step); };
            photo.x = start.x + along(0.75) * way.x;
            photo.y = start.y + along(0.75) * way.y;
            photo.rotation = 0;
            scale(photo, (along(1.25) - along(0.25)) * size);
            moveInside(photo, area);
        }
    }
}

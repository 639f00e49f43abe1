// Small things that the arrangements do with photos.
#pragma once

#include "albumist/document/layout/solvers.h"

#include <algorithm>
#include <vector>

// Photos in the order of an arrangement; the rectangles stay in their places.
using PhotoOrder = std::vector<AL_Rect*>;

inline PhotoOrder orderOf(Rectangles photos) {
    PhotoOrder order(photos.size());
    std::ranges::transform(photos, order.begin(), [](AL_Rect& photo) { return &photo; });
    return order;
}

inline void scale(AL_Rect& photo, double factor) {
    photo.width *= factor;
    photo.height *= factor;
}

inline double areaOf(const AL_Rect& photo) {
    return photo.width * photo.height;
}

inline bool isPresent(const AL_Rect& photo) {
    return photo.newness == AL_Rect::present;
}

// An arrangement can only be kept where some photo has been on the page before.
inline bool hasArrangement(Rectangles photos) {
    return std::ranges::any_of(photos, isPresent);
}

// What the user's photo size does to a photo: the smallest setting leaves about two thirds.
inline double sizeScale(const AL_PageArea& area) {
    return 0.65 + 0.35 * area.sizeFactor;
}

// Moves each photo towards the front while it belongs before its neighbour. The relations used here
// are no strict orders, so which sort it is decides the result.
template <class Photo, class BelongsBefore>
void insertionSort(std::span<Photo> photos, BelongsBefore belongsBefore) {
    for (size_t i = 1; i < photos.size(); ++i)
        for (size_t k = i; k > 0 && belongsBefore(photos[k], photos[k - 1]); --k)
            std::swap(photos[k], photos[k - 1]);
}

// The direction of a curve, as an angle from -pi/2 to pi/2.
double slopeAngle(AL_Point derivative);

struct CubicCurve {
    AL_Point points[4];

    AL_Point at(double t) const;
    AL_Point derivative(double t) const;
};

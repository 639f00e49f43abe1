// Pieces: how a smooth outline cuts up the pixels that it passes through.
//
// Each unbroken stay of an outline in one pixel leaves one piece: the part of the pixel between the
// outline and the pixel's own border. A place on the border has a key from 0 to 4, which grows from
// the bottom left corner along the bottom, up the right side, back along the top and down the left
// side. The piece lies on the stretch of border from its smaller key to its larger one.
//
// A point belongs to the pixel of column floor(x) and of row ceil(y) - 1. An outline that goes
// through a corner therefore crosses the two lines one after the other, and each crossing of a line
// is counted exactly once.
#pragma once

#include "rxapi11/sqm/pool.h"

#include <cmath>
#include <cstdint>
#include <utility>

struct ssc_piece {
    // The area, 0 to 1; below 0 when the outline goes from the larger key to the smaller one.
    double wound;
    double entry; // keys
    double exit;
    int32_t column;
    int32_t crossings; // of the pixel's bottom, upwards less downwards
    int32_t row;
    int32_t next; // piece of the same row or pixel, or -1
};

enum ssc_border : int { ssc_bottom = 0, ssc_right = 1, ssc_top = 2, ssc_left = 3 };

// A place on a pixel's border. `along` runs from 0 to 1 in the direction of the keys.
struct ssc_border_place {
    ssc_border side;
    double along;
    double key() const { return int(side) + along; }
};

// The corners of the outline inside a pixel: their number and the sums of their coordinates.
struct ssc_corners {
    int32_t count = 0;
    double u = 0;
    double v = 0;
};

// The area of a piece whose outline is bent once, at u and v. Side a comes before side b.
double ssc_bent_area(ssc_border_place a, ssc_border_place b, double u, double v);

// The area between the outline and the border. The outline's way through the pixel is taken as
// straight between opposite sides, else as bent once at the mean of its corners.
inline double ssc_piece_area(ssc_border_place a, ssc_border_place b, const ssc_corners& corners) {
    if (a.side > b.side)
        std::swap(a, b);
    const int turn = b.side - a.side;
    if (turn == 2)
        return (1 - a.along + b.along) / 2;
    if (corners.count > 0)
        return ssc_bent_area(a, b, corners.u / corners.count, corners.v / corners.count);
    if (turn == 1)
        return (1 - a.along) * b.along / 2;
    return turn == 0 ? 0 : 1 - a.along * (1 - b.along) / 2;
}

// Fills in all but the piece's place.
inline void ssc_make_piece(ssc_border_place entry, ssc_border_place exit,
                           const ssc_corners& corners, ssc_piece& piece) {
    const double area = ssc_piece_area(entry, exit, corners);
    const bool grows = entry.side == exit.side ? entry.along < exit.along : entry.side < exit.side;
    piece.wound = grows ? area : -area;
    piece.entry = entry.key();
    piece.exit = exit.key();
    piece.crossings = (entry.side == ssc_bottom) - (exit.side == ssc_bottom);
}

// The border of a piece in eighths of a side: bits 0 to 7 are the left side from the top down, then
// follow the bottom, the right side and the top in the order of the keys.
inline uint32_t ssc_perimeter_mask(double entry, double exit) {
    const auto eighth = [](double key) {
        // Places round to the nearest eighth, halves away from the left and the top.
        const int side = key < 4 ? int(key) : 3;
        const double along = (key - side) * 8;
        const bool backwards = side == ssc_right || side == ssc_top;
        return side * 8 + (backwards ? 8 - int(8 - along + 0.5) : int(along + 0.5));
    };
    const int a = eighth(entry);
    const int b = eighth(exit);
    const auto below = [](int bit) { return (uint64_t(1) << bit) - 1; };
    const auto arc = uint32_t(a < b ? below(b) & ~below(a) : below(a) & ~below(b));
    return arc << 8 | arc >> 24;
}

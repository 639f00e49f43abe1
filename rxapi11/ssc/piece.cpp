#include "rxapi11/ssc/piece.h"

// Between sides that touch, the piece (or what it leaves of the pixel) is two triangles with the
// corner between them as a common point; on one side it is a single triangle.
double ssc_bent_area(ssc_border_place a, ssc_border_place b, double u, double v) {
    const double distance[] = {1 - v, 1 - u, v, u}; // of the bend from each side
    const int turn = b.side - a.side;
    if (turn == 0)
        return std::abs(a.along - b.along) * distance[a.side] / 2;
    // How far both places are from the corner.
    const double from_a = turn == 1 ? 1 - a.along : a.along;
    const double from_b = turn == 1 ? b.along : 1 - b.along;
    const double corner = (from_a * distance[a.side] + from_b * distance[b.side]) / 2;
    return turn == 1 ? corner : 1 - corner;
}

// Outlines to fill or to draw lines along, and the short language in which icons are written:
//
//     "r 3 5 18 14 2.5; M3 17 L8.5 12.5 L12 15; d 8 9 1.2"
//
// Semicolons part the figures. `r` is a box (x, y, width, height, radius), `o` a circle and `d` a
// filled dot (x, y, radius). Capitals are path commands: M moves, L, H and V draw lines, C and Q
// curves, Z closes.
#pragma once

#include <string_view>
#include <vector>

#include "albumist/screen/vwd.h"

namespace skins {

struct Contour {
    std::vector<vwd_path_point> points;
    bool closed = false;
};
using Shape = std::vector<Contour>;

struct Box {
    double x = 0;
    double y = 0;
    double width = 0;
    double height = 0;

    Box Inset(double by_x, double by_y) const {
        return {x + by_x, y + by_y, width - 2 * by_x, height - 2 * by_y};
    }
    Box Inset(double by) const { return Inset(by, by); }
    vwd_point centre() const { return {x + width / 2, y + height / 2}; }
};

Shape RoundedBox(const Box& box, double radius = 0);
Shape Circle(vwd_point centre, double radius);

struct Figures {
    Shape lines;
    Shape dots;
};
// Throws std::invalid_argument for what the language does not have.
Figures ParseFigures(std::string_view text);

// Placements; `first * second` does them in this order. Angles are degrees, clockwise.
vwd_matrix Moved(double x, double y);
vwd_matrix Scaled(double x, double y);
vwd_matrix Turned(double degrees, vwd_point about = {});
vwd_matrix operator*(const vwd_matrix& first, const vwd_matrix& second);

} // namespace skins

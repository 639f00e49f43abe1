#include "tools/skins/icons.h"

namespace skins {

void DrawIcon(Easel& easel, const Icon& icon, Colour colour, vwd_point centre, double scale) {
    constexpr double grid_middle = 12;
    constexpr double line_width = 1.5;
    const Figures figures = ParseFigures(icon.figures);
    const vwd_matrix placement = Moved(-grid_middle, -grid_middle) *
                                 Scaled(icon.mirrored ? -scale : scale, scale) *
                                 Turned(icon.degrees) * Moved(centre.x, centre.y);
    easel.Placed(placement, [&] {
        if (!figures.lines.empty())
            easel.Stroke(figures.lines, colour, line_width / std::min(scale, 1.0));
        if (!figures.dots.empty())
            easel.Fill(figures.dots, colour);
    });
}

void DrawIcon(Easel& easel, const Icon& icon, Colour colour) {
    DrawIcon(easel, icon, colour, easel.bounds().centre());
}

} // namespace skins

#include "albumist/LustraEffects/Lfx/geometry/stock_shapes.h"

#include "platform/classes/application.h"

namespace LFX_StockShapes {
namespace {

using Vertices = std::vector<LFX_Vertex>;

constexpr std::string_view outline_names[] = {
    "Circle",   "Square",  "Diamond",         "Rectangle",        "Teardrop",
    "Heart",    "Oval",    "Superellipse",    "Superellipse (2)", "Egg",
    "Triangle", "Hexagon", "Star (5 points)", "Star (6 points)"};
static_assert(std::size(outline_names) == outline_count);

constexpr std::string_view wave_names[] = {"Sine wave",     "Square wave", "Triangular wave",
                                           "Sawtooth wave", "Ocean wave",  "Straight line"};
static_assert(std::size(wave_names) == wave_count);

constexpr double circle_handle = 0.28;
constexpr double triangle_height = std::numbers::sqrt3 / 2;

// With each handle a third of the way along its side.
Vertices StraightSides(const std::vector<LFX_Point>& corners) {
    Vertices vertices;
    const size_t count = corners.size();
    for (size_t i = 0; i < count; i++)
        vertices.push_back(
            {LFX_Geometry::Lerp(corners[i], corners[(i + count - 1) % count], 1. / 3), corners[i],
             LFX_Geometry::Lerp(corners[i], corners[(i + 1) % count], 1. / 3)});
    return vertices;
}

// Through the middles of the unit square's sides; longer handles make it squarer.
Vertices Round(double handle) {
    const double low = 0.5 - handle;
    const double high = 0.5 + handle;
    return {{{high, 0}, {0.5, 0}, {low, 0}},
            {{0, low}, {0, 0.5}, {0, high}},
            {{low, 1}, {0.5, 1}, {high, 1}},
            {{1, high}, {1, 0.5}, {1, low}}};
}

Vertices Teardrop() {
    Vertices vertices = Round(circle_handle);
    vertices[2] = {{0.345, 1}, {0.5, 1.325}, {0.655, 1}};
    return vertices;
}

// Regular: the sides of two points that have one between them lie on one line.
Vertices Star(int points, double first_angle) {
    const double step = LFX_pi / points;
    const double radii[] = {0.5, 0.5 * std::cos(2 * step) / std::cos(step)};
    std::vector<LFX_Point> corners;
    for (int i = 0; i < 2 * points; i++)
        corners.push_back(LFX_Point{0.5, 0.5} +
                          LFX_Vector::FromAngle(first_angle - i * step) * radii[i % 2]);
    return StraightSides(corners);
}

Vertices OutlineVertices(int type) {
    constexpr double h = triangle_height;
    switch (type) {
    case square:
        return StraightSides({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    case diamond:
        return StraightSides({{0, 0.5}, {0.375, 1}, {0.75, 0.5}, {0.375, 0}});
    case rectangle:
        return StraightSides({{0, 0}, {0, 0.75}, {1, 0.75}, {1, 0}});
    case teardrop:
        return Teardrop();
    case heart:
        return {{{0.64, 0.16}, {0.5, 0}, {0.36, 0.16}},  {{0, 0.36}, {0, 0.64}, {0, 0.8}},
                {{0.12, 0.9}, {0.26, 0.9}, {0.38, 0.9}}, {{0.46, 0.83}, {0.5, 0.72}, {0.54, 0.83}},
                {{0.62, 0.9}, {0.74, 0.9}, {0.88, 0.9}}, {{1, 0.8}, {1, 0.64}, {1, 0.36}}};
    case oval:
        return {{{0.444, 0}, {0.333, 0}, {0.149, 0}},
                {{0, 0.149}, {0, 0.333}, {0, 0.518}},
                {{0.149, 0.667}, {0.333, 0.667}, {0.444, 0.667}},
                {{0.556, 0.667}, {0.667, 0.667}, {0.851, 0.667}},
                {{1, 0.518}, {1, 0.333}, {1, 0.149}},
                {{0.851, 0}, {0.667, 0}, {0.556, 0}}};
    case superellipse:
        return Round(0.45);
    case rounder_superellipse:
        return Round(0.36);
    case egg:
        return {{{0.585, 0}, {0.375, 0}, {0.165, 0}},
                {{0, 0.176}, {0, 0.4}, {0, 0.66}},
                {{0.185, 1}, {0.375, 1}, {0.565, 1}},
                {{0.75, 0.66}, {0.75, 0.4}, {0.75, 0.176}}};
    case triangle:
        return StraightSides({{0, 0}, {0.5, h}, {1, 0}});
    case hexagon:
        return StraightSides({{0, h / 2}, {0.25, h}, {0.75, h}, {1, h / 2}, {0.75, 0}, {0.25, 0}});
    case five_pointed_star:
        return Star(5, -0.3 * LFX_pi);
    case six_pointed_star:
        return Star(6, LFX_pi / 2);
    default:
        return Round(circle_handle);
    }
}

Vertices WaveVertices(int number) {
    constexpr double slope = 0.333 - 1. / 9;
    switch (number) {
    case sine_wave:
        return {{{-0.2, -0.2}, {0, 0}, {0.2, 0.2}}, {{0.3, 0.2}, {0.5, 0}, {0.7, -0.2}}};
    case square_wave:
        return {{{-1. / 12, -0.25}, {0, -0.25}, {0, -1. / 6}},
                {{0, 1. / 6}, {0, 0.25}, {1. / 12, 0.25}},
                {{5. / 12, 0.25}, {0.5, 0.25}, {0.5, 1. / 6}},
                {{0.5, -1. / 6}, {0.5, -0.25}, {7. / 12, -0.25}}};
    case triangular_wave:
        return {{{-1. / 9, slope}, {0, 0.333}, {1. / 9, slope}},
                {{7. / 18, -slope}, {0.5, -0.333}, {11. / 18, -slope}}};
    case sawtooth_wave:
        return {{{-0.275, -1. / 12}, {0, -0.25}, {0, -1. / 12}},
                {{0, 1. / 12}, {0, 0.25}, {0.275, 1. / 12}}};
    case ocean_wave:
        return {{{-0.33, 0}, {0, 0}, {0.33, 0}}, {{0.55, 0.78}, {0.95, 0.45}, {0.75, 0.5}}};
    default:
        return {{{-1. / 3, 0}, {0, 0}, {1. / 3, 0}}};
    }
}

} // namespace

void BuildOutline(LFX_EdgeShape& shape, int type, double width, double height, bool hollow,
                  double inner_percent) {
    shape.ClearEdges();
    shape.AddEdge({.vertices = OutlineVertices(type)});
    shape.Scale(width, height);
    if (hollow) {
        const LFX_Point centre = shape.GetCentroid();
        const double part = std::clamp(inner_percent, 10.0, 90.0) / 100;
        LFX_EdgeShape hole = shape;
        hole.MapPoints([&](LFX_Point p) { return LFX_Geometry::Lerp(centre, p, part); });
        hole.ReverseAllEdges();
        shape.AddEdge(hole.GetEdge(0));
    }
    shape.UpdateSize();
}

std::string_view OutlineName(int type) {
    return outline_names[type >= 0 && type < outline_count ? type : circle];
}

bool BuildWaveProfile(LFX_EdgeShape& shape, int number) {
    shape.ClearEdges();
    if (number < 0 || number >= wave_count) {
        platform::AfxMessageBox("Invalid stock shape type " + std::to_string(number) + ".");
        return false;
    }
    shape.AddEdge({.open = true, .vertices = WaveVertices(number)});
    return shape.UpdateSize();
}

std::string_view WaveName(int number) {
    return number >= 0 && number < wave_count ? wave_names[number] : "";
}

void Mirror(LFX_EdgeShape& shape) {
    shape.ReverseAllEdges();
    shape.MapPoints([](LFX_Point p) { return LFX_Point{1 - p.x, p.y}; });
}

} // namespace LFX_StockShapes

// Outlines. A point is a complex number, so one product both turns and scales it. Lengths are
// millimetres, angles degrees against the clock, and y grows upwards.
#pragma once

#include <complex>
#include <cstdint>
#include <functional>
#include <string_view>
#include <vector>

namespace art {

using Point = std::complex<double>;
using Points = std::vector<Point>;

constexpr double pi = 3.14159265358979323846;
constexpr Point up = {0, 1};

inline Point Turn(double degrees, double length = 1) {
    return Point(std::cos(degrees * pi / 180), std::sin(degrees * pi / 180)) * length;
}

// A point of an outline between the handles of the curves that meet there.
struct Vertex {
    Point in, at, out;
};
struct Edge {
    std::vector<Vertex> vertices;
    bool closed = true;
};
using Path = std::vector<Edge>;

Path& operator+=(Path& path, const Path& more);
Path operator+(Path path, const Path& more);

Path Polygon(const Points& corners);
Path Line(const Points& points);
Path Smooth(const Points& points, bool closed = false);
Path Svg(std::string_view data); // M, L, C and Z, with blanks between all numbers.
Path Rectangle(Point low, Point high);
Path Rounded(Point low, Point high, double radius);
Path Ellipse(Point centre, double across, double upwards);
Path Circle(Point centre, double radius);
Path Star(Point centre, double radius, int tips = 5, double inner = 0.48, double angle = 90);
// As good as a point. Stroked with round ends it stays a circle however the artwork is stretched.
Path Speck(Point at);

Path Mapped(Path path, const std::function<Point(Point)>& map);
Path Put(Path path, Point at, Point factor = 1);
Path Closed(Path line, const Points& corners);

// The same numbers on every machine.
class Random {
public:
    explicit Random(int seed) : state_(0x9E3779B97F4A7C15ull * uint64_t(seed + 1)) {}
    double Between(double low, double high);
    bool Chance(double share) { return Between(0, 1) < share; }

private:
    uint64_t state_;
};

} // namespace art

#include "tools/art/path.h"

#include <algorithm>
#include <charconv>

namespace art {

namespace {
constexpr double circle_handle = 0.5523;
}

Path& operator+=(Path& path, const Path& more) {
    path.insert(path.end(), more.begin(), more.end());
    return path;
}

Path operator+(Path path, const Path& more) {
    return path += more;
}

Path Polygon(const Points& corners) {
    return Closed({Edge{}}, corners);
}

Path Line(const Points& points) {
    Path path = Polygon(points);
    path[0].closed = false;
    return path;
}

Path Smooth(const Points& points, bool closed) {
    const int count = int(points.size());
    const auto point = [&](int i) {
        return points[closed ? (i + count) % count : std::clamp(i, 0, count - 1)];
    };
    Edge edge{{}, closed};
    for (int i = 0; i < count; i++) {
        const Point handle = (point(i + 1) - point(i - 1)) / 6.0;
        edge.vertices.push_back({point(i) - handle, point(i), point(i) + handle});
    }
    return {edge};
}

Path Svg(std::string_view data) {
    const char *next = data.data(), *end = next + data.size();
    const auto number = [&] {
        double value = 0;
        while (*next == ' ')
            next++;
        next = std::from_chars(next, end, value).ptr;
        return value;
    };
    const auto point = [&] { return Point{number(), number()}; };

    Path path;
    while (next < end) {
        if (*next == 'M')
            path.push_back({{}, false});
        const char command = std::string_view("MLCZ ").find(*next) == data.npos ? 'L' : *next++;
        std::vector<Vertex>& vertices = path.back().vertices;
        if (command == 'Z') {
            path.back().closed = true;
        } else if (command == 'C') {
            vertices.back().out = point();
            const Point in = point(), at = point();
            vertices.push_back({in, at, at});
        } else if (command != ' ') {
            const Point at = point();
            vertices.push_back({at, at, at});
        }
    }
    return path;
}

Path Rectangle(Point low, Point high) {
    return Polygon({low, {high.real(), low.imag()}, high, {low.real(), high.imag()}});
}

Path Rounded(Point low, Point high, double radius) {
    const Path corners = Rectangle(low, high);
    Edge edge;
    Point along = radius;
    for (const Vertex& corner : corners[0].vertices) {
        const Point before = corner.at + along * up, after = corner.at + along;
        edge.vertices.push_back({before, before, before - along * up * circle_handle});
        edge.vertices.push_back({after - along * circle_handle, after, after});
        along *= up;
    }
    return {edge};
}

Path Ellipse(Point centre, double across, double upwards) {
    Edge edge;
    for (const Point at : {Point(1), up, Point(-1), -up})
        edge.vertices.push_back({at - at * up * circle_handle, at, at + at * up * circle_handle});
    return Mapped({edge},
                  [&](Point p) { return centre + Point(p.real() * across, p.imag() * upwards); });
}

Path Circle(Point centre, double radius) {
    return Ellipse(centre, radius, radius);
}

Path Star(Point centre, double radius, int tips, double inner, double angle) {
    Points corners;
    for (int i = 0; i < 2 * tips; i++)
        corners.push_back(centre + Turn(angle + 180.0 * i / tips, i % 2 ? radius * inner : radius));
    return Polygon(corners);
}

Path Speck(Point at) {
    return Line({at, at + 0.02});
}

Path Mapped(Path path, const std::function<Point(Point)>& map) {
    for (Edge& edge : path)
        for (Vertex& vertex : edge.vertices)
            vertex = {map(vertex.in), map(vertex.at), map(vertex.out)};
    return path;
}

Path Put(Path path, Point at, Point factor) {
    return Mapped(std::move(path), [&](Point p) { return at + p * factor; });
}

Path Closed(Path line, const Points& corners) {
    for (const Point corner : corners)
        line[0].vertices.push_back({corner, corner, corner});
    line[0].closed = true;
    return line;
}

double Random::Between(double low, double high) {
    state_ = state_ * 6364136223846793005ull + 1442695040888963407ull;
    return low + (high - low) * double(state_ >> 40) / (1 << 24);
}

} // namespace art

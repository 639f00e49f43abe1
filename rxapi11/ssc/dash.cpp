// Dashes: a line is cut into pieces that are stroked one by one, each with caps.
#include "rxapi11/ssc/stroke.h"

#include <algorithm>

namespace {

// Goes through the lengths of a pattern again and again.
class Pattern {
public:
    explicit Pattern(const rip_stroke_style& style) : lengths(style.dashes) {
        for (const float length : lengths) {
            if (!(length >= 0))
                return;
            period += length;
        }
        // An odd number of lengths means the opposite in every second round.
        if (lengths.size() % 2 != 0)
            period *= 2;
        double offset = std::fmod(double(style.dash_offset), period);
        if (offset < 0)
            offset += period;
        left = -offset;
        while (left < 0)
            advance();
        usable = period > 0 && std::isfinite(left);
    }

    void advance() {
        left += lengths[index];
        index = (index + 1) % lengths.size();
        drawn = !drawn;
    }

    bool usable = false;
    double period = 0;
    double left = 0; // of the current dash or gap
    bool drawn = false;

private:
    std::span<const float> lengths;
    size_t index = 0;
};

// The dash that is being collected.
struct Piece {
    void begin(ssc_vector point) {
        line.points.assign(1, ssc_point(point));
        line.runs.clear();
        counted = 0;
    }
    void add(ssc_vector point) { line.points.push_back(ssc_point(point)); }
    // The points since the last call belong to one segment of the path.
    void end_segment() {
        const size_t points = line.points.size() - 1;
        if (points > counted)
            line.runs.push_back(int32_t(points - counted));
        counted = points;
    }

    ssc_stroke_work::Line& line;
    size_t counted = 0;
};

double length_of(const ssc_points& points) {
    double length = 0;
    for (size_t i = 1; i < points.size(); i++)
        length += std::hypot(double(points[i].x) - points[i - 1].x,
                             double(points[i].y) - points[i - 1].y);
    return length;
}

} // namespace

bool ssc_dash_polyline(const ssc_stroke_params& pen, ssc_stroke_work& work,
                       ssc_outline_sink& sink) {
    if (pen.style->dashes.empty())
        return false;
    // Patterns that never advance, or that would need millions of dashes, are drawn solid.
    constexpr double most_rounds = 1e6;
    Pattern pattern(*pen.style);
    const ssc_points& points = work.line.points;
    if (!pattern.usable || !(length_of(points) < pattern.period * most_rounds))
        return false;

    Piece piece{work.dash};
    const auto finish = [&] {
        piece.end_segment();
        ssc_stroke_outline(piece.line, pen, true, work, sink);
    };
    const auto at = [&](size_t i) { return ssc_vector{points[i].x, points[i].y}; };
    if (pattern.drawn)
        piece.begin(at(0));
    size_t p = 0;
    for (const int32_t run : work.line.runs) {
        for (int32_t i = 0; i < run; i++, p++) {
            const ssc_vector from = at(p);
            const ssc_vector side = at(p + 1) - from;
            const double length = std::sqrt(ssc_dot(side, side));
            double rest = length;
            while (pattern.left <= rest) {
                rest -= pattern.left;
                const double part = length > 1.0 / 32 ? (length - rest) / length : 0;
                const ssc_vector boundary = {from.x + part * side.x, from.y + part * side.y};
                if (pattern.drawn) {
                    piece.add(boundary);
                    finish();
                } else {
                    piece.begin(boundary);
                }
                pattern.left = 0;
                pattern.advance();
            }
            pattern.left -= rest;
            if (pattern.drawn)
                piece.add(at(p + 1));
        }
        if (pattern.drawn)
            piece.end_segment();
    }
    if (pattern.drawn)
        finish();
    return true;
}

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

// A straight piece of the line, and which part of it lies within the pen's reach.
struct Side {
    Side(rip_point begin, rip_point end, const std::optional<rip_box>& reach)
        : from{begin.x, begin.y}, change(ssc_vector{end.x, end.y} - from),
          length(std::sqrt(ssc_dot(change, change))), seen_end(length) {
        if (!reach)
            return;
        const auto limit = [this](double start, double by, double low, double high) {
            if (by == 0 && low <= start && start <= high)
                return;
            const auto [first, last] = std::minmax({(low - start) / by, (high - start) / by});
            seen_begin = std::max(seen_begin, first * length);
            seen_end = std::min(seen_end, last * length);
        };
        limit(from.x, change.x, reach->x0, reach->x1);
        limit(from.y, change.y, reach->y0, reach->y1);
        if (!(seen_begin < seen_end))
            seen_begin = seen_end = length;
    }

    double seen_length() const { return seen_end - seen_begin; }
    // How far it is from a place to the next one that can be seen, or to the end.
    double unseen_from(double place) const {
        return place < seen_begin ? seen_begin - place : place > seen_end ? length - place : 0;
    }
    ssc_vector at(double place) const {
        const double part = length > 1.0 / 32 ? place / length : 0;
        return {from.x + part * change.x, from.y + part * change.y};
    }

    ssc_vector from, change;
    double length;
    double seen_begin = 0, seen_end;
};

// Whether a line needs so many rounds of the pattern that nobody could tell its dashes.
bool is_too_dense(const ssc_points& points, double period, const std::optional<rip_box>& reach) {
    constexpr double most_rounds = 1e6;
    double length = 0, seen = 0;
    for (size_t i = 1; i < points.size(); i++) {
        const Side side(points[i - 1], points[i], reach);
        length += side.length;
        seen += side.seen_length();
    }
    return !std::isfinite(length) || !(seen < period * most_rounds);
}

} // namespace

bool ssc_dash_polyline(const ssc_stroke_params& pen, ssc_stroke_work& work,
                       ssc_outline_sink& sink) {
    if (pen.style->dashes.empty())
        return false;
    // Patterns that never advance, or that would need millions of dashes, are drawn solid.
    Pattern pattern(*pen.style);
    const ssc_points& points = work.line.points;
    if (!pattern.usable || is_too_dense(points, pattern.period, pen.reach))
        return false;

    Piece piece{work.dash};
    const auto finish = [&] {
        piece.end_segment();
        ssc_stroke_outline(piece.line, pen, true, work, sink);
    };
    if (pattern.drawn)
        piece.begin({points[0].x, points[0].y});
    size_t p = 0;
    for (const int32_t run : work.line.runs) {
        for (int32_t i = 0; i < run; i++, p++) {
            const Side side(points[p], points[p + 1], pen.reach);
            double rest = side.length;
            while (pattern.left <= rest) {
                rest -= pattern.left;
                if (pattern.drawn) {
                    piece.add(side.at(side.length - rest));
                    finish();
                }
                pattern.left = 0;
                pattern.advance();
                // Whole rounds that nobody sees are passed over.
                const double unseen = side.unseen_from(side.length - rest);
                if (unseen > pattern.period)
                    rest -= std::floor(unseen / pattern.period) * pattern.period;
                if (pattern.drawn)
                    piece.begin(side.at(side.length - rest));
            }
            pattern.left -= rest;
            if (pattern.drawn)
                piece.add({points[p + 1].x, points[p + 1].y});
        }
        if (pattern.drawn)
            piece.end_segment();
    }
    if (pattern.drawn)
        finish();
    return true;
}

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
            longest = std::max(longest, double(length));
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

    // Whether even the longest dash is nothing beside this length: taking it away changes nothing,
    // at the latest the second time.
    bool is_lost_on(double length) const {
        const double shorter = length - longest;
        return shorter - longest == shorter;
    }

    bool usable = false;
    double period = 0;
    double left = 0; // of the current dash or gap
    bool drawn = false;

private:
    double longest = 0;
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

// Moves the ends of a line to where it enters and leaves a box; false when it passes by. They come
// from the line's equation, for along a very long line places are further apart than a box is wide.
bool cut_to_box(ssc_vector& from, ssc_vector& to, const rip_box& box) {
    const ssc_vector change = to - from;
    const double level = ssc_cross(from, to);
    const auto cut = [&](double ssc_vector::*along, double ssc_vector::*beside, double low,
                         double high, double shift) {
        if (std::max(from.*along, to.*along) < low || std::min(from.*along, to.*along) > high)
            return false;
        for (ssc_vector* end : {&from, &to})
            if (const double place = std::clamp(end->*along, low, high); place != end->*along) {
                end->*along = place;
                end->*beside = (change.*beside * place + shift) / change.*along;
            }
        return true;
    };
    return cut(&ssc_vector::x, &ssc_vector::y, box.x0, box.x1, -level) &&
           cut(&ssc_vector::y, &ssc_vector::x, box.y0, box.y1, level);
}

// A straight piece of the line, and which part of it lies within the pen's reach.
struct Side {
    Side(rip_point begin, rip_point end, const Pattern& pattern,
         const std::optional<rip_box>& reach)
        : Side({begin.x, begin.y}, {end.x, end.y}) {
        if (!reach)
            return;
        if (pattern.is_lost_on(length) && std::isfinite(length)) {
            ssc_vector to{end.x, end.y};
            *this = cut_to_box(from, to, *reach) ? Side(from, to) : Side(to, to);
            return;
        }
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

private:
    Side(ssc_vector from, ssc_vector to)
        : from(from), change(to - from), length(std::sqrt(ssc_dot(change, change))),
          seen_end(length) {}
};

// Whether a line needs so many rounds of the pattern that nobody could tell its dashes.
bool is_too_dense(const ssc_points& points, const Pattern& pattern,
                  const std::optional<rip_box>& reach) {
    constexpr double most_rounds = 1e6;
    double length = 0, seen = 0;
    for (size_t i = 1; i < points.size(); i++) {
        const Side side(points[i - 1], points[i], pattern, reach);
        length += side.length;
        seen += side.seen_length();
    }
    return !std::isfinite(length) || !(seen < pattern.period * most_rounds);
}

} // namespace

bool ssc_dash_polyline(const ssc_stroke_params& pen, ssc_stroke_work& work,
                       ssc_outline_sink& sink) {
    if (pen.style->dashes.empty())
        return false;
    // Patterns that never advance, or that would need millions of dashes, are drawn solid.
    Pattern pattern(*pen.style);
    const ssc_points& points = work.line.points;
    if (!pattern.usable || is_too_dense(points, pattern, pen.reach))
        return false;

    // A dash may begin just before a bend, and looks narrower there than the curve is.
    work.dash.may_turn_back = ssc_turns_back(work.line, pen);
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
            const Side side(points[p], points[p + 1], pattern, pen.reach);
            double rest = side.length;
            while (pattern.left <= rest) {
                if (pen.core && pen.core->aborted())
                    return true;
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

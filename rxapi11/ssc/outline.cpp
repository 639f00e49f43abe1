// The outlines of one stroked line: both of its sides, with joins at its corners and caps at its
// ends.
#include "rxapi11/ssc/stroke.h"

#include <algorithm>
#include <utility>

namespace {

enum class Join { round, miter, bevel, inner, none };

struct Corner {
    Join left;
    Join right;
    int32_t arc_points; // of the round side
};

ssc_vector vector_of(rip_point p) {
    return {p.x, p.y};
}

// The angle whose tangent is `ratio` (up to 1) as a part of half a turn, nearly.
double part_of_half_turn(double ratio) {
    return ratio * (0.34150635095 - 0.09150635095 * ratio);
}

// `along` and `across` are the cosine and sine of the angle between the two lines at a corner, both
// times the same length; a straight line has a negative `along`.
int32_t round_join_points(double along, double across, int32_t arc_steps) {
    constexpr double least = 1.0 / 64;
    const double a = std::abs(across);
    double turn = 0.5;
    if (along < -least)
        turn = a < -along ? part_of_half_turn(a / -along) : 0.5 - part_of_half_turn(-along / a);
    else if (along > least)
        turn = a <= along ? 1 - part_of_half_turn(a / along) : 0.5 + part_of_half_turn(along / a);
    return std::max(int32_t(arc_steps * turn + 0.5), 1);
}

bool too_sharp_for_miter(double along, double across, const ssc_stroke_params& pen) {
    const double limit = (along * along + across * across) * pen.miter_test;
    return pen.miter_beyond_right_angle ? along >= 0 && along * along >= limit
                                        : !(along < 0 && along * along > limit);
}

Corner classify_join(ssc_vector previous, ssc_vector vertex, ssc_vector next,
                     const ssc_stroke_params& pen) {
    const ssc_vector back = previous - vertex;
    const ssc_vector on = next - vertex;
    const double along = ssc_dot(on, back);
    const double across = ssc_cross(on, back);
    if (along < 0 && across * across < along * along * pen.curve_ratio)
        return {Join::none, Join::none, 0};

    Corner corner{Join::bevel, Join::inner, 0};
    if (pen.style->join == rip_join::round) {
        corner.left = Join::round;
        corner.arc_points = round_join_points(along, across, pen.arc_steps);
    } else if (pen.style->join == rip_join::miter && !too_sharp_for_miter(along, across, pen)) {
        corner.left = Join::miter;
    }
    if (across > 0)
        std::swap(corner.left, corner.right);
    return corner;
}

// A straight part of the line. The compiler is told what to inline, for all strokes come through
// here.
struct Leg {
    Leg(ssc_vector from, ssc_vector to) : change(to - from), square(ssc_dot(change, change)) {}

    // To its left side: half the pen's width, a quarter turn from its direction.
    [[gnu::always_inline]] ssc_vector offset(double half_width) const {
        const double length = std::sqrt(square);
        if (length == 0)
            return {0, 0};
        return {-change.y * half_width / length, change.x * half_width / length};
    }
    // Whether its inner side runs backwards, from its own offset to that of the next one.
    [[gnu::always_inline]] bool turns_back(const Leg& next, double half_width) const {
        if (square >= half_width * half_width)
            return false; // as most are
        const double across = ssc_cross(change, next.change) * half_width;
        return across * across > square * square * next.square;
    }

    ssc_vector change;
    double square; // of its length
};

class OutlineBuilder {
public:
    OutlineBuilder(const ssc_stroke_params& pen, ssc_points& left, ssc_points& right)
        : pen(pen), left(left), right(right) {
        left.clear();
        right.clear();
    }

    // A line without length is a dot of a round pen and nothing of others.
    void dot(ssc_vector centre) {
        if (pen.style->cap != rip_cap::round)
            return;
        add_half_circle(centre, {pen.half_width, 0});
        add_half_circle(centre, {-pen.half_width, 0});
        left.push_back(left[0]);
    }

    // Writes the left side with both caps for an open line, else both sides as rings. The right
    // side is written along the line and turned round at the end.
    void line(const ssc_stroke_work::Line& line, bool open) {
        const bool may_turn_back = line.may_turn_back;
        const auto at = [points = line.points.data()](size_t i) { return vector_of(points[i]); };
        const size_t end = line.points.size() - 1;
        Leg leg(at(0), at(1));
        ssc_vector offset = leg.offset(pen.half_width);
        if (open)
            add_cap(at(0), -offset);
        size_t p = 0;
        for (const int32_t run : line.runs) {
            for (int32_t i = 0; i < run; i++, p++) {
                if (i > 0) {
                    const Leg next(at(p), at(p + 1));
                    if (may_turn_back && leg.turns_back(next, pen.half_width)) [[unlikely]]
                        run_back(line, open, leg, next, p, offset);
                    else
                        turn_way_back(at(p - 1), offset);
                    leg = next;
                    offset = leg.offset(pen.half_width);
                }
                left.push_back(ssc_point(at(p) + offset));
                right.push_back(ssc_point(at(p) - offset));
            }
            if (open && p == end)
                break;
            const ssc_vector after = at(p == end ? 1 : p + 1);
            const Leg next(at(p), after);
            const ssc_vector turned = next.offset(pen.half_width);
            const Corner corner = classify_join(at(p - 1), at(p), after, pen);
            if (may_turn_back && corner.left == Join::none && leg.turns_back(next, pen.half_width))
                run_back(line, open, leg, next, p, offset);
            else
                turn_way_back(at(p - 1), offset);
            add_join(left, corner.left, corner.arc_points, at(p), offset, turned, pen.arc_sin);
            add_join(right, corner.right, corner.arc_points, at(p), -offset, -turned, -pen.arc_sin);
            leg = next;
            offset = turned;
        }
        if (open) {
            turn_way_back(at(end - 1), offset);
            add_cap(at(end), offset);
            left.push_back(ssc_point(at(end) - offset));
            left.insert(left.end(), right.rbegin(), right.rend());
            right.clear();
        } else {
            left.push_back(left[0]);
            right.push_back(right[0]);
            turn_way_back(at(0), offset);
            std::reverse(right.begin(), right.end());
        }
    }

private:
    void add_arc(ssc_points& side, int32_t points, ssc_vector centre, ssc_vector offset,
                 double arc_sin) {
        for (int32_t i = 0; i < points; i++) {
            side.push_back(ssc_point(centre + offset));
            offset = {offset.x * pen.arc_cos + offset.y * arc_sin,
                      offset.y * pen.arc_cos - offset.x * arc_sin};
        }
    }

    // In two quarters, so that the middle is exact.
    void add_half_circle(ssc_vector centre, ssc_vector offset) {
        add_arc(left, pen.arc_steps / 2, centre, offset, pen.arc_sin);
        add_arc(left, pen.arc_steps / 2, centre, {offset.y, -offset.x}, pen.arc_sin);
    }

    // From one side of the line's end round to the other, which the caller adds.
    void add_cap(ssc_vector end, ssc_vector offset) {
        const ssc_vector outwards = {offset.y, -offset.x};
        switch (pen.style->cap) {
        case rip_cap::round:
            add_half_circle(end, offset);
            break;
        case rip_cap::butt:
            left.push_back(ssc_point(end + offset));
            break;
        case rip_cap::projected:
            left.push_back(ssc_point(end + offset));
            left.push_back(ssc_point(end + offset + outwards));
            left.push_back(ssc_point(end - offset + outwards));
            break;
        case rip_cap::count:
            break;
        }
    }

    // Within a curve both sides just go on. Where the pen is wider than the curve, the inner one
    // runs back and takes away what the pen paints there. The line before and behind such a bend
    // paints it once more, but not in a small shape, nor where the line ends without a cap: there
    // the way back is turned round. Doing so everywhere would cost up to twice the time.
    [[gnu::noinline]] void run_back(const ssc_stroke_work::Line& line, bool open, const Leg& leg,
                                    const Leg& next, size_t p, ssc_vector offset) {
        const ssc_vector before = vector_of(line.points[p - 1]), vertex = vector_of(line.points[p]);
        const double across = ssc_cross(leg.change, next.change);
        const double along = ssc_dot(leg.change, next.change);
        const bool to_left = across > 0;
        if (along <= 0) { // A cusp is a corner.
            turn_way_back(before, offset);
            const int32_t arc = round_join_points(-along, across, pen.arc_steps);
            const Join outer = Join::round, inner = Join::inner;
            add_join(left, to_left ? inner : outer, arc, vertex, offset, {}, pen.arc_sin);
            add_join(right, to_left ? outer : inner, arc, vertex, -offset, {}, -pen.arc_sin);
            return;
        }
        if (!is_small)
            is_small = is_small_for_pen(line.points);
        if (!*is_small && !(open && is_near_bare_end(line.points, vertex)))
            return turn_way_back(before, offset);

        // Turned round as a whole, a long way back leaves out a little, which a closed line paints
        // from elsewhere. So one ends after a right angle, or after half of one in an open line.
        const double least_cotangent = open ? 1 : 0;
        ssc_points& side = to_left ? left : right;
        if (way_back.side == &side &&
            ssc_dot(way_back.direction, next.change) >
                least_cotangent * std::abs(ssc_cross(way_back.direction, next.change)))
            return;
        turn_way_back(before, offset);
        side.push_back(ssc_point(to_left ? vertex + offset : vertex - offset));
        way_back = {&side, side.size() - 1, vertex, offset, leg.change};
    }

    // Ends a way back at the last point of its side, which lies `offset` from `vertex`. The pen has
    // turned by less than a right angle there, nearly about where its first and last place cross.
    // It painted what lies between that crossing and the way back, so the side goes round that.
    void turn_way_back(ssc_vector vertex, ssc_vector offset) {
        if (!way_back.side)
            return;
        ssc_points& side = *std::exchange(way_back.side, nullptr);
        const double part =
            ssc_cross(vertex - way_back.vertex, offset) / ssc_cross(way_back.offset, offset);
        if (!(std::abs(part) <= 1))
            return;
        const ssc_vector way = {way_back.offset.x * part, way_back.offset.y * part};
        const rip_point crossing = ssc_point(way_back.vertex + way);
        const auto begin = side.begin() + ptrdiff_t(way_back.begin);
        const rip_point first = *begin, last = side.back();
        std::reverse(begin, side.end());
        side.insert(begin, {first, crossing});
        side.insert(side.end(), {crossing, last});
    }

    bool is_small_for_pen(const ssc_points& points) const {
        rip_box box = {points[0].x, points[0].y, points[0].x, points[0].y};
        for (const rip_point p : points)
            box = {std::min(box.x0, p.x), std::min(box.y0, p.y), std::max(box.x1, p.x),
                   std::max(box.y1, p.y)};
        return std::max(box.x1 - box.x0, box.y1 - box.y0) < 4 * pen.style->width;
    }

    // So near that the pen can touch both at once.
    bool is_near_bare_end(const ssc_points& points, ssc_vector vertex) const {
        const auto is_near = [&](rip_point end) {
            const ssc_vector way = vertex - vector_of(end);
            return ssc_dot(way, way) <= 4 * pen.half_width * pen.half_width;
        };
        return pen.style->cap == rip_cap::butt &&
               (is_near(points.front()) || is_near(points.back()));
    }

    void add_join(ssc_points& side, Join join, int32_t arc_points, ssc_vector vertex,
                  ssc_vector offset, ssc_vector turned, double arc_sin) {
        switch (join) {
        case Join::round:
            add_arc(side, arc_points, vertex, offset, arc_sin);
            break;
        case Join::miter:
            side.push_back(ssc_point(vertex + miter_point(offset, turned)));
            break;
        case Join::bevel:
            side.push_back(ssc_point(vertex + offset));
            break;
        case Join::inner:
            side.push_back(ssc_point(vertex + offset));
            side.push_back(ssc_point(vertex));
            break;
        case Join::none:
            break;
        }
    }

    // Where the two sides meet that lie at these offsets from a corner.
    static ssc_vector miter_point(ssc_vector a, ssc_vector b) {
        const double across = ssc_cross(a, b);
        if (!(std::abs(across) > 1.0 / 2048))
            return {0, 0};
        const double aa = ssc_dot(a, a);
        const double bb = ssc_dot(b, b);
        return {(b.y * aa - a.y * bb) / across, (a.x * bb - b.x * aa) / across};
    }

    const ssc_stroke_params& pen;
    ssc_points& left;
    ssc_points& right;
    std::optional<bool> is_small; // asked where the first bend is that the pen is too wide for
    struct {
        ssc_points* side = nullptr; // that runs back now
        size_t begin = 0;           // where it began to
        // Of the line there: the vertex, and the left side's offset and the direction before it.
        ssc_vector vertex, offset, direction;
    } way_back;
};

void emit(ssc_points& outline, const rip_linear& m, ssc_outline_sink& sink) {
    if (outline.empty())
        return;
    for (rip_point& p : outline)
        p = {float(m.a * p.x + m.c * p.y), float(m.b * p.x + m.d * p.y)};
    ssc_remove_tiny(outline);
    sink.outline(outline);
}

} // namespace

bool ssc_turns_back(const ssc_stroke_work::Line& line, const ssc_stroke_params& pen) {
    const auto at = [points = line.points.data()](size_t i) { return vector_of(points[i]); };
    size_t p = 0;
    for (const int32_t run : line.runs) {
        const size_t end = p + size_t(run);
        for (Leg leg(at(p), at(p + 1)); ++p < end;) {
            const Leg next(at(p), at(p + 1));
            if (leg.turns_back(next, pen.half_width))
                return true;
            leg = next;
        }
    }
    return false;
}

void ssc_stroke_outline(ssc_stroke_work::Line& line, const ssc_stroke_params& pen, bool open,
                        ssc_stroke_work& work, ssc_outline_sink& sink) {
    ssc_remove_tiny(line.points, &line.runs);
    OutlineBuilder builder(pen, work.left, work.right);
    if (line.points.size() == 1)
        builder.dot(vector_of(line.points[0]));
    else
        builder.line(line, open);
    emit(work.left, pen.matrix, sink);
    emit(work.right, pen.matrix, sink);
}

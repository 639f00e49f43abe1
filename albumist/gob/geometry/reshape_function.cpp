#include "albumist/gob/geometry/reshape_function.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "albumist/foundation/exception.h"
#include "albumist/foundation/script_value.h"

namespace {

using Piece = O_ReshapeMapPiece;
using MapFunction = O_ReshapeMapFunction;

constexpr double unbounded = std::numeric_limits<double>::infinity();
constexpr double reshape_tolerance = 0.0001;

bool IsNearlyZero(double value) {
    return std::fabs(value) < reshape_tolerance;
}

// p + factor × q
Piece Combined(const Piece& p, double factor, const Piece& q) {
    return {p.a + factor * q.a, p.b + factor * q.b, p.c + factor * q.c};
}

struct Roots {
    double* begin() { return values; }
    double* end() { return values + count; }
    double values[2] = {};
    int count = 0;
};

// Multiplied by t, a piece is a quadratic.
Roots RootsOf(const Piece& piece) {
    const auto [a, b, c] = piece;
    if (IsNearlyZero(a))
        return IsNearlyZero(b) ? Roots{} : Roots{{-c / b}, 1};
    const double discriminant = b * b - 4 * a * c;
    if (discriminant <= -reshape_tolerance)
        return {};
    const double root = std::sqrt(std::max(discriminant, 0.0));
    return {{(-b + root) / (2 * a), (-b - root) / (2 * a)}, IsNearlyZero(discriminant) ? 1 : 2};
}

// A stretch of t over which each of two functions keeps one piece.
struct Aligned {
    bool Holds(double t) const {
        return UT_ApproxLessOrEqual(low, t) && UT_ApproxLessOrEqual(t, high);
    }
    double low, high;
    Piece p, q;
};

// Visits them in ascending order, for as long as `visit` answers true.
template <class Visit>
void WalkAligned(const MapFunction& f, const MapFunction& g, Visit visit) {
    const std::span<const MapFunction::Interval> of_f = f.intervals(), of_g = g.intervals();
    size_t i = 0, j = 0;
    for (double low = 0;;) {
        const bool f_ends = i + 1 < of_f.size(), g_ends = j + 1 < of_g.size();
        const bool together = f_ends && g_ends && IsNearlyEqual(of_f[i].end, of_g[j].end);
        const bool f_first = f_ends && (!g_ends || together || of_f[i].end < of_g[j].end);
        const double high = f_first ? of_f[i].end : of_g[j].end;
        if (!visit(Aligned{low, high, of_f[i].piece, of_g[j].piece}) || (!f_ends && !g_ends))
            return;
        i += f_first;
        j += together || !f_first;
        low = high;
    }
}

// Which of two pieces is the lower one just behind `start`, where they may still touch.
bool IsLowerBehind(const Piece& p, const Piece& q, double start) {
    const double t = start + reshape_tolerance;
    if (!IsNearlyEqual(p.At(t), q.At(t)))
        return p.At(t) < q.At(t);
    const auto slope = [t](const Piece& piece) { return piece.a - piece.c / (t * t); };
    if (!IsNearlyEqual(slope(p), slope(q)))
        return slope(p) < slope(q);
    return p.c < q.c; // The one that bends less.
}

// Where the two pieces cross well inside their interval, in ascending order.
Roots CrossingsIn(const Aligned& interval) {
    Roots inside;
    for (const double root : RootsOf(Combined(interval.p, -1, interval.q)))
        if (!UT_ApproxLessOrEqual(root, interval.low) && !UT_ApproxLessOrEqual(interval.high, root))
            inside.values[inside.count++] = root;
    if (inside.count == 2 && inside.values[1] < inside.values[0])
        std::swap(inside.values[0], inside.values[1]);
    if (inside.count == 2 && IsNearlyEqual(inside.values[0], inside.values[1]))
        inside.count = 1;
    return inside;
}

double Residual(const Piece& miss, double t) {
    if (t <= 0)
        ThrowGobError("Non-positive input to reshape function");
    return std::fabs(miss.At(t));
}

// Where a piece that is nowhere zero in its interval comes nearest to it.
std::optional<double> NearestMiss(const Piece& miss, const Aligned& interval) {
    const bool bounded = interval.high != unbounded;
    if (IsNearlyZero(miss.a) && IsNearlyZero(miss.c)) {
        if (interval.low > 0)
            return interval.low;
        return bounded ? std::optional(interval.high) : std::nullopt;
    }
    if (!IsNearlyZero(miss.c) && RootsOf(miss).count > 0) {
        if (IsNearlyZero(miss.a))
            return {};
        const double square = -miss.c / miss.a;
        const double t = IsNearlyZero(square) ? 0 : std::sqrt(square);
        return square > -reshape_tolerance && interval.Holds(t) ? std::optional(t) : std::nullopt;
    }
    const bool from_the_start = interval.low < reshape_tolerance;
    if (!bounded)
        return from_the_start ? std::nullopt : std::optional(interval.low);
    if (!from_the_start && Residual(miss, interval.high) > Residual(miss, interval.low))
        return interval.low;
    return interval.high;
}

// ---- The rules. Where a point would pass the centre or an edge, it stays there instead.

MapFunction HorizontalFunction(O_ReshapeRule rule, double x, const UT_Rect& rect) {
    const double mid = rect.Centre().x;
    const Piece left_edge{}, centre{.a = 0.5}, right_edge{.a = 1};
    const Piece from_left{.b = x - rect.xmin};
    const Piece from_centre{.a = 0.5, .b = x - mid};
    const Piece from_right{.a = 1, .b = x - rect.xmax};
    const bool at_left = UT_ApproxLessOrEqual(x, rect.xmin);
    const bool at_right = UT_ApproxLessOrEqual(rect.xmax, x);
    switch (rule) {
    case O_ReshapeRule::inherit:
    case O_ReshapeRule::stretch:
        return Piece{.a = (x - rect.xmin) / rect.Width()};
    case O_ReshapeRule::outer:
        if (at_right)
            return from_right;
        if (UT_ApproxLessOrEqual(mid, x))
            return {centre, 2 * (rect.xmax - x), from_right};
        return at_left ? from_left : MapFunction(centre, 2 * (x - rect.xmin), from_left);
    case O_ReshapeRule::inner:
        if (IsNearlyEqual(x, mid))
            return from_centre;
        return {x > mid ? right_edge : left_edge, 2 * std::fabs(x - mid), from_centre};
    case O_ReshapeRule::left_or_top:
        return at_left ? from_left : MapFunction(right_edge, x - rect.xmin, from_left);
    case O_ReshapeRule::right_or_bottom:
        return at_right ? from_right : MapFunction(left_edge, rect.xmax - x, from_right);
    case O_ReshapeRule::count:
        break;
    }
    ThrowGobError("Reshape map function: unrecognised horizontal rule.");
}

// Heights shrink as t grows, so here the room runs out above the breakpoint.
MapFunction VerticalFunction(O_ReshapeRule rule, double y, const UT_Rect& rect) {
    const double mid = rect.Centre().y, area = rect.Width() * rect.Height();
    const Piece bottom_edge{}, centre{.c = area / 2}, top_edge{.c = area};
    const Piece from_bottom{.b = y - rect.ymin};
    const Piece from_centre{.b = y - mid, .c = area / 2};
    const Piece from_top{.b = y - rect.ymax, .c = area};
    const bool at_bottom = UT_ApproxLessOrEqual(y, rect.ymin);
    const bool at_top = UT_ApproxLessOrEqual(rect.ymax, y);
    switch (rule) {
    case O_ReshapeRule::inherit:
    case O_ReshapeRule::stretch:
        return Piece{.c = (y - rect.ymin) * rect.Width()};
    case O_ReshapeRule::outer:
        if (at_top)
            return from_top;
        if (UT_ApproxLessOrEqual(mid, y))
            return {from_top, area / (2 * (rect.ymax - y)), centre};
        if (at_bottom)
            return from_bottom;
        return {from_bottom, area / (2 * (y - rect.ymin)), centre};
    case O_ReshapeRule::inner:
        if (IsNearlyEqual(y, mid))
            return from_centre;
        return {from_centre, area / (2 * std::fabs(y - mid)), y > mid ? top_edge : bottom_edge};
    case O_ReshapeRule::left_or_top:
        return at_top ? from_top : MapFunction(from_top, area / (rect.ymax - y), bottom_edge);
    case O_ReshapeRule::right_or_bottom:
        return at_bottom ? from_bottom : MapFunction(from_bottom, area / (y - rect.ymin), top_edge);
    case O_ReshapeRule::count:
        break;
    }
    ThrowGobError("Reshape map function: unrecognised vertical rule.");
}

} // namespace

O_ReshapeMapFunction::O_ReshapeMapFunction(Piece only) : few_{{{only, unbounded}}}, count_(1) {}

O_ReshapeMapFunction::O_ReshapeMapFunction(Piece below, double breakpoint, Piece above)
    : few_{{{below, breakpoint}, {above, unbounded}}}, count_(2) {}

MapFunction O_ReshapeMapFunction::WithoutPieces() {
    MapFunction function;
    function.count_ = 0;
    return function;
}

std::span<const MapFunction::Interval> O_ReshapeMapFunction::intervals() const {
    return {many_.empty() ? few_.data() : many_.data(), count_};
}

std::span<MapFunction::Interval> O_ReshapeMapFunction::Pieces() {
    return {many_.empty() ? few_.data() : many_.data(), count_};
}

void O_ReshapeMapFunction::Append(const Piece& piece, double end) {
    if (count_ == few_.size())
        many_.assign(few_.begin(), few_.end());
    if (count_ < few_.size())
        few_[count_] = {piece, end};
    else
        many_.push_back({piece, end});
    count_++;
}

void O_ReshapeMapFunction::SetHorizontalRule(O_ReshapeRule rule, double x, const UT_Rect& rect) {
    *this = HorizontalFunction(rule, x, rect);
}

void O_ReshapeMapFunction::SetVerticalRule(O_ReshapeRule rule, double y, const UT_Rect& rect) {
    *this = VerticalFunction(rule, y, rect);
}

double O_ReshapeMapFunction::Evaluate(double t) const {
    if (!(t > 0))
        ThrowGobError("Reshape map function input <= 0");
    const Interval* interval = intervals().data();
    while (t > interval->end)
        interval++;
    return interval->piece.At(t);
}

void O_ReshapeMapFunction::Shift(double distance) {
    for (Interval& interval : Pieces())
        interval.piece.b += distance;
}

void O_ReshapeMapFunction::Scale(double factor) {
    for (Interval& interval : Pieces())
        interval.piece = Combined({}, factor, interval.piece);
}

MapFunction O_ReshapeMapFunction::Multiplied(double factor) const {
    MapFunction product = *this;
    product.Scale(factor);
    return product;
}

MapFunction O_ReshapeMapFunction::Sum(const Function& f, const Function& g) {
    Function sum = WithoutPieces();
    WalkAligned(f, g, [&](const Aligned& interval) {
        sum.Append(Combined(interval.p, 1, interval.q), interval.high);
        return true;
    });
    return sum;
}

MapFunction O_ReshapeMapFunction::Difference(const Function& f, const Function& g) {
    return Sum(f, g.Multiplied(-1));
}

MapFunction O_ReshapeMapFunction::Envelope(const Function& f, const Function& g, bool lower) {
    Function envelope = WithoutPieces();
    const auto extend = [&](const Piece& piece, double end) {
        if (envelope.count_ > 0 && envelope.Pieces().back().piece == piece)
            envelope.Pieces().back().end = end;
        else
            envelope.Append(piece, end);
    };
    WalkAligned(f, g, [&](const Aligned& interval) {
        const Piece &p = interval.p, &q = interval.q;
        if (IsNearlyEqual(p.a, q.a) && IsNearlyEqual(p.b, q.b) && IsNearlyEqual(p.c, q.c)) {
            extend(lower ? p : q, interval.high);
            return true;
        }
        double start = interval.low;
        for (const double crossing : CrossingsIn(interval)) {
            extend(IsLowerBehind(p, q, start) == lower ? p : q, crossing);
            start = crossing;
        }
        extend(IsLowerBehind(p, q, start) == lower ? p : q, interval.high);
        return true;
    });
    return envelope;
}

MapFunction O_ReshapeMapFunction::Minimum(const Function& f, const Function& g) {
    return Envelope(f, g, true);
}

MapFunction O_ReshapeMapFunction::Maximum(const Function& f, const Function& g) {
    return Envelope(f, g, false);
}

std::optional<MapFunction::Solution>
O_ReshapeMapFunction::SolveRatio(const Function& f, const Function& g, double ratio) {
    std::optional<Solution> best;
    double least_residual = unbounded;
    WalkAligned(f, g, [&](const Aligned& interval) {
        const Piece miss = Combined(interval.p, -ratio, interval.q);
        for (const double root : RootsOf(miss)) {
            // A root at 0 only comes from the multiplication by t.
            if (root != 0 && interval.Holds(root)) {
                best = {root, true};
                return false;
            }
        }
        const std::optional<double> t = NearestMiss(miss, interval);
        if (t && Residual(miss, *t) < least_residual) {
            least_residual = Residual(miss, *t);
            best = {*t, false};
        }
        return true;
    });
    return best;
}

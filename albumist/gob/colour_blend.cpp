#include "albumist/gob/colour_blend.h"

#include <algorithm>

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"
#include "albumist/gob/drawable_gob.h"
#include "albumist/gob/geometry/vector.h"

using namespace plane;

namespace {

constexpr double band_tolerance = 0.00001;

// Of length 1, and exactly along an axis when it is nearly so.
UT_Point BandDirection(UT_Point way) {
    if (std::fabs(way.y) < band_tolerance)
        return {way.x <= -band_tolerance ? -1.0 : 1.0, 0};
    if (std::fabs(way.x) < band_tolerance)
        return {0, way.y < 0 ? -1.0 : 1.0};
    return Unit(way);
}

// The least and the greatest distance of a rectangle from `origin`, along a direction.
std::pair<double, double> ReachOf(const UT_Rect& rect, UT_Point origin, UT_Point direction) {
    const auto distance = [&](double x, double y) {
        return Dot(UT_Point{x, y} - origin, direction);
    };
    return std::minmax({distance(rect.xmin, rect.ymin), distance(rect.xmax, rect.ymin),
                        distance(rect.xmin, rect.ymax), distance(rect.xmax, rect.ymax)});
}

// The corner that lies farthest towards `side`; of two, the one farther towards `then`.
UT_Point Outermost(const std::array<UT_Point, 4>& corners, UT_Point side, UT_Point then) {
    UT_Point best = corners[0];
    for (const UT_Point corner : corners) {
        const double lead = Dot(corner - best, side);
        if (std::fabs(lead) < band_tolerance ? Dot(corner - best, then) > 0 : lead > 0)
            best = corner;
    }
    return best;
}

} // namespace

O_ColourBlend O_ColourBlend::FromScript(const ici::Value& colours, const ici::Value& points) {
    if (!colours.is(ici::Kind::Array) || O_LaboColour::CountInKit(colours) < 2)
        ThrowGobError("Colour blend colour array is invalid.");
    if (!points.is(ici::Kind::Array) || points.size() == 0)
        ThrowGobError("Colour blend points array is invalid.");
    O_ColourBlend blend;
    for (size_t i = 0; i < O_LaboColour::CountInKit(colours); i++) {
        const ici::Value& point = points.at(std::min(i, points.size() - 1));
        blend.stops_.push_back(
            {O_LaboColour::FromKit(colours, i),
             UT_Point{description::Real(point, "mx"_key), description::Real(point, "my"_key)}});
    }
    return blend;
}

void O_ColourBlend::Transform(const UT_Matrix& matrix) {
    for (Stop& stop : stops_)
        stop.point.Transform(matrix);
}

void O_ColourBlend::ApplyColourDiff(const O_ColourDiff& difference) {
    for (Stop& stop : stops_)
        stop.colour = difference.Apply(stop.colour);
}

void O_ColourBlend::PrepareReshape(const UT_Rect& rect, O_ReshapeRules rules) {
    for (Stop& stop : stops_)
        stop.point.PrepareReshape(rect, rules);
}

void O_ColourBlend::Reshape(double t) {
    for (Stop& stop : stops_)
        stop.point.Reshape(t);
    Straighten();
}

// Reshaping moves each point by itself, but bands only fit together along one straight line.
void O_ColourBlend::Straighten() {
    const UT_Point first = position(0), last = position(size() - 1);
    const UT_Point along = Unit(last - first);
    for (size_t i = 1; i < size(); i++) {
        UT_Point point = position(i);
        if (IsNearlyEqual(first.x, last.x))
            point.x = first.x;
        else if (IsNearlyEqual(first.y, last.y))
            point.y = first.y;
        else if (i + 1 < size())
            point = first + Dot(point - first, along) * along;
        stops_[i].point.SetPosition(point);
    }
}

std::optional<std::array<UT_Point, 4>> O_ColourBlend::GetSegmentBand(size_t segment,
                                                                     const UT_Rect& bounds) const {
    const bool is_first = segment == 0, is_last = segment + 2 == size();
    const UT_Point from = position(segment), to = position(segment + 1);
    const bool has_length = !Coincide(from, to, band_tolerance);
    if (!has_length && !is_first && !is_last)
        return {};
    const UT_Point along =
        BandDirection(has_length ? to - from : position(size() - 1) - position(0));
    const UT_Point across = RightNormal(along);

    const auto [behind, ahead] = ReachOf(bounds, from, along);
    const auto [left, right] = ReachOf(bounds, from, across);
    const double length = Dot(to - from, along);
    const UT_Point start = from + (is_first ? std::min(behind, 0.0) : 0.0) * along;
    const UT_Point end = from + (is_last ? std::max(ahead, length) : length) * along;
    const std::array corners = {start + left * across, start + right * across, end + left * across,
                                end + right * across};
    constexpr UT_Point west = {-1, 0}, north = {0, 1}, east = {1, 0}, south = {0, -1};
    return std::array{Outermost(corners, west, south), Outermost(corners, north, west),
                      Outermost(corners, east, north), Outermost(corners, south, east)};
}

void O_ColourBlend::SetBlend(O_GCCallCache& out, size_t segment) const {
    const O_LaboColour &first = stops_[segment].colour, &second = stops_[segment + 1].colour;
    const UT_Point from = position(segment), to = position(segment + 1);
    out.SetLinearColourBlend(first, from, second, to);
    out.SetLinearOpacityBlend(first.opacity, from, second.opacity, to);
}

void O_ColourBlend::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    if (size() == 2) {
        SetBlend(out, 0);
        return out.Write(painting.result, " = draw(", painting.path, ");\n");
    }
    const O_Slot mask = painting.scratch;
    out.SetPaint({});
    out.Write(mask, " = draw(", painting.path, ");\n");
    if (out.IsStroking())
        out.SetDrawStyle("odd_even"); // Bands are areas, also when they colour a line.

    const UT_Rect bounds = painting.drawable.GetBoundsUnder({});
    for (size_t segment = 0; segment + 1 < size(); segment++) {
        const auto band = GetSegmentBand(segment, bounds);
        if (!band)
            continue;
        const auto& [a, b, c, d] = *band;
        out.Write("m(", a, ");\nl(", b, ");\nl(", c, ");\nl(", d, ");\nclose_edge();\n");
        SetBlend(out, segment);
        out.Write(painting.result, segment == 0 ? " =" : " plusc=", " draw(path());\n");
    }
    out.Write(painting.result, " in= ", mask, ";\n", mask, " = NULL;\n");
}

// Geometry, shapes and outlines.
#include "albumist/LustraEffects/Lfx/geometry/distance_grid.h"
#include "albumist/LustraEffects/Lfx/geometry/stock_shapes.h"
#include "albumist/LustraEffects/Lfx/geometry/vertex_list.h"
#include "albumist/LustraEffects/Lfx/outline.h"
#include "platform/base/file.h"
#include "platform/draw/device_context.h"
#include "platform/testing/window_test.h"

namespace {

class Shapes : public platform::WindowTest {};

// Against the clock.
LFX_Edge_s Box(double low, double high, int glyph = 0) {
    LFX_Edge_s edge = {.glyph_key = glyph};
    for (const LFX_Point p : {LFX_Point{low, low}, {high, low}, {high, high}, {low, high}})
        edge.AppendVertex({p, p, p});
    return edge;
}

TEST_F(Shapes, ConstructedCirclesTouch) {
    using namespace LFX_Geometry;
    const LFX_Circle a = {{0, -1}, 1}, b = {{4, -2}, 2}, c = {{1, -6}, 1.5};
    const auto gap = [](LFX_Circle p, LFX_Circle q) {
        return Distance(p.centre, q.centre) - p.radius - q.radius;
    };
    for (const LFX_Circle& other : {a, b, c})
        EXPECT_NEAR(gap(CircleAtThreeCircles(a, b, c).value(), other), 0, 1e-9);
    const LFX_Circle at_line = CircleAtLineAndTwoCircles({{0, 0}, {1, 0}}, a, b, 0.25).value();
    EXPECT_NEAR(gap(at_line, b), 0, 1e-9);
    EXPECT_NEAR(at_line.centre.y + at_line.radius, 0.25, 1e-9);
    EXPECT_NEAR(Circumcircle({0, 0}, {6, 0}, {0, 8}).value().radius, 5, 1e-9);
}

TEST_F(Shapes, LinesAndCirclesMeet) {
    using namespace LFX_Geometry;
    const LFX_Line axis = {{0, 0}, {1, 0}};
    const LFX_Circle unit = {{0, 0}, 1};
    const std::pair<LFX_Point, LFX_Point> found_and_expected[] = {
        {IntersectLines(axis, {{3, 1}, {4, 2}}).value(), {2, 0}},
        {ClosestOnSegment({2, 1}, axis), {1, 0}},
        {IntersectLineCircle(axis, {{1, 3}, 5}).points[0], {-3, 0}},
        {IntersectCircles(unit, {{2, 0}, 1}).points[0], {1, 0}},
        {IntersectCircles(unit, {{1, 0}, 1}).points[0], {0.5, std::sqrt(0.75)}},
        {TangentPoints(unit, {2, 0}).points[1], {0.5, -std::sqrt(0.75)}},
        {CommonTangentPoints(unit, {{5, 0}, 1}).points[1], {1, 1}},
        {OffsetCorner({0, 0}, {4, 0}, {4, 4}, 1), {3, 1}},
        {CircleAtTwoCircles(unit, {{4, 0}, 1}, 1).value(), {2, 0}},
        {CircleAtLineAndCircle({{0, -1}, 1}, axis, {9, 0}, 1, 1).value(), {2, -1}},
        {CircleAtTwoLines(axis, {{0, 9}, {0, 0}}, {2, 0}).value().centre, {2, 2}},
        {CircleThroughTwoPointsAtLine({0, 1}, {0, 9}, axis).value().centre, {3, 5}},
        {CircleThroughPointAtLineAndCircle({{0, 5}, 1}, {2, 2}, axis).value().centre, {0, 2}},
    };
    for (const auto& [found, expected] : found_and_expected)
        EXPECT_LT(Distance(found, expected), 1e-9) << expected.x << " " << expected.y;
    EXPECT_FALSE(SegmentParams(axis, {{3, 1}, {3, -1}}) || LineParams(axis, {{0, 1}, {5, 1}}));
    EXPECT_FALSE(Circumcircle({0, 0}, {1, 1}, {2, 2}));
    EXPECT_EQ(IntersectCircles(unit, unit).count, -1);
}

TEST_F(Shapes, HolesRunAgainstBoundariesAlsoInLettersThatTouch) {
    const LFX_EdgeShape letters(std::vector{Box(1, 2, 0), Box(0, 4, 1), Box(3, 6, 2)});
    EXPECT_TRUE(letters.GetEdge(0).IsPositive());
    EXPECT_FALSE(letters.GetEdge(1).IsPositive() || letters.GetEdge(2).IsPositive());
    const LFX_EdgeShape crossing(std::vector{Box(0, 4), Box(3, 6)});
    EXPECT_TRUE(crossing.GetEdge(0).IsPositive() && crossing.GetEdge(1).IsPositive());
}

TEST_F(Shapes, EveryKindOfOutlineIsFilled) {
    LFX_Outline outline;
    outline.LoadDefaults();
    EXPECT_EQ(outline.GetShape(LFX_Outline::text)->GetEdgeCount(), 2);
    EXPECT_NEAR(outline.GetShape(LFX_Outline::text)->GetBounds().extent(), 35.2778, 1e-3);
    outline.SetHollow(true);
    for (int type = 1; type < LFX_StockShapes::outline_count; type++) {
        ASSERT_TRUE(outline.SetStockType(type));
        const LFX_EdgeShape& shape = *outline.GetShape(LFX_Outline::stock);
        EXPECT_TRUE(!shape.GetEdge(0).IsPositive() && shape.GetEdge(1).IsPositive()) << type;
    }
    const auto vertex = [](std::string x, std::string y) {
        return "[struct ix=" + x + ",iy=" + y + ",mx=" + x + ",my=" + y + ",ox=" + x + ",oy=" + y +
               "],\n";
    };
    std::error_code error;
    platform::WriteFile(folders.home() + "s",
                        "[struct name=\"LFX:a\",\npoints=[array\n" + vertex("0", "0") +
                            vertex("4", "0") + vertex("0", "2") + vertex("0", "0") + "]]\n",
                        error);
    ASSERT_TRUE(outline.ReadShapeText(folders.home() + "s"));
    EXPECT_TRUE(outline.SetKindAspect(LFX_Outline::kit, 2));
    EXPECT_EQ(outline.GetShape(LFX_Outline::kit)->GetBounds().height(), 0.25);
    EXPECT_EQ(outline.GetShape(LFX_Outline::kit)->GetEdge(0).vertices.size(), 3u);
}

TEST_F(Shapes, ASquareIsResampledAndMeasured) {
    LFX_Polygon polygon;
    polygon.Flatten(Box(0, 10), 0.01);
    LFX_VertexList list(1);
    list.Resample(polygon);
    EXPECT_EQ(list.GetCount(), 40);
    EXPECT_EQ(list.FindNear({10, 3.1}), 13);

    const auto context = platform::DeviceContext::CreateCompatible(11, 11, 1);
    context->FillRect({0, 0, 11, 11}, platform::white);
    context->FillRect({2, 2, 9, 9}, platform::black);
    LFX_DistanceGrid grid(11, 11);
    grid.Load(*context);
    grid.DistanceTransform();
    EXPECT_EQ(grid.At(5, 5), 4);
    EXPECT_EQ(grid.TypicalWidth(), 8);
}

} // namespace

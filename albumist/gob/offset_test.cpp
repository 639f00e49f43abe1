#include "albumist/gob/offset.h"

#include <gmock/gmock.h>

#include "albumist/gob/geometry/vector.h"

namespace {

TEST(Offsets, CornersAreCutInsideAndDrawnOutOutside) {
    const UT_Point bend[] = {{0, 0}, {0, 0}, {10, 0}, {10, 0}, {10, 0}, {10, 10}, {10, 10}};
    for (const double distance : {1.5, -1.5}) {
        const OffsetChain chain = *OffsetBezierPath(bend, distance, 100);
        ASSERT_EQ(chain.beside.size(), 2u);
        EXPECT_EQ(chain.beside[0].p[3], chain.beside[1].p[0]);
        EXPECT_TRUE(plane::Coincide(chain.beside[0].p[3], {10 + distance, -distance}, 1e-6));
        EXPECT_TRUE(chain.begins_piece[1]);
    }
}

TEST(Offsets, ASmoothLineComesInPiecesOfFour) {
    O_Edge line = {.points = {}, .open = true};
    for (int i = 0; i <= 8; i++)
        line.AddControlPoint(UT_Point{3.0 * i, 0});
    const std::vector<O_Edge> edges = OffsetEdge(line, 1);
    ASSERT_EQ(edges.size(), 4u);
    EXPECT_EQ(edges[2].points.size(), 5u);
    EXPECT_EQ(edges[3].points[0].point.GetPosition(), (UT_Point{12, -1}));
}

TEST(Offsets, CurvesAreHalvedUntilTheirNeighboursFit) {
    const UT_Point hairpin[] = {{0, 0}, {30, 0}, {30, 4}, {0, 4}};
    const OffsetChain chain = *OffsetBezierPath(hairpin, 3, 100);
    EXPECT_GT(chain.centre.size(), 1u);
    for (const BezierSegment& segment : chain.centre)
        EXPECT_LE(std::fabs(segment.Offset(3).error), 0.2);
    EXPECT_FALSE(OffsetBezierPath(hairpin, 3, 5));

    // Halving never mends a cusp, and a mere point has no direction at all.
    const O_Edge cusp = {.points = {{{0, 0}, {0, 0}, {10, 10}}, {{0, 10}, {10, 0}, {10, 0}}}};
    EXPECT_FALSE(OffsetEdge(cusp, 2).empty());
    const O_Edge point = {.points = {UT_Point{1, 1}, UT_Point{1, 1}}};
    EXPECT_EQ(OffsetEdge(point, 2).size(), 2u);
    EXPECT_TRUE(OffsetEdge(point, -2).empty());
}

} // namespace

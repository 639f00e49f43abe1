#include "rxapi11/general/matrix.h"
#include "rxapi11/general/path.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using Points = std::vector<rip_point>;

Ref<const rip_path> polygon(const Points& points, bool open) {
    rip_path_builder builder;
    builder.move_to(points[0]);
    for (size_t i = 1; i < points.size(); i++)
        builder.line_to(points[i]);
    builder.end_edge(open);
    return builder.take();
}

Points points_of(const rip_path& path) {
    const auto points = path.edges[0]->points();
    return {points.begin(), points.end()};
}

const Points square = {{0, 0}, {4, 0}, {4, 4}, {0, 4}};

TEST(Path, ClosesItsEdges) {
    const auto path = polygon({{0, 0}, {4, 0}, {4, 4}}, true);
    EXPECT_EQ(points_of(*path), (Points{{0, 0}, {4, 0}, {4, 4}, {0, 0}}));
    EXPECT_TRUE(path->edges[0]->added_line);
    EXPECT_FALSE(polygon({{0, 0}, {4, 0}, {0, 0}}, false)->edges[0]->added_line);
}

TEST(Path, StoresStraightCurvesAsLines) {
    rip_path_builder builder;
    builder.move_to({0, 0});
    builder.curve_to({0, 0}, {3, 3}, {3, 3});
    builder.curve_to({3, 4}, {0, 4}, {0, 0});
    builder.end_edge(false);
    const auto path = builder.take();
    const auto segments = path->edges[0]->segments();
    EXPECT_EQ(std::vector(segments.begin(), segments.end()),
              (std::vector{rip_segment::line, rip_segment::cubic}));
    EXPECT_TRUE(builder.take()->edges.empty());
}

TEST(Path, ReversesWithItsEndsInPlace) {
    EXPECT_EQ(points_of(*rip_path_reverse(*polygon(square, true))),
              (Points{{0, 4}, {4, 4}, {4, 0}, {0, 0}, {0, 4}}));
    EXPECT_EQ(points_of(*rip_path_reverse(*polygon(square, false))),
              (Points{{0, 0}, {0, 4}, {4, 4}, {4, 0}, {0, 0}}));
}

TEST(Path, KnowsRectangles) {
    const auto path = polygon(square, false);
    EXPECT_EQ(rip_path_as_rect(*path), (rip_box{0, 0, 4, 4}));
    const auto turned = [&](double units) { // moves the corners by so much
        return rip_path_as_rect(*rip_path_transform(*path, rip_rotation(units / 4)));
    };
    EXPECT_TRUE(turned(0.05));
    EXPECT_FALSE(turned(0.2));
    EXPECT_FALSE(rip_path_as_rect(*polygon({{0, 0}, {4, 0}, {4, 4}}, false)));
}

} // namespace

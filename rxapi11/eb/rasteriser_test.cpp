#include "rxapi11/eb/rasteriser.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

using testing::ElementsAre;

namespace {

Ref<const rip_edge> line(std::vector<rip_point> points) {
    return rip_edge::make(points, std::vector(points.size() - 1, rip_segment::line), true, false);
}

Ref<const rip_path> path_of(std::initializer_list<std::vector<rip_point>> lines) {
    Ref<rip_path> path = make_counted<rip_path>();
    for (const auto& points : lines)
        path->edges.push_back(line(points));
    return path;
}

} // namespace

TEST(Rungs, JoinPlacesThatBelongTogether) {
    const eb_fineness fineness(1, 255); // 8 pixels at most, 4 for short steps, 7 levels
    pool_vector<eb_rung> rungs;
    // The second line has its corner later than the first.
    const std::vector<rip_point> outline = {{0, 0}, {4, 0}, {8, 0}},
                                 inner = {{0, 9}, {6, 9}, {8, 9}};
    eb_match_rungs(outline, inner, fineness, rungs);
    std::vector<float> xs;
    for (const eb_rung& rung : rungs) {
        xs.insert(xs.end(), {rung.outline.x, rung.inner.x});
        EXPECT_EQ(rung.steps, 3); // two long steps are less than 7, three short ones too
    }
    EXPECT_THAT(xs, ElementsAre(0, 0, 4, 4, 6, 6, 8, 8));

    // A line that is one point gets all rungs of the other, at most 8 pixels apart.
    rungs.clear();
    eb_match_rungs(std::vector<rip_point>{{0, 0}, {20, 0}}, std::vector<rip_point>{{0, 0}},
                   fineness, rungs);
    ASSERT_EQ(rungs.size(), 4u);
    EXPECT_EQ(rungs[0].steps, 0);
    EXPECT_EQ(rungs[0].at(0).part, 0.5);
    EXPECT_FLOAT_EQ(rungs[1].outline.x, 20 / 3.0f);

    const eb_fineness print(12, 255);
    rungs.clear();
    eb_match_rungs(std::vector<rip_point>{{0, 0}}, std::vector<rip_point>{{100, 0}}, print, rungs);
    EXPECT_EQ(rungs[0].steps, 5);
}

TEST(Mesh, ZipsRungsIntoTriangles) {
    // Two steps beside one.
    const auto path = path_of({{{0, 0}, {0, 4}}, {{12, 0}, {7, 4}}});
    const eb_fineness fineness(1, 40);
    const eb_mesh mesh(*path, {0, 0, 20, 20}, 0.5f, fineness);
    std::vector<std::array<int, 3>> triangles;
    for (const eb_triangle& t : mesh.triangles)
        triangles.push_back({t.first, t.second, t.third_on_next});
    EXPECT_THAT(triangles,
                ElementsAre(std::array{0, 0, 0}, std::array{1, 0, 0}, std::array{2, 0, 1}));
    EXPECT_TRUE(eb_mesh(*path, {20, 0, 40, 20}, 0.5f, fineness).triangles.empty());
}

TEST(EdgeBlend, ChangesFromTheOutlineInwards) {
    const auto path = path_of({{{1, 0}, {1, 2}}, {{9, 0}, {9, 2}}});
    const eb_blend blend = {true, true, {0, 200, 7, 255}, {160, 40, 7, 95}};
    eb_rasteriser rasteriser(current_core(), *path, blend, {0, 0, 10, 2, 0.5f, 1});
    for (int i = 0; i < 2; i++) {
        const auto row = rasteriser.next_scanline();
        ASSERT_EQ(row.runs.size(), 1u);
        EXPECT_EQ(row.runs[0].x, 1);
        EXPECT_EQ(row.runs[0].count, 8);
        // A step of 20 for each pixel, from its centre.
        EXPECT_EQ(row.pixels.row(0)[0], 0u);
        EXPECT_EQ(row.pixels.row(0)[1], 0xF507BE0Au);
        EXPECT_EQ(row.pixels.row(0)[4], 0xB9078246u);
        EXPECT_EQ(row.pixels.row(0)[8], 0x69073296u);
    }
}

// Whatever the strip looks like, each pixel that it covers has a value between the two.
TEST(EdgeBlend, LeavesNoHoles) {
    std::mt19937 random(5);
    const auto place = [&] { return std::uniform_real_distribution<float>(-40, 140)(random); };
    for (int round = 0; round < 300; round++) {
        // A ring of some corners around a smaller one, cut open anywhere.
        std::vector<rip_point> outline, inner;
        const rip_point centre = {place(), place()};
        const int corners = 3 + round % 9;
        const double start = place();
        for (int i = 0; i <= corners; i++) {
            const double angle = start + i * 6.283185307 / corners;
            const float x = float(std::cos(angle)), y = float(std::sin(angle));
            outline.push_back({centre.x + 60 * x, centre.y + 50 * y});
            inner.push_back({centre.x + 20 * x, centre.y + 30 * y});
        }
        const eb_blend blend = {true, false, {255, 100, 1, 0}, {0, 101, 255, 0}};
        eb_rasteriser rasteriser(current_core(), *path_of({outline, inner}), blend,
                                 {0, 0, 100, 100, 0.5f, 4});
        for (int y = 0; y < 100; y++) {
            const auto row = rasteriser.next_scanline();
            for (const ssc_run& run : row.runs)
                for (int x = run.x; x < run.x + run.count; x++) {
                    const uint32_t pixel = row.pixels.row(0)[x];
                    const int red = pixel & 255, green = pixel >> 8 & 255, blue = pixel >> 16;
                    ASSERT_TRUE(green == 100 || green == 101) << round << ": " << x << ", " << y;
                    ASSERT_NEAR(red + blue, 255.5, 3) << round << ": " << x << ", " << y;
                }
        }
    }
}

TEST(EdgeBlend, SurvivesWildPaths) {
    const float wild[] = {0, 5, -3e7f, 4e6f, 1e30f, NAN, INFINITY};
    std::mt19937 random(2);
    for (int round = 0; round < 60; round++) {
        std::vector<rip_point> lines[2];
        for (auto& points : lines)
            for (int i = 0; i < 4; i++)
                points.push_back({wild[random() % (2 + round % 6)], wild[random() % 7]});
        try {
            eb_rasteriser rasteriser(current_core(), *path_of({lines[0], lines[1]}),
                                     {true, true, {}, {255, 255, 255, 255}},
                                     {0, 0, 10, 10, 0.5f, 4});
            for (int y = 0; y < 10; y++)
                rasteriser.next_scanline();
        } catch (const std::bad_alloc&) {
            // Endless ladders are refused.
        }
    }
}

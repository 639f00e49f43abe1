#include "rxapi11/ssc/clip.h"
#include "rxapi11/ssc/crossing.h"
#include "rxapi11/ssc/scanner.h"
#include "rxapi11/ssc/shapes_test.h"

#include <gtest/gtest.h>

using enum rip_draw_style;

TEST(BoxScanner, CoversPixelsByTheirCentres) {
    Core core;
    const auto box = ssc_box_scanner_new(core, {0.4f, 0.6f, 2.6f, 3.4f}, 0, 0);
    for (const Row& row : {Row{0, 0, 0, 0}, {1, 1, 1, 0}, {1, 1, 1, 0}, {0, 0, 0, 0}})
        EXPECT_THAT(row_of_levels(ssc_scanner_next_in_range(*box), 4), near_row(row));
}

TEST(BoxScanner, SamplesSmoothEnds) {
    Core core;
    // A clip that lets everything through must change nothing.
    const auto stack = ssc_clip_stack_new(4);
    for (const ssc_clip_stack* clips :
         {(const ssc_clip_stack*)nullptr, (const ssc_clip_stack*)stack.get()}) {
        const auto box = ssc_box_scanner_new(core, {0.25f, 0.5f, 2.75f, 2}, 4, 0, clips);
        for (const Row& row : {Row{0.375, 0.5, 0.375}, {0.75, 1, 0.75}, {0, 0, 0}, {0, 0, 0}})
            EXPECT_THAT(row_of_runs(ssc_scanner_next_in_range(*box), 3), near_row(row));
    }
}

TEST(PathScanner, FollowsTheFillRule) {
    const auto path = path_of({rectangle(0, 0, 6, 4), rectangle(2, 1, 4, 3)});
    struct Case {
        rip_draw_style style;
        Row row;
    };
    for (const Case& c :
         {Case{odd_even, {1, 1, 0, 0, 1, 1}}, Case{nonzero_winding, {1, 1, 1, 1, 1, 1}},
          Case{winding_counting, {1, 1, 2, 2, 1, 1}}}) {
        Core core;
        const auto edges = ssc_cull_edges(path, 0);
        const auto scanner = ssc_path_scanner_new(
            core, {.edges = &edges, .draw_style = c.style, .offset = {0, 1}, .start_row = 2}, 0);
        EXPECT_THAT(row_of_levels(ssc_scanner_centre_runs(*scanner), 6), near_row(c.row));
        EXPECT_THAT(row_of_levels(ssc_scanner_first_runs(*scanner), 6), near_row(c.row));
        EXPECT_THAT(row_of_levels(ssc_scanner_first_runs(*scanner), 6), near_row(Row(6, 1)));
        EXPECT_TRUE(ssc_scanner_first_runs(*scanner).empty());
    }
}

// Every pixel whose centre is inside, whatever way the outline takes between the rows.
TEST(PathScanner, AgreesWithTheOutline) {
    const std::vector<rip_point> star = {
        {10, 0.3f}, {14, 19}, {0.2f, 7}, {19.7f, 7.1f}, {5, 19.4f}};
    const auto inside = [&](double x, double y) {
        int winding = 0;
        for (size_t i = 0; i < star.size(); i++) {
            const auto [ax, ay] = star[i];
            const auto [bx, by] = star[(i + 1) % star.size()];
            if ((ay <= y) != (by <= y) && ax + (y - ay) * (bx - ax) / (by - ay) < x)
                winding += ay < by ? 1 : -1;
        }
        return winding != 0;
    };
    Core core;
    const auto path = path_of({polygon(star)});
    const auto edges = ssc_cull_edges(path, 0);
    for (const int32_t start : {-3, 5}) {
        const auto scanner = ssc_path_scanner_new(core, {.edges = &edges, .start_row = start});
        for (int32_t y = start; y < 21; y++) {
            Row expected;
            for (int x = 0; x < 20; x++)
                expected.push_back(inside(x + 0.5, y + 0.5));
            EXPECT_THAT(row_of_levels(ssc_scanner_centre_runs(*scanner), 20), near_row(expected))
                << "row " << y;
        }
    }
}

TEST(Runs, KeepThinSpans) {
    struct Case {
        ssc_span_list list;
        std::vector<std::array<int, 3>> runs;
    };
    const Case cases[] = {
        {{{2.3, 1}, {2.45, 0}}, {{2, 1, 1}}},
        {{{2.55, 1}, {2.7, 0}}, {{2, 1, 1}}},
        {{{2.3, 1}, {2.35, 0}}, {}},
        {{{1, 1}, {3.1, 2}, {3.4, 1}, {5, 0}}, {{1, 2, 1}, {3, 1, 2}, {4, 1, 1}}}};
    for (const Case& c : cases) {
        pool_vector<ssc_run> runs;
        ssc_runs_keep_thin(c.list, runs);
        std::vector<std::array<int, 3>> got;
        for (const ssc_run& run : runs)
            got.push_back({run.x, run.count, run.level});
        EXPECT_EQ(got, c.runs);
    }
}

TEST(Flatten, FollowsCurvesAndDropsTinySteps) {
    // A quarter of a circle of radius 100.
    const rip_point points[] = {{100, 0}, {100, 55.228f},   {55.228f, 100},
                                {0, 100}, {0.01f, 100.01f}, {100, 0}};
    const rip_segment segments[] = {rip_segment::cubic, rip_segment::line, rip_segment::line};
    for (const bool open : {false, true}) {
        const auto edge = rip_edge::make(points, segments, open, open);
        const auto line = ssc_flatten_edge(*edge, 0.1f);
        EXPECT_EQ(line.back(), open ? points[4] : points[5]);
        EXPECT_GT(line.size(), 5u);
        EXPECT_LT(line.size(), 40u);
        for (size_t i = 0; i + 1 < line.size(); i++) {
            const rip_point a = line[i];
            const rip_point b = line[i + 1];
            if (b == points[5])
                break;
            EXPECT_NEAR(std::hypot((a.x + b.x) / 2, (a.y + b.y) / 2), 100, 0.15);
        }
    }
}

// Curves that no test accepts, and points that are no numbers, must not take for ever.
TEST(Flatten, EndsOnWildPoints) {
    const float nan = std::nanf("");
    const rip_segment segments[] = {rip_segment::cubic, rip_segment::line};
    for (const rip_point wild : {rip_point{nan, 1}, rip_point{3e38f, -3e38f}}) {
        const rip_point points[] = {{0, 0}, wild, {3e38f, 3}, {5, 5}, {0, 0}};
        Core core;
        const auto path = path_of({rip_edge::make(points, segments, false, false)});
        const auto edges = ssc_cull_edges(path, 0);
        const auto smooth = ssc_aa_path_scanner_new(core, {.edges = &edges}, {0, 9, 9});
        const auto sampled = ssc_path_scanner_new(core, {.edges = &edges});
        for (int y = 0; y < 9; y++) {
            ssc_path_scanner_next(*smooth);
            ssc_scanner_first_runs(*sampled);
        }
    }
}

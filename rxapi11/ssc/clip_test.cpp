#include "rxapi11/ssc/clip_stack.h"
#include "rxapi11/ssc/shapes_test.h"

#include <gtest/gtest.h>

using testing::ElementsAre;

TEST(ClipList, LeavesWhatBothLetThrough) {
    struct Case {
        ssc_clip_list below;
        bool below_inside;
        std::vector<double> clip;
        bool clip_inside;
        ssc_clip_list both;
    };
    const Case cases[] = {
        {{}, true, {2, 5}, false, {2, 5}},         {{2, 5}, false, {4, 8}, false, {4, 5}},
        {{1, 3}, false, {3, 6}, false, {}},        {{1, 3}, false, {1, 2}, false, {1, 2}},
        {{}, true, {2, 5}, true, {2, 5}},          {{1, 9}, false, {2, 5}, true, {1, 2, 5, 9}},
        {{3, 4}, true, {1, 2}, true, {1, 2, 3, 4}}};
    for (const Case& c : cases) {
        ssc_span_list clip;
        for (const double x : c.clip)
            clip.push_back({x, 0});
        ssc_clip_list both;
        ssc_clip_list_intersect(c.below, c.below_inside, clip, c.clip_inside, both);
        EXPECT_EQ(both, c.both);
    }
}

TEST(Clip, NestsBoxesAndPaths) {
    Core core;
    const auto triangle = path_of({polygon({{0, 0}, {8, 0}, {0, 8}})});
    const auto edges = ssc_cull_edges(triangle, 0);
    const auto path_clip = ssc_path_clip_new(core, {.edges = &edges}, 1, false);
    const auto hole = ssc_box_clip_new({2, 2, 4, 4}, 1, 0, true);
    const auto stack = ssc_clip_stack_new(1);
    const auto box = ssc_box_scanner_new(core, {1, 0, 8, 8}, 0, 0, stack.get());
    const Row expected[] = {{0, 1, 1, 1, 1, 1, 1, 1}, {0, 1, 1, 1, 1, 1, 1, 0},
                            {0, 1, 0, 0, 1, 1, 0, 0}, {0, 1, 0, 0, 1, 0, 0, 0},
                            {0, 1, 1, 1, 0, 0, 0, 0}, {0, 1, 1, 0, 0, 0, 0, 0},
                            {0, 1, 0, 0, 0, 0, 0, 0}, {0, 0, 0, 0, 0, 0, 0, 0}};
    for (const Row& row : expected) {
        ssc_clip_next(*path_clip);
        ssc_clip_next(*hole);
        ssc_clip_stack_push(*stack, *path_clip);
        ssc_clip_stack_push(*stack, *hole);
        EXPECT_THAT(row_of_levels(ssc_scanner_next_in_range(*box), 8), near_row(row));
        ssc_clip_stack_pop(*stack);
        ssc_clip_stack_pop(*stack);
    }
}

TEST(Clip, SamplesTheEndsOfABox) {
    const auto clip = ssc_box_clip_new({1, 2.3f, 3, 4}, 2, 2, false);
    const auto stack = ssc_clip_stack_new(2);
    for (const auto& [first, second] : {std::pair{0u, 2u}, {2u, 2u}, {0u, 0u}}) {
        ssc_clip_next(*clip);
        ssc_clip_stack_push(*stack, *clip);
        EXPECT_EQ(stack->top_level().lists[0].size(), first);
        EXPECT_EQ(stack->top_level().lists[1].size(), second);
        ssc_clip_stack_pop(*stack);
    }
}

#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/place_image.h"

#include <gtest/gtest.h>

static const pri_paper a4 = {210, 297, 5, 5, 205, 292, "plain"};

struct Placement : testing::Test {
    Core core;
    pri_placement placement;

    void ask_for(double width, double height) {
        pri_clear_params(core);
        pri_set_param(core, "image_area_min_x", nullptr, 0);
        pri_set_param(core, "image_area_min_y", nullptr, 0);
        pri_set_param(core, "image_area_max_x", nullptr, width);
        pri_set_param(core, "image_area_max_y", nullptr, height);
    }
    bool place(std::vector<pri_paper> papers) {
        return pri_place_image(core, placement, 10, 10, papers);
    }
    rip_point pixel(double x, double y) const {
        const rip_matrix& m = placement.matrix;
        return {float(m.a * x + m.c * y + m.e), float(m.b * x + m.d * y + m.f)};
    }
};

TEST_F(Placement, CentresAndTurns) {
    ask_for(100, 200);
    ASSERT_TRUE(place({a4}));
    EXPECT_EQ(placement.paper, 0);
    EXPECT_EQ(placement.width, 1000);
    EXPECT_EQ(placement.height, 2000);
    EXPECT_EQ(placement.x_offset, 550);
    EXPECT_EQ(placement.y_offset, 485);
    EXPECT_EQ(pixel(0, 200), (rip_point{0, 0}));
    EXPECT_EQ(pixel(100, 0), (rip_point{1000, 2000}));

    // Wider than tall: the paper is turned, and the page's x axis runs down the rows.
    ask_for(200, 100);
    ASSERT_TRUE(place({a4}));
    EXPECT_EQ(placement.width, 1000);
    EXPECT_EQ(placement.height, 2000);
    EXPECT_EQ(pixel(0, 0), (rip_point{0, 0}));
    EXPECT_EQ(pixel(200, 100), (rip_point{1000, 2000}));
}

TEST_F(Placement, ClipsOrScalesToThePrintableArea) {
    ask_for(210, 297);
    ASSERT_TRUE(place({a4}));
    EXPECT_EQ(placement.width, 2000);
    EXPECT_EQ(placement.height, 2870);
    EXPECT_EQ(pixel(5, 292), (rip_point{0, 0}));

    ask_for(20, 20);
    pri_set_param(core, "scale_to_fit", nullptr, 1);
    ASSERT_TRUE(place({a4}));
    EXPECT_EQ(placement.width, 2000) << "enlarged to the narrower side";
    EXPECT_EQ(placement.height, 2000);
    EXPECT_EQ(pixel(20, 0), (rip_point{2000, 2000}));
}

TEST_F(Placement, ChoosesAPaper) {
    pri_paper photo = {100, 150, 0, 0, 100, 150, "glossy"};
    pri_paper wide = {297, 210, 5, 5, 292, 205, "plain"};
    ask_for(100, 150);
    ASSERT_TRUE(place({a4, a4}));
    EXPECT_EQ(placement.paper, 0) << "the earlier of equals";
    ASSERT_TRUE(place({wide, a4}));
    EXPECT_EQ(placement.paper, 1) << "rather not turned";

    pri_set_param(core, "paper_type", "glossy");
    pri_set_param(core, "demand_paper", nullptr, 1);
    ASSERT_TRUE(place({a4, photo}));
    EXPECT_EQ(placement.paper, 1);
    ASSERT_TRUE(place({a4}));
    EXPECT_EQ(placement.paper, pri_placement::no_paper_fits);

    ask_for(100, 150);
    pri_set_param(core, "paper_width", nullptr, 150);
    pri_set_param(core, "paper_height", nullptr, 100);
    ASSERT_TRUE(place({a4, photo}));
    EXPECT_EQ(placement.paper, 1) << "the size matches the other way round";
}

TEST_F(Placement, RefusesWrongSettings) {
    struct {
        const char* name;
        const char* text;
        double number;
        int32_t error;
    } cases[] = {
        {"paper_width", nullptr, 0, 702056},       {"paper_width", nullptr, 10, 701003},
        {"paper_height", "tall", 0, 702056},       {"paper_orientation", "round", 0, 702012},
        {"paper_orientation", nullptr, 1, 702012}, {"center_image", "yes", 0, 702013},
        {"paper_type", nullptr, 1, 702014},        {"demand_paper", nullptr, 2, 702015},
        {"scale_to_fit", "1", 0, 702015},
    };
    for (auto& c : cases) {
        ask_for(10, 10);
        pri_set_param(core, c.name, c.text, c.number);
        EXPECT_FALSE(place({a4})) << c.name;
        EXPECT_EQ(core.errors.number, c.error) << c.name;
        error_clear(core);
    }
    ask_for(0, 10);
    EXPECT_FALSE(place({a4}));
    EXPECT_EQ(core.errors.number, 701001);
}

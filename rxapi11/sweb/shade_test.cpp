#include "rxapi11/sweb/shade.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

// A triangle over two rows with even values, unless a test changes them.
static sweb_triangle triangle(double left, double right) {
    sweb_triangle made;
    made.section_end = made.last_row = 1;
    made.left = {left, 0};
    made.right = {right, 0};
    made.values = {32640, 128, 0, 12800};
    return made;
}

static std::vector<uint32_t> next_row(sweb_shade& shade, img_buffer (*draw)(sweb_shade&)) {
    const img_buffer row = draw(shade);
    ++shade.row;
    return {row.row(0), row.row(0) + shade.width};
}

TEST(Shade, DrawsPixelsWhoseCentresLieBetweenTheEdges) {
    sweb_shade shade;
    shade.width = 7;
    shade.triangles = {triangle(2.5, 5.5)};
    const uint32_t both = 0x640001ff;
    EXPECT_THAT(next_row(shade, sweb_row_colour_opacity),
                ElementsAre(0, 0, 0, both, both, both, 0));
    EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(0, 0, 0, 0x1ff, 0x1ff, 0x1ff, 0));
    EXPECT_TRUE(shade.triangles.empty());
    shade.row = 0;
    shade.triangles = {triangle(5, 1e300)};
    EXPECT_THAT(next_row(shade, sweb_row_opacity),
                ElementsAre(0, 0, 0, 0, 0, 0x64000000, 0x64000000));
}

TEST(Shade, ChangesValuesFromPixelToPixelAlsoLeftOfTheRow) {
    sweb_shade shade;
    shade.width = 3;
    shade.triangles = {triangle(-3.2, 2)};
    shade.triangles[0].pixel_increments = {-128, 128, 0, 0};
    // Column 0 lies 3.7 pixels right of the edge: 255 - 3.7 and 1 + 3.7, rounded down.
    EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(0x4fb, 0x5fa, 0));
}

TEST(Shade, ReplacesOneEdgeWhereTheLowerSectionBegins) {
    for (bool left_changes : {true, false}) {
        sweb_shade shade;
        shade.width = 6;
        sweb_triangle made = triangle(2, 4);
        made.section_end = 0;
        made.last_row = 2;
        made.left.step = -1;
        made.right.step = 1;
        made.next_edge = left_changes ? sweb_edge{0, 2} : sweb_edge{6, -2};
        made.left_changes = left_changes;
        made.values = {128, 0, 0, 0};
        made.row_increments = {128, 0, 0, 0};
        made.next_values = {1280, 0, 0, 0};
        made.next_row_increments = {256, 0, 0, 0};
        shade.triangles = {made};
        EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(0, 0, 1, 1, 0, 0));
        if (left_changes) {
            EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(10, 10, 10, 10, 10, 0));
            EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(0, 0, 12, 12, 12, 12));
        } else {
            EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(0, 2, 2, 2, 2, 2));
            EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(3, 3, 3, 3, 0, 0));
        }
        EXPECT_TRUE(shade.triangles.empty());
    }
}

TEST(Shade, LetsOlderTrianglesWinWhereTheyOverlap) {
    sweb_shade shade;
    shade.width = 3;
    shade.triangles = {triangle(0, 2), triangle(1, 3)};
    shade.triangles[1].values = {128, 0, 0, 0};
    EXPECT_THAT(next_row(shade, sweb_row_colour), ElementsAre(0x1ff, 0x1ff, 1));
}

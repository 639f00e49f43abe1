#include "rxapi11/general/stroke.h"
#include "rxapi11/rip/paint.h"

#include <gtest/gtest.h>

TEST(Interning, MakesEqualPaintsOne) {
    Core core;
    rip_paint red;
    red.colour = {1, 0, 0};
    const auto first = rip_intern_paint(core, red);
    rip_paint same = red;
    same.end_colour = {0, 1, 0}; // flat colours have no end
    same.opacity_to = {3, 3};
    EXPECT_EQ(rip_intern_paint(core, same), first);
    same.colour_kind = rip_paint_kind::blend;
    EXPECT_FALSE(rip_intern_paint(core, same) == first);
    same = red;
    same.opacity = 0.5f;
    EXPECT_FALSE(rip_intern_paint(core, same) == first);
}

TEST(Interning, ComparesPensOnlyWhereTheyDraw) {
    Core core;
    rip_stroke_style thin, thick;
    thick.width = 5;
    EXPECT_EQ(rip_intern_stroke_style(core, thin), rip_intern_stroke_style(core, thick));
    thin.draw_style = thick.draw_style = rip_draw_style::stroked;
    EXPECT_FALSE(rip_intern_stroke_style(core, thin) == rip_intern_stroke_style(core, thick));
    rip_stroke_style dashed = thin;
    dashed.dashes = {1, 2};
    EXPECT_FALSE(rip_intern_stroke_style(core, thin) == rip_intern_stroke_style(core, dashed));
}

TEST(Interning, KeepsWhatIsInUse) {
    Core core;
    auto tile = make_counted<tile_image>();
    rip_paint paint;
    paint.colour_kind = paint.opacity_kind = rip_paint_kind::tile;
    paint.tile = tile;
    auto used = rip_intern_paint(core, paint);
    paint.tile = nullptr;
    rip_purge_paints(core);
    EXPECT_EQ(tile->references(), 2);
    used = nullptr;
    EXPECT_EQ(tile->references(), 2); // an equal paint would still be found
    rip_purge_paints(core);
    EXPECT_EQ(tile->references(), 1);

    // The table forgets unused paints by itself before it grows.
    paint.tile = tile;
    for (int i = 0; i < 1000; i++) {
        paint.tile_origin = {float(i), 0};
        rip_intern_paint(core, paint);
        EXPECT_LE(tile->references(), 2 + 45);
    }
}

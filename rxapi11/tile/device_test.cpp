#include "rxapi11/tile/device.h"

#include <gtest/gtest.h>

struct NoDevice : pri_device {
    bool begin_page(bool, std::string_view) override { return true; }
    bool write_band(img_buffer) override { return true; }
    bool end_page(bool&) override { return true; }
    bool abort_page() override { return true; }
};

TEST(Tile, FillsWholePixelsExactly) {
    Core core;
    NoDevice parent;
    const rip_matrix at_300_dpi = {11.811, 0, 0, -11.811, 50, 700};
    auto device = tile_create(core, parent, at_300_dpi, 10, 10);
    ASSERT_TRUE(device);
    EXPECT_EQ(device->width, 118);
    EXPECT_EQ(device->height, 118);
    const rip_matrix& m = device->matrix;
    EXPECT_NEAR(m.a * 10 + m.e, 118, 1e-9);
    EXPECT_NEAR(m.d * 10 + m.f, 0, 1e-9);
    EXPECT_NEAR(m.f, 118, 1e-9);

    bool again = true;
    device->begin_page(false, "");
    for (int row = 0; row < device->height; row++)
        device->write_band(img_buffer(device->width, 1));
    EXPECT_TRUE(device->end_page(again));
    EXPECT_FALSE(again);
    EXPECT_EQ(tile_usage(core).row_bytes, 55696);
    device.reset();
    EXPECT_EQ(tile_usage(core).tiles, 0);
    EXPECT_EQ(tile_usage(core).row_bytes, 0);
}

TEST(Tile, RefusesSizesThatNoTileCanHave) {
    Core core;
    NoDevice parent;
    struct {
        double width, height;
        int error; // 0 for a tile
    } cases[] = {{0, 0, 1301041}, {0, 5, 1301042},    {0.005, 5, 1301042},
                 {0.4, 5, 0},     {1e6, 1e6, 902025}, {1e30, 5, 902025}};
    for (const auto& c : cases) {
        EXPECT_EQ(bool(tile_create(core, parent, {}, c.width, c.height)), c.error == 0);
        EXPECT_EQ(core.errors.number, c.error);
        error_clear(core);
    }
}

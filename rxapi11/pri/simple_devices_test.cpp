#include "rxapi11/pri/simple_devices.h"

#include "platform/base/file.h"
#include "rxapi11/general/file_system.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"

#include <gtest/gtest.h>

struct SimpleDevices : testing::Test {
    Core core;
    SimpleDevices() {
        register_ppm_device(core);
        register_null_device(core);
        const char* edges[] = {"image_area_min_x", "image_area_min_y", "image_area_max_x",
                               "image_area_max_y"};
        const double values[] = {0, 0, 0.3004, 0.2};
        for (int i = 0; i < 4; i++)
            pri_set_param(core, edges[i], nullptr, values[i]);
        pri_set_param(core, "resolution_x", nullptr, 10);
        pri_set_param(core, "resolution_y", nullptr, 10);
    }
};

TEST_F(SimpleDevices, NullTakesEverything) {
    EXPECT_FALSE(pri_open_device(core, "null", false, nullptr));
    auto device = pri_open_device(core, "null", true, nullptr);
    ASSERT_TRUE(device);
    EXPECT_EQ(device->width, 3);
    EXPECT_EQ(device->height, 2);
    EXPECT_EQ(device->matrix, (rip_matrix{10, 0, 0, -10, 0, 2}));
    EXPECT_EQ(device->antialias_samples, 0);
    bool again = true;
    EXPECT_TRUE(device->begin_page(true, "1") && device->end_page(again) && device->close());
    EXPECT_FALSE(again);
}

TEST_F(SimpleDevices, PpmWritesPages) {
    std::string pattern = temporary_directory() + "\\ppm_test_%s.ppm";
    pri_set_param(core, "render_filename", pattern.c_str());
    auto device = pri_open_device(core, "ppm", true, nullptr);
    ASSERT_TRUE(device);
    ASSERT_TRUE(device->begin_page(true, "7"));
    for (uint32_t row = 0; row < 2; row++) {
        img_buffer band(3, 1);
        for (uint32_t x = 0; x < 3; x++)
            band.row(0)[x] = 0xFF000000 | (row * 3 + x) * 0x010101;
        EXPECT_TRUE(device->write_band(band));
    }
    bool again = true;
    EXPECT_TRUE(device->end_page(again));
    EXPECT_TRUE(device->close());

    std::string file = pri_format_name(pattern, "7");
    std::error_code error;
    std::string pixels;
    for (char value = 0; value < 6; value++)
        pixels += std::string(3, value);
    EXPECT_EQ(platform::ReadFile(file, error), "P6\n#RGB\n3 2\n255\n" + pixels);
    platform::DeleteFile(file, error);
}

TEST_F(SimpleDevices, PpmNeedsAPlaceToWrite) {
    pri_set_param(core, "render_filename", "C:\\no\\such\\folder\\%s.ppm");
    auto device = pri_open_device(core, "ppm", true, nullptr);
    ASSERT_TRUE(device);
    EXPECT_FALSE(device->begin_page(true, "1"));
    EXPECT_EQ(core.errors.number, 601019);
}

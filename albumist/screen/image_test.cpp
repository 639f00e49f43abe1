#include <gmock/gmock.h>

#include <random>
#include <thread>

#include "albumist/screen/recording_backend_test.h"

namespace {

using testing::ElementsAre;

vwd_image_ref Filled(int pack_format, int width, int height, uint32_t pixel) {
    vwd_image_ref image = vwd_img_create(pack_format, width, height);
    vwd_img_lock(*image, true, {});
    for (int y = 0; y < height; ++y)
        std::fill_n(image->row(y), width, pixel);
    vwd_unlock_image(image.get());
    return image;
}

TEST(Image, PacksWhileNobodyLooks) {
    struct Case {
        int format;
        size_t size;
        std::vector<uint8_t> row;
    };
    const Case cases[] = {{VWD_PACK_RUNS, 900, {0x64, 1, 1, 1, 1}},
                          {VWD_PACK_DIFFERENCES, 70, {0x7E, 0xBF, 0xA2}}};
    for (const Case& each : cases) {
        const int height = each.format == VWD_PACK_RUNS ? 100 : 10;
        const vwd_image_ref image = Filled(each.format, 100, height, 0x01010101);
        EXPECT_FALSE(image->pixels);
        ASSERT_EQ(image->packed.size(), each.size);
        EXPECT_TRUE(
            std::equal(each.row.begin(), each.row.end(), image->packed.begin() + height * 4));
        EXPECT_EQ(vwd_get_image_pixel(image.get(), 99, height - 1, nullptr), 0x01010101u);
        EXPECT_EQ(vwd_get_image_pixel(image.get(), 100, 0, nullptr), 0u);
    }
    EXPECT_TRUE(Filled(VWD_PACK_RUNS, 2, 100, 5)->pixels);
    EXPECT_TRUE(Filled(VWD_PACK_RUNS, 10, 6, 5)->pixels);
}

TEST(Image, UnpacksWhatWasPacked) {
    std::mt19937 random(3);
    for (const int format : {VWD_PACK_RUNS, VWD_PACK_DIFFERENCES})
        for (int round = 0; round < 200; ++round) {
            const int width = 3 + static_cast<int>(random() % 600);
            const int height = 30;
            const vwd_image_ref image = vwd_img_create(format, width, height);
            vwd_img_lock(*image, true, {});
            std::vector<uint32_t> expected;
            const uint32_t change = 1 + random() % 12; // From flat to restless.
            uint32_t pixel = random();
            for (int i = 0; i < width * height; ++i) {
                if (random() % change == 0)
                    pixel = random() % 2 ? pixel + 0x010001 : pixel ^ random() % 0x10000;
                image->row(i / width)[i % width] = pixel;
                expected.push_back(pixel);
            }
            vwd_unlock_image(image.get());
            for (int i = 0; i < 50; ++i) {
                const int place = static_cast<int>(random() % expected.size());
                ASSERT_EQ(vwd_get_image_pixel(image.get(), place % width, place / width, nullptr),
                          expected[static_cast<size_t>(place)]);
            }
            vwd_img_lock(*image, false, {0, 0, width, height});
            for (int y = 0; y < height; ++y)
                ASSERT_TRUE(
                    std::equal(image->row(y), image->row(y) + width, expected.begin() + y * width));
            vwd_unlock_image(image.get());
        }
}

TEST(Image, MayBeHeldAndShownByManyThreads) {
    vwd_image* image = vwd_create_image(VWD_PACK_NONE, 4, 4);
    vwd_lock_image(image, true, 0, 0, 4, 4);
    vwd_unlock_image(image);
    std::vector<std::jthread> threads;
    for (int i = 0; i < 4; ++i)
        threads.emplace_back([image] {
            for (int times = 0; times < 50000; ++times) {
                vwd_add_image_ref(image);
                vwd_lock_image(image, false, 0, 0, 4, 4);
                vwd_unlock_image(image);
                vwd_release_image(image);
            }
        });
    threads.clear();
    EXPECT_EQ(image->references, 1);
    EXPECT_EQ(image->lock_count, 0);
    vwd_release_image(image);
}

TEST(Image, OnlyWholeLocksKeepChanges) {
    const vwd_image_ref image = Filled(VWD_PACK_RUNS, 20, 20, 7);
    vwd_img_lock(*image, false, {0, 0, 20, 20});
    image->row(3)[3] = 8;
    vwd_unlock_image(image.get());
    EXPECT_EQ(vwd_get_image_pixel(image.get(), 3, 3, nullptr), 7u);
    // Also when somebody reads the whole image already.
    vwd_img_lock(*image, false, {0, 0, 20, 20});
    vwd_img_lock(*image, true, {});
    image->row(3)[3] = 8;
    vwd_unlock_image(image.get());
    vwd_unlock_image(image.get());
    EXPECT_EQ(vwd_get_image_pixel(image.get(), 3, 3, nullptr), 8u);
}

TEST(Image, PyramidRoundsByTurns) {
    TestContext context;
    std::vector<uint32_t> pixels(15, ~0u);
    const vwd_image_ref image = vwd_img_wrap_pixels(pixels.data(), 5, 3, 20);
    const vwd_image_ref same = vwd_img_wrap_pixels(pixels.data(), 5, 3, 20);
    vwd_image_source source = vwd_img_prepare(*context.context, *image, true);
    const vwd_image_source shared = vwd_img_prepare(*context.context, *same, true);
    EXPECT_EQ(source.pyramid.get(), shared.pyramid.get());

    const std::vector<std::vector<uint8_t>> rows = {{255, 255, 128, 128, 128, 64}, {191, 48}, {60}};
    ASSERT_EQ(source.pyramid->levels.size(), 4u);
    for (size_t level = 1; level < 4; ++level) {
        const vwd_image& half = *source.pyramid->levels[level].image;
        std::vector<uint8_t> bytes;
        for (int i = 0; i < half.width * half.height; ++i) {
            const uint32_t pixel = half.row(i / half.width)[i % half.width];
            EXPECT_EQ(pixel, (pixel & 0xFF) * 0x01010101);
            bytes.push_back(static_cast<uint8_t>(pixel));
        }
        EXPECT_EQ(bytes, rows[level - 1]);
    }
    EXPECT_EQ(source.pyramid->levels[3].odd_flags, VWD_ODD_WIDTH | VWD_ODD_HEIGHT);
    EXPECT_EQ(source.pyramid->levels[3].scale, 8);
}

TEST(Image, ChoosesLevels) {
    vwd_mip_pyramid pyramid;
    pyramid.levels.resize(5);
    const std::pair<double, vwd_mip_choice> cases[] = {
        {2, {0, 0, 0}},   {1, {0, 0, 0}},    {0.25, {2, 2, 2}},
        {0.3, {1, 2, 1}}, {0.26, {2, 2, 2}}, {0.001, {4, 4, 4}},
    };
    for (const auto& [scale, choice] : cases) {
        EXPECT_EQ(vwd_mip_select_level(pyramid, scale), choice) << scale;
        if (scale > 0.01) {
            EXPECT_EQ(vwd_mip_level_for_scale(scale), choice.index) << scale;
        }
    }
}

} // namespace

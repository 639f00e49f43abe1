#include "rxapi11/rot/transformer.h"

#include "rxapi11/rot/reference_test.h"

#include <gtest/gtest.h>

#include <random>

namespace {

constexpr uint32_t grey(uint32_t value) {
    return 0xFF000000 | value * 0x010101;
}

// A picture that hands out copies of its rows and remembers how it was used.
struct CopyingSource final : img_source {
    CopyingSource(img_buffer picture, double resolution, bool has_opacity)
        : picture(std::move(picture)), resolution(resolution), has_opacity(has_opacity) {}

    bool get_info(img_info& info) override {
        info.width = picture.width();
        info.height = picture.rows();
        info.x_resolution = info.y_resolution = resolution;
        info.placement = placement ? *placement : img_upright(info.width, info.height);
        info.has_opacity = has_opacity;
        return true;
    }
    bool set_access(const img_access& wanted) override {
        access = wanted;
        return true;
    }
    bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) override {
        if (row == broken_row)
            return error_issue(current_core(), 902000);
        EXPECT_TRUE(row >= 0 && row < picture.rows() && x >= 0 && count > 0 &&
                    x + count <= picture.width());
        pixels_read += count;
        std::copy_n(picture.row(row) + x, count, pixels);
        return true;
    }
    Ref<img_source> clone() override {
        return make_counted<CopyingSource>(picture, resolution, has_opacity);
    }

    img_buffer picture;
    double resolution;
    bool has_opacity;
    std::optional<rip_matrix> placement;
    int32_t broken_row = -1;
    img_access access;
    int64_t pixels_read = 0;
};

// The pixels of a box of the page; what the picture does not cover stays 0.
std::vector<uint32_t> draw(rot_transformer& picture, const pixel_box& box, int32_t span_width = 0) {
    std::vector<uint32_t> page(size_t(box.width) * size_t(box.height));
    if (span_width == 0)
        span_width = box.width;
    for (int32_t y = 0; y < box.height; y++) {
        for (int32_t x = 0; x < box.width; x += span_width) {
            const int32_t count = std::min(span_width, box.width - x);
            rot_span span;
            EXPECT_TRUE(rot_next_scanline(picture, box.y + y, box.x + x, count, span));
            if (span.count == 0)
                continue;
            EXPECT_TRUE(span.x >= box.x + x && span.x + span.count <= box.x + x + count);
            std::copy_n(span.pixels, span.count, &page[size_t(y * box.width + span.x - box.x)]);
        }
    }
    return page;
}

img_buffer picture_of(std::initializer_list<std::initializer_list<uint32_t>> rows) {
    img_buffer picture(int32_t(rows.begin()->size()), int32_t(rows.size()));
    int32_t y = 0;
    for (const auto& row : rows)
        std::copy(row.begin(), row.end(), picture.row(y++));
    return picture;
}

class RotTest : public testing::Test {
protected:
    Core& core = current_core();
    ~RotTest() override { EXPECT_EQ(core.errors.number, 0) << error_text(core); }
};

TEST_F(RotTest, AveragesPixelsOfAReducedPicture) {
    const img_buffer picture = picture_of({{grey(1), grey(2), grey(5), grey(5)},
                                           {grey(2), grey(2), grey(5), grey(6)},
                                           {grey(1), grey(2), grey(5), grey(5)},
                                           {grey(2), grey(2), grey(5), grey(6)}});
    const auto source = make_counted<img_memory_source>(picture, 2, 2);
    const auto image = rot_new(core, source, {1, 0, 0, -1, 0, 2}, {});
    ASSERT_TRUE(rot_prepare_band(*image, {0, 0, 2, 2}, true, 75));
    EXPECT_EQ(draw(*image, {0, 0, 2, 2}),
              (std::vector<uint32_t>{grey(1), grey(5), grey(1), grey(5)}));
    EXPECT_STREQ(image->scan->interior->name, "rot_loop_near_box2_row");
}

img_buffer even_picture(int32_t width, int32_t height, uint32_t pixel) {
    img_buffer picture(width, height);
    std::fill_n(picture.row(0), width * height, pixel);
    return picture;
}

// Pixels of the picture to `scale` times as many of the page, its first row at the top.
rip_matrix upright(double scale, int32_t height) {
    return {scale, 0, 0, -scale, 0, scale * height};
}

TEST_F(RotTest, ChoosesSamplesByScaleAndQuality) {
    struct Case {
        rip_matrix matrix;
        float quality;
        rip_image_style style;
        const char* loop;
    };
    const rip_matrix turned = {0, 1, 1, 0, 0, 0}, askew = {0.9, 0.1, -0.1, 0.9, 40, 0};
    for (const Case& c :
         {Case{upright(0.5, 100), 75, {}, "rot_loop_near_box2_row"},
          Case{upright(0.5, 100), 0, {}, "rot_loop_near_single_row"},
          Case{upright(1.01, 100), 75, {}, "rot_loop_bilin_single_row"},
          Case{upright(1.004, 100), 75, {}, "rot_loop_near_single_row"},
          Case{turned, 75, {}, "rot_loop_near_box_col"}, Case{askew, 75, {}, "rot_loop_near_box2"},
          Case{askew, 75, {1, 1, 1, 0}, "rot_loop_bilin_single"},
          Case{askew, 75, {1, 3, 3, 0}, "rot_loop_bilin_box"},
          Case{askew, 75, {1, 3, 3, 1}, "rot_loop_bilin_weighted"},
          Case{upright(1, 100), 75, {0, 3, 3, 1}, "rot_loop_near_weighted"},
          Case{upright(1, 100), 75, {0, 3, 10, 0}, "rot_loop_near_box_row"},
          Case{upright(1, 100), 75, {0, 3, 11, 0}, "rot_loop_near_box"}}) {
        const auto source = make_counted<img_memory_source>(even_picture(100, 100, grey(1)), 1, 1);
        const auto image = rot_new(core, source, c.matrix, c.style);
        ASSERT_TRUE(rot_prepare_band(*image, {0, 0, 100, 100}, true, c.quality));
        draw(*image, {0, 0, 100, 1});
        EXPECT_STREQ(image->scan->interior->name, c.loop);
    }
}

TEST_F(RotTest, HandsOutPixelsThatStayAsTheyAre) {
    img_buffer picture = even_picture(100, 100, grey(7));
    const auto source = make_counted<img_memory_source>(picture, 1, 1);
    // The scale is off by less than half a pixel on the whole width.
    const auto image = rot_new(core, source, upright(1.004, 100), {});
    ASSERT_TRUE(rot_prepare_band(*image, {0, 0, 100, 100}, true, 75));
    rot_span span;
    ASSERT_TRUE(rot_next_scanline(*image, 99, 30, 200, span));
    EXPECT_EQ(span.pixels, picture.row(99) + 30);
    EXPECT_EQ(span.x, 30);
    EXPECT_EQ(span.count, 70);
}

TEST_F(RotTest, RefusesFlatAndEndlessMatrices) {
    const auto source = make_counted<img_memory_source>(even_picture(1, 1, grey(1)), 1, 1);
    const auto can_be_drawn = [&](double scale) {
        const auto image = rot_new(core, source, {scale, 0, 0, 1, 0, 0}, {});
        const bool prepared = image && rot_prepare_band(*image, {0, 0, 1, 1}, true, 75);
        EXPECT_EQ(core.errors.number, prepared ? 0 : 1301098);
        error_clear(core);
        return prepared;
    };
    EXPECT_TRUE(can_be_drawn(1.1e-14));
    EXPECT_FALSE(can_be_drawn(1e-14));
    EXPECT_FALSE(can_be_drawn(INFINITY));
    EXPECT_FALSE(can_be_drawn(NAN));
}

TEST_F(RotTest, TellsWhetherAPictureCoversABox) {
    const auto source = make_counted<img_memory_source>(even_picture(100, 100, grey(1)), 1, 1);
    const auto image = rot_new(core, source, upright(1, 100), {});
    for (const auto& [box, covered] : {std::pair(pixel_box{2, 2, 96, 96}, true),
                                       {pixel_box{1, 2, 96, 96}, false},
                                       {pixel_box{2, 2, 96, 97}, false}}) {
        bool inside = !covered;
        ASSERT_TRUE(rot_begin_band(*image, box, inside));
        EXPECT_EQ(inside, covered) << box.x << " " << box.height;
    }
}

TEST_F(RotTest, GoesOnInGreyWhenARowCannotBeRead) {
    const auto source = make_counted<CopyingSource>(even_picture(4, 4, grey(1)), 1, false);
    source->broken_row = 2;
    const auto image = rot_new(core, source, upright(1, 4), {});
    ASSERT_TRUE(rot_prepare_band(*image, {0, 0, 6, 6}, true, 75));
    const auto page = draw(*image, {0, 0, 6, 6});
    const std::vector<uint32_t> whole(page.begin(), page.begin() + 4),
        rest(page.begin() + 12, page.end());
    EXPECT_EQ(whole, std::vector<uint32_t>(4, grey(1)));
    EXPECT_EQ(rest, std::vector<uint32_t>(24, 0xFF808080));
    EXPECT_EQ(core.errors.number, 902000); // The page must not pass for a good one.
    error_clear(core);

    // It can be drawn again.
    source->broken_row = -1;
    rot_reset(*image);
    ASSERT_TRUE(rot_prepare_band(*image, {0, 0, 4, 4}, true, 75));
    EXPECT_EQ(draw(*image, {0, 0, 4, 4}), std::vector<uint32_t>(16, grey(1)));
}

// Decodes at half its size when that is enough.
struct ScalingSource final : img_source {
    bool get_info(img_info& info) override { return describe(info, 1); }
    bool set_access(const img_access& access) override {
        reduction = access.x_resolution <= 0.5 ? 2 : 1;
        return true;
    }
    bool get_info_loaded(img_info& info) override { return describe(info, reduction); }
    bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) override {
        for (int32_t i = 0; i < count; i++)
            pixels[i] = grey(uint32_t((row * 10 + x + i) * reduction));
        return true;
    }
    Ref<img_source> clone() override { return make_counted<ScalingSource>(); }

    static bool describe(img_info& info, int32_t reduction) {
        info.width = info.height = 8 / reduction;
        info.x_resolution = info.y_resolution = 1.0 / reduction;
        info.placement = img_upright(info.width, info.height);
        return true;
    }
    int32_t reduction = 1;
};

TEST_F(RotTest, TakesPicturesThatAreDecodedSmaller) {
    const auto image = rot_new(core, make_counted<ScalingSource>(), upright(0.5, 8), {});
    ASSERT_TRUE(rot_prepare_band(*image, {0, 0, 4, 4}, true, 75));
    const auto page = draw(*image, {0, 0, 4, 4});
    EXPECT_EQ(image->info.width, 4);
    EXPECT_EQ(page[0], grey(0));
    EXPECT_EQ(page[15], grey(66));
}

TEST_F(RotTest, SharesMemoryAmongOverlappingPictures) {
    // Turned by a quarter, each row of the page needs all rows of the picture.
    const auto make = [&](int32_t y) {
        const auto source = make_counted<CopyingSource>(even_picture(100, 100, grey(1)), 1, false);
        const auto image = rot_new(core, source, {0, 1, 1, 0, 0, double(y)}, {});
        EXPECT_TRUE(rot_prepare_band(*image, {0, y, 100, 100}, true, 75));
        return image;
    };
    const auto first = make(0), second = make(50), third = make(200);
    const int64_t budget = first->memory.desired;
    rot_overlap list(budget);
    ASSERT_TRUE(list.add(*first) && list.add(*second));
    EXPECT_FALSE(first->is_ready);
    ASSERT_TRUE(list.add(*third));
    EXPECT_TRUE(first->is_ready && second->is_ready && !third->is_ready);
    ASSERT_TRUE(list.clear());
    EXPECT_EQ(first->memory.allowance, second->memory.allowance);
    EXPECT_LE(first->memory.allowance * 2, budget);
    EXPECT_GT(third->memory.allowance, first->memory.allowance);

    // With less memory the picture is read in parts, and looks the same.
    EXPECT_EQ(draw(*second, {0, 50, 100, 100}), std::vector<uint32_t>(10000, grey(1)));
    EXPECT_LT(second->scan->chunk_rows, 50);
}

img_buffer random_picture(std::mt19937& random, int32_t width, int32_t height, bool has_opacity) {
    img_buffer picture(width, height);
    for (int32_t y = 0; y < height; y++)
        for (int32_t x = 0; x < width; x++)
            picture.row(y)[x] = uint32_t(random()) | (has_opacity ? 0 : 0xFF000000);
    return picture;
}

struct RandomDrawing {
    explicit RandomDrawing(uint32_t seed) : random(seed) {}

    int32_t pick(int32_t low, int32_t high) {
        return std::uniform_int_distribution<int32_t>(low, high)(random);
    }
    double between(double low, double high) {
        return std::uniform_real_distribution<double>(low, high)(random);
    }

    rip_matrix matrix(double width, double height) {
        const double scale = std::exp2(between(-3, 3));
        rip_matrix m = {scale, 0, 0, -scale, 0, 0};
        switch (pick(0, 4)) {
        case 0:
            break;
        case 1:
            m = rip_concat(m, rip_rotation(pick(1, 3) * 1.5707963267948966));
            break;
        case 2:
            m = rip_concat(m, {pick(0, 1) ? -1.0 : 1.0, 0, 0, between(0.3, 2), 0, 0});
            break;
        case 3:
            m = rip_concat(m, rip_rotation(between(0, 6.3)));
            break;
        case 4:
            m = rip_concat(rip_skewing(between(-1, 1), between(-0.5, 0.5)), m);
            break;
        }
        // The middle of the picture comes near the middle of the page.
        const auto middle = rip_map(m, width / 2, height / 2);
        m.e = between(10, 30) - middle.x;
        m.f = between(10, 30) - middle.y;
        return m;
    }

    rip_image_style style() {
        rip_image_style s;
        if (pick(0, 2) == 0)
            s = {pick(0, 1), int16_t(pick(1, 4)), int16_t(pick(1, 12)), pick(0, 3)};
        return s;
    }

    std::mt19937 random;
};

void compare(const reference::Sampler& sampler, const rot_transformer& image,
             const std::vector<uint32_t>& page, const pixel_box& box) {
    const bool smooth = image.scan->mapping.bilinear;
    for (int32_t y = 0; y < box.height; y++) {
        for (int32_t x = 0; x < box.width; x++) {
            bool unsure;
            const auto expected = sampler.draw(x, y, unsure);
            if (unsure)
                continue;
            uint32_t found = page[size_t(y * box.width + x)];
            if (!expected) {
                ASSERT_EQ(found, 0u) << x << " " << y;
                continue;
            }
            if (image.scan->unpremultiply) {
                // Compared as the loops left it, as far as that can be told.
                const uint32_t opacity = found >> 24;
                rot_premultiply(&found, 1);
                ASSERT_EQ(found >> 24, opacity);
            }
            // Smooth samples go from pixel to pixel in 64 steps and round down on the way.
            const int tolerance = smooth ? 8 : image.scan->unpremultiply ? 2 : 0;
            for (size_t c = image.colour_wanted ? 0 : 3; c < 4; c++) {
                ASSERT_NEAR(int(found >> (8 * c) & 255), std::floor((*expected)[c]), tolerance)
                    << x << " " << y << " channel " << c << " " << image.scan->interior->name;
            }
        }
    }
}

// Draws a random picture through a random matrix and compares it with the plain way.
void draw_at_random(Core& core, uint32_t seed) {
    RandomDrawing any(seed);
    const int32_t width = any.pick(1, 90), height = any.pick(1, 90);
    const bool has_opacity = any.pick(0, 3) == 0;
    const img_buffer picture = random_picture(any.random, width, height, has_opacity);
    const double resolution = any.between(0.5, 2);
    Ref<img_source> source;
    if (any.pick(0, 1))
        source = make_counted<img_memory_source>(picture, resolution, resolution, has_opacity);
    else
        source = make_counted<CopyingSource>(picture, resolution, has_opacity);

    const auto image =
        rot_new(core, source, any.matrix(width / resolution, height / resolution), any.style());
    const pixel_box box = {any.pick(-5, 15), any.pick(-5, 15), any.pick(1, 50), any.pick(1, 50)};
    ASSERT_TRUE(rot_prepare_band(*image, box, any.pick(0, 5) > 0, any.pick(0, 1) ? 75 : 30));
    rot_overlap list(any.pick(0, 1) ? 1 << 30 : any.pick(100, 20000));
    ASSERT_TRUE(list.add(*image) && list.clear());
    const auto page = draw(*image, box, any.pick(0, 2) ? 0 : any.pick(1, 20));
    if (image->scan->mapping.copies)
        return;
    const rot_kernel& kernel = image->scan->kernel;
    compare({image->scan->mapping,
             box,
             picture,
             image->scan->unpremultiply,
             {kernel.weights.begin(), kernel.weights.end()}},
            *image, page, box);
}

// Upright pictures have loops of their own, which have to agree with the others to the byte.
TEST_F(RotTest, DrawsUprightPicturesLikeOthers) {
    constexpr rot_loop box2 = {"", rot_fill_box2}, single = {"", rot_fill_single},
                       bilinear = {"", rot_fill_bilinear};
    for (uint32_t seed = 1; seed <= 300; seed++) {
        RandomDrawing any(seed);
        const img_buffer picture = random_picture(any.random, any.pick(2, 90), 20, false);
        const double scale = std::exp2(any.between(-3, 3));
        const auto source = make_counted<img_memory_source>(picture, 1, 1);
        const rip_image_style styles[] = {{0, 2, 2, 0}, {0, 1, 1, 0}, {1, 1, 1, 0}};
        const int32_t style = any.pick(0, 2);
        const rip_matrix matrix = {any.pick(0, 1) ? scale : -scale, 0, 0, -1.3, 50, 30};
        std::vector<uint32_t> pages[2];
        for (const bool general : {false, true}) {
            const auto image = rot_new(core, source, matrix, styles[style]);
            const pixel_box box = {0, 0, 100, 30};
            rot_span nothing;
            ASSERT_TRUE(rot_prepare_band(*image, box, true, 75) &&
                        rot_next_scanline(*image, 0, 0, 0, nothing));
            if (general)
                image->scan->interior = style == 0 ? &box2 : style == 1 ? &single : &bilinear;
            pages[general] = draw(*image, box, seed % 2 ? 0 : 33);
        }
        ASSERT_EQ(pages[0], pages[1]) << "seed " << seed;
    }
}

TEST_F(RotTest, DrawsAnyPictureThroughAnyMatrix) {
    for (uint32_t seed = 1; seed <= 3000; seed++) {
        SCOPED_TRACE("seed " + std::to_string(seed));
        draw_at_random(core, seed);
        if (HasFatalFailure())
            return;
    }
}

} // namespace

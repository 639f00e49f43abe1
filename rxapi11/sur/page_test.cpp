// Whole pages, from their nodes to the rows that a device gets.
#include "rxapi11/lr/render.h"
#include "rxapi11/rip/compose.h"
#include "rxapi11/sur/passes.h"
#include "rxapi11/sur/reference_test.h"

#include <gtest/gtest.h>

#include <random>

namespace {

struct PageDevice final : pri_device {
    PageDevice(int32_t page_width, int32_t page_height, int32_t samples) {
        width = page_width;
        height = page_height;
        antialias_samples = samples;
    }
    bool begin_page(bool, std::string_view) override { return true; }
    bool write_band(img_buffer band) override {
        for (int32_t r = 0; r < band.rows(); r++)
            pixels.insert(pixels.end(), band.row(r), band.row(r) + width);
        return true;
    }
    bool end_page(bool& again) override {
        again = false;
        return true;
    }
    bool abort_page() override { return true; }

    std::vector<uint32_t> pixels;
};

class PageTest : public testing::Test {
protected:
    Core& core = current_core();
    ~PageTest() override { EXPECT_EQ(core.errors.number, 0) << error_text(core); }

    Ref<const rip_paint> colour(uint8_t r, uint8_t g, uint8_t b, float opacity = 1) {
        rip_paint paint;
        paint.colour = {float(r) / 255, float(g) / 255, float(b) / 255};
        paint.opacity = opacity;
        return rip_intern_paint(core, paint);
    }

    std::vector<uint32_t> render(const rip_node_ref& page, int32_t width, int32_t height,
                                 const sur_options& options = {}, int32_t samples = 0) {
        PageDevice device(width, height, samples);
        const auto list = sur_build_render_list(core, *page, device, options);
        EXPECT_TRUE(list && lr_render_page(core, *list, device, true, "1"));
        return device.pixels;
    }
};

constexpr uint32_t white = 0xFFFFFFFF, blue = 0xFFFF0000; // opacity, blue, green, red

TEST_F(PageTest, CutsOutAlongARectangle) {
    const auto page = rip_page_fill(core, colour(255, 255, 255), false);
    const auto a = rip_page_fill(core, colour(0, 0, 255), false);
    const auto draw = [&](int32_t operation, float opacity) {
        const auto r = rip_node_new_rect({1, 0, 3, 1}, colour(0, 0, 0, opacity), false);
        return render(rip_composite(core, rip_composite(core, a, operation, r, csc_rgb), sur_over,
                                    page, csc_rgb),
                      4, 2);
    };
    using Pixels = std::vector<uint32_t>;
    EXPECT_EQ(draw(sur_in, 1), (Pixels{white, blue, blue, white, white, white, white, white}));
    EXPECT_EQ(draw(sur_out, 1), (Pixels{blue, white, white, blue, blue, blue, blue, blue}));
    const uint32_t pale = 0xFFFFBFBF;
    EXPECT_EQ(draw(sur_in, 0.25f), (Pixels{white, pale, pale, white, white, white, white, white}));
}

// A tree of random compositions of random shapes.
class RandomPage {
public:
    // Smooth pages have soft edges and paints that shine through, and no raster operations.
    RandomPage(Core& core, uint32_t seed, bool smooth = false)
        : core(core), random(seed), smooth(smooth) {}

    static constexpr int32_t width = 60, height = 40;

    rip_node_ref tree(int depth) {
        if (depth == 0 || pick(6) == 0)
            return leaf();
        rip_node_ref source = tree(depth - 1);
        const int32_t operation = pick(2) ? pick(smooth ? sur_xor : sur_r2_white + 1) : pick(3);
        return rip_composite(core, source, operation, tree(depth - 1), csc_none);
    }

private:
    int32_t pick(int32_t count) {
        return std::uniform_int_distribution<int32_t>(0, count - 1)(random);
    }
    float between(float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(random);
    }
    rip_point point() { return {between(-10, width + 10), between(-10, height + 10)}; }

    rip_node_ref leaf() {
        rip_paint description;
        for (float& channel : description.colour)
            channel = float(pick(256)) / 255;
        if (smooth && pick(2))
            description.opacity = between(0, 1);
        if (smooth && pick(4) == 0) {
            description.opacity_kind = rip_paint_kind::blend;
            description.opacity_from = point();
            description.opacity_to = point();
            description.end_opacity = between(0, 1);
        }
        const Ref<const rip_paint> paint = rip_intern_paint(core, description);
        const int32_t kind = pick(8);
        if (kind == 0)
            return rip_page_fill(core, paint, smooth);
        if (kind < 4) {
            const rip_point p = point();
            return rip_node_new_rect({p.x, p.y, p.x + between(0, 50), p.y + between(0, 30)}, paint,
                                     smooth);
        }
        rip_path_builder builder;
        for (int32_t edges = 1 + pick(2); edges > 0; edges--) {
            builder.move_to(point());
            for (int32_t i = 1 + pick(5); i > 0; i--)
                pick(3) ? builder.line_to(point()) : builder.curve_to(point(), point(), point());
            builder.end_edge(pick(2));
        }
        rip_stroke_style style;
        style.draw_style = rip_draw_style(pick(4));
        style.width = between(0.5f, 8);
        style.join = rip_join(pick(3));
        style.cap = rip_cap(pick(3));
        return rip_draw_path(builder.take(), paint, rip_intern_stroke_style(core, style), smooth);
    }

    Core& core;
    std::mt19937 random;
    const bool smooth;
};

// The page as a formula, to find out what went wrong with it.
std::string formula(const rip_node& node) {
    if (node.kind == rip_node_kind::leaf) {
        constexpr const char* names[] = {"fill", "path", "text", "image", "blend", "box"};
        return names[int(node.leaf)];
    }
    return "(" + formula(*node.source) + " " + std::string(rip_op_name(node.operation)) + " " +
           formula(*node.destination) + ")";
}

using reference::Picture;

Picture to_picture(const std::vector<uint32_t>& pixels) {
    Picture picture{RandomPage::width, RandomPage::height};
    for (size_t i = 0; i < pixels.size(); i++) {
        const uint32_t p = pixels[i];
        EXPECT_TRUE(p >> 24 == 0 || p >> 24 == 255);
        picture.pixels[i] = {{uint8_t(p), uint8_t(p >> 8), uint8_t(p >> 16)}, p >> 24 == 255};
    }
    return picture;
}

// Whether an outline runs through the pixels around this one.
bool on_outline(Picture& picture, int32_t column, int32_t row) {
    for (int32_t y = std::max(row - 1, 0); y <= std::min(row + 1, picture.height - 1); y++)
        for (int32_t x = std::max(column - 1, 0); x <= std::min(column + 1, picture.width - 1); x++)
            if (!(picture.at(x, y) == picture.at(column, row)))
                return true;
    return false;
}

TEST_F(PageTest, EqualsThePlainRenderer) {
    constexpr struct {
        const char* name;
        sur_options options;
        bool exact; // clips are cut within pixels, so outlines may come out a pixel wider
    } builds[] = {{"plain", {false, false, false, false}, true},
                  {"without clips", {.find_clips = false}, true},
                  {"optimized", {}, false}};
    for (uint32_t seed = 0; seed < 3000; seed++) {
        const rip_node_ref page = RandomPage(core, seed).tree(int(seed % 6));
        Picture expected = reference::render(core, *page, RandomPage::width, RandomPage::height);
        for (const auto& build : builds) {
            Picture got =
                to_picture(render(page, RandomPage::width, RandomPage::height, build.options));
            for (int32_t row = 0; row < expected.height; row++)
                for (int32_t column = 0; column < expected.width; column++)
                    ASSERT_TRUE(got.at(column, row) == expected.at(column, row) ||
                                (!build.exact && (on_outline(expected, column, row) ||
                                                  on_outline(got, column, row))))
                        << "page " << seed << ", " << build.name << ", column " << column
                        << ", row " << row << "\n"
                        << formula(*page);
        }
    }
}

// The largest difference of a channel, the colours weighed by their opacity.
int difference(uint32_t a, uint32_t b) {
    int largest = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const auto weighed = [shift](uint32_t p) {
            return int(p >> shift & 255) * int(shift < 24 ? p >> 24 : 255) / 255;
        };
        largest = std::max(largest, std::abs(weighed(a) - weighed(b)));
    }
    return largest;
}

TEST_F(PageTest, KeepsSmoothPagesThroughAllPasses) {
    constexpr int32_t width = RandomPage::width, height = RandomPage::height, samples = 4;
    for (uint32_t seed = 0; seed < 1000; seed++) {
        const rip_node_ref page = RandomPage(core, seed, true).tree(int(seed % 5));
        const auto expected = render(page, width, height, {false, false, false, false}, samples);
        const auto got = render(page, width, height, {.find_clips = false}, samples);
        for (size_t i = 0; i < got.size(); i++)
            ASSERT_LE(difference(got[i], expected[i]), 5)
                << "page " << seed << ", pixel " << i << "\n"
                << formula(*page);
    }
}

TEST_F(PageTest, ConvertsPaintsLikePixels) {
    constexpr sur_matrix swap = {0, 0, 1, 0, 0, 0, 0.5, 0, 0,    0.25,
                                 1, 0, 0, 0, 0, 0, 0,   0, 0.75, 0};
    for (uint32_t seed = 0; seed < 200; seed++) {
        const rip_node_ref drawn = RandomPage(core, seed, true).tree(int(seed % 3));
        const rip_node_ref page = rip_node_new_matrix_cmap(
            rip_node_new_matrix_cmap(drawn, swap, false, csc_rgb), swap, false, csc_rgb);
        const auto expected = render(page, 60, 40, {false, false, false, false}, 4);
        const auto got = render(page, 60, 40, {.find_clips = false}, 4);
        for (size_t i = 0; i < got.size(); i++)
            ASSERT_LE(difference(got[i], expected[i]), 8)
                << "page " << seed << ", pixel " << i << "\n"
                << formula(*drawn);
    }
}

// A filter reads rows that are painted after its own, so the page is painted ahead for it.
TEST_F(PageTest, FiltersReadAhead) {
    auto moves_up = make_counted<rip_filter>();
    moves_up->kernel.rows = 5;
    moves_up->kernel.columns = 1;
    moves_up->kernel.coefficients = {0, 0, 0, 0, 1};
    const auto box = rip_node_new_rect({0, 3, 1, 4}, colour(0, 0, 255), false);
    const auto moved = rip_node_new_filter(box, sur_convolution, moves_up);
    const auto page =
        rip_node_new_composite(moved, sur_over, rip_page_fill(core, colour(255, 255, 255), false));
    EXPECT_EQ(render(page, 1, 5), (std::vector<uint32_t>{white, blue, white, white, white}));
}

TEST_F(PageTest, TakesLongChains) {
    rip_node_ref left = rip_page_fill(core, colour(255, 255, 255), false), right = left;
    for (int i = 0; i < 50000; i++) {
        const float x = float(i % 4);
        const auto dot = rip_node_new_rect({x, 0, x + 1, 1}, colour(0, 0, 255), false);
        left = rip_node_new_composite(dot, sur_over, left);
        right = rip_node_new_composite(right, sur_rover, dot);
    }
    for (const auto& page : {left, right})
        EXPECT_EQ(render(page, 5, 1), (std::vector<uint32_t>{blue, blue, blue, blue, white}));
}

} // namespace

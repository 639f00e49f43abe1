// Whole pages, from their nodes to the rows that a device gets.
#include "platform/testing/seed.h"
#include "rxapi11/lr/render.h"
#include "rxapi11/rip/compose.h"
#include "rxapi11/rip/text_draw.h"
#include "rxapi11/rip/text_state.h"
#include "rxapi11/sur/formulas_test.h"
#include "rxapi11/sur/passes.h"
#include "rxapi11/sur/reference_test.h"
#include "rxapi11/trials/memory_source.h"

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

    // The same with everything that pages have: all paints, texts, pictures, conversions and
    // filters.
    rip_node_ref full_tree(int depth) {
        if (depth == 0 || pick(8) == 0)
            return full_leaf();
        if (pick(4) == 0)
            return converted(full_tree(depth - 1));
        rip_node_ref source = full_tree(depth - 1), destination = full_tree(depth - 1);
        constexpr int32_t operations[] = {sur_over, sur_in, sur_out, sur_atop, sur_xor, sur_plusc};
        const int32_t operation = operations[pick(6)];
        if (operation == sur_plusc) // with channels that begin at zero, whatever the colour space
            return rip_node_new_composite(source, sur_plusc, destination);
        return rip_composite(core, source, operation, destination, csc_none);
    }

private:
    int32_t pick(int32_t count) {
        return std::uniform_int_distribution<int32_t>(0, count - 1)(random);
    }
    float between(float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(random);
    }
    rip_point point() { return {between(-10, width + 10), between(-10, height + 10)}; }

    // Where a blend begins and ends. What a pixel has of a steep one depends on where the span ends
    // that it is painted in, so short blends are tried by themselves.
    std::pair<rip_point, rip_point> course() {
        constexpr float shortest = 30;
        const rip_point from = point();
        rip_point to = point();
        while (std::hypot(to.x - from.x, to.y - from.y) < shortest)
            to = point();
        return {from, to};
    }

    rip_rgb any_colour() { return {between(0, 1), between(0, 1), between(0, 1)}; }

    Ref<const rip_paint> full_paint(bool has_edge) {
        rip_paint paint;
        const auto any_kind = [&] {
            const auto kind = rip_paint_kind(pick(4));
            return kind == rip_paint_kind::tile || (kind == rip_paint_kind::edge_blend && !has_edge)
                       ? rip_paint_kind::flat
                       : kind;
        };
        paint.colour_kind = any_kind();
        paint.opacity_kind = any_kind();
        paint.colour = any_colour();
        paint.end_colour = any_colour();
        paint.opacity = pick(2) ? 1 : between(0, 1);
        paint.end_opacity = pick(2) ? 1 : between(0, 1);
        std::tie(paint.colour_from, paint.colour_to) = course();
        std::tie(paint.opacity_from, paint.opacity_to) = course();
        // Opacities often run along the same line, in one direction or the other.
        const int32_t way = pick(4);
        if (way < 2) {
            paint.opacity_from = way == 0 ? paint.colour_from : paint.colour_to;
            paint.opacity_to = way == 0 ? paint.colour_to : paint.colour_from;
        }
        if (has_edge && !paint.edge_blended())
            paint.colour_kind = rip_paint_kind::edge_blend;
        if (!has_edge && pick(6) == 0) {
            paint.colour_kind = paint.opacity_kind = rip_paint_kind::tile;
            paint.tile = tile();
            paint.tile_origin = point();
        }
        return rip_intern_paint(core, paint);
    }

    uint32_t any_pixel() { return uint32_t(random()) | (pick(2) ? 0xFF000000 : 0); }

    Ref<tile_image> tile() {
        auto tile = make_counted<tile_image>();
        tile->width = 1 + pick(9);
        tile->height = 1 + pick(9);
        for (int32_t row = 0; row < tile->height; row++) {
            img_buffer pixels(tile->width, 1);
            std::generate_n(pixels.row(0), tile->width, [&] { return any_pixel(); });
            tile->rows.push_back(std::move(pixels));
        }
        return tile;
    }

    // A shape whose paint changes from its outline to a smaller copy inside.
    rip_node_ref edge_blend() {
        const rip_point centre = point();
        rip_path_builder builder;
        const float size = between(5, 30);
        const int32_t corners = 3 + pick(5);
        for (const float part : {1.0f, between(0, 0.8f)}) {
            for (int32_t i = 0; i <= corners; i++) {
                const float angle = float(i % corners) * 6.2831853f / float(corners);
                const rip_point p = {centre.x + part * size * std::cos(angle),
                                     centre.y + part * size * std::sin(angle)};
                i == 0 ? builder.move_to(p) : builder.line_to(p);
            }
            builder.end_edge(false);
        }
        return rip_node_new_edge_blend_path(builder.take(), full_paint(true), smooth);
    }

    rip_node_ref picture() {
        img_buffer pixels(9, 7);
        std::generate_n(pixels.row(0), 9 * 7, [&] { return any_pixel(); });
        // Rows that hardly leave their row of the picture count as straight from where they begin,
        // so pictures are turned for all to see or not at all.
        const float skew = pick(3) == 0 ? 0 : pick(2) ? between(0.3f, 2) : between(-2, -0.3f);
        const rip_matrix matrix = {between(1, 5),   skew,      skew,
                                   between(-5, -1), point().x, point().y};
        return rip_draw_image(core, make_counted<img_memory_source>(pixels, 1, 1, true), matrix, {},
                              smooth);
    }

    rip_node_ref letters() {
        const rip_point at = point();
        rip_double_point place = {at.x, at.y};
        const double size = between(8, 60);
        const auto text = rip_text_layout(
            core, rip_text_codes(u"moon"), {},
            {*rip_get_std_font(core, pick(8)), {size, 0, 0, -size}, false, {}}, place);
        return rip_draw_text(core, text, full_paint(false), nullptr, smooth);
    }

    rip_node_ref full_leaf() {
        switch (pick(8)) {
        case 0:
            return edge_blend();
        case 1:
            return picture();
        case 2:
            return letters();
        case 3:
            return rip_page_fill(core, full_paint(false), smooth);
        default:
            return shape(full_paint(false));
        }
    }

    rip_node_ref converted(rip_node_ref node) {
        if (pick(3) == 0) {
            auto blur = make_counted<rip_filter>();
            blur->kernel.rows = blur->kernel.columns = 3;
            blur->kernel.coefficients = {0.05, 0.1, 0.05, 0.1, 0.3, 0.2, 0.05, 0.1, 0.05};
            blur->kernel.premultiplied = true;
            return rip_node_new_filter(std::move(node), sur_convolution, blur);
        }
        if (pick(2)) {
            // One map a page: some enlarge what was rounded before them.
            constexpr int32_t last_of_three_channels = 15;
            if (std::exchange(mapped, true))
                return node;
            auto map = csc_standard_map(core, csc_rgb, 1 + pick(last_of_three_channels));
            return rip_node_new_cmap(core, std::move(node), std::move(map), pick(2));
        }
        // Means of the channels enlarge nothing. A matrix may also bring its own colour.
        sur_matrix matrix{};
        const float most = pick(4) ? 1 : 0;
        for (size_t row = 0; row < 3; row++) {
            const float first = between(0, most), second = between(0, most - first);
            matrix[row * 5 + row] = first;
            matrix[row * 5 + (row + 1) % 3] = second;
            matrix[row * 5 + 4] = most > 0 ? 1 - first - second : between(0, 1);
        }
        matrix[18] = pick(2) ? 1 : between(0, 1);
        return rip_node_new_matrix_cmap(std::move(node), matrix, false, csc_rgb);
    }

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
        return pick(8) == 0 ? rip_page_fill(core, paint, smooth) : shape(paint);
    }

    rip_node_ref shape(const Ref<const rip_paint>& paint) {
        if (pick(7) < 3) {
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
    bool mapped = false;
};

// The page as a formula, to find out what went wrong with it.
std::string formula(const rip_node& node) {
    if (node.kind == rip_node_kind::leaf) {
        constexpr const char* names[] = {"fill", "path", "text", "image", "blend", "box"};
        return names[int(node.leaf)];
    }
    if (node.kind == rip_node_kind::conversion)
        return (node.matrix ? "matrix" : node.map ? "map" : "filter") + formula(*node.source);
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

// Pages with everything on them, in all colour spaces and with both kinds of edges.
TEST_F(PageTest, FollowsTheFormulas) {
    constexpr int32_t width = RandomPage::width, height = RandomPage::height;
    // Roundings of several steps, some of them enlarged by a colour map. What an outline covers of
    // a pixel also depends a little on where its shape is cut off.
    constexpr int most = 12, most_on_edges = 32;
    constexpr uint32_t count = 400;
    const uint32_t first = platform::TestSeed() * count;
    for (uint32_t seed = first; seed < first + count; seed++) {
        const bool smooth = seed % 2;
        const int32_t samples = smooth ? 4 : 0;
        const rip_node_ref page = RandomPage(core, seed, smooth).full_tree(int(seed % 5));
        const auto expected =
            formulas::draw(core, page, width, height, [&](const rip_node_ref& node) {
                return render(node, width, height, {false, false, false, false}, samples);
            });
        // Clips cut each leaf by itself, which shows at their soft edges. Without smooth edges what
        // they leave may be a pixel wider, also where a shape has a crack.
        for (const bool clips : {false, smooth}) {
            const auto got = render(page, width, height, {.find_clips = clips}, samples);
            expected.each([&](int32_t x, int32_t y, size_t i) {
                const int32_t border = expected.border;
                if (HasFailure() || x < border || y < border || x >= width - border ||
                    y >= height - border || (clips && expected.edges[i]))
                    return;
                const int tolerance = expected.edges[i] ? most_on_edges : most;
                for (int k = 0; k < 4; k++) {
                    const double opacity = got[i] >> 24;
                    const double value =
                        k == 3 ? opacity : (got[i] >> (8 * k) & 255) * opacity / 255;
                    double least = expected.pixels[i][size_t(k)] * 255, greatest = least;
                    if (expected.edges[i] > 1)
                        expected.around(x, y, [&](size_t j) {
                            least = std::min(least, expected.pixels[j][size_t(k)] * 255);
                            greatest = std::max(greatest, expected.pixels[j][size_t(k)] * 255);
                        });
                    EXPECT_TRUE(value >= least - tolerance && value <= greatest + tolerance)
                        << value << ", not " << least << " to " << greatest << "\npage " << seed
                        << (clips ? " with clips" : "") << ", column " << x << ", row " << y
                        << ", channel " << k << "\n"
                        << formula(*page);
                }
            });
            if (HasFailure())
                return;
        }
    }
}

// Blends of any length have at each pixel a colour that they have within two pixels.
TEST_F(PageTest, BlendsFollowTheirLine) {
    std::mt19937 random(platform::TestSeed());
    const auto between = [&](float low, float high) {
        return std::uniform_real_distribution<float>(low, high)(random);
    };
    constexpr int32_t width = 40, height = 12;
    for (int i = 0; i < 2000; i++) {
        rip_paint paint;
        paint.colour_kind = rip_paint_kind::blend;
        paint.end_colour = {1, 1, 1};
        const float length = std::exp(between(-5, 5)), angle = between(0, 6.3f);
        const rip_point from = {between(-5, 45), between(-5, 15)};
        const rip_point to = {from.x + length * std::cos(angle), from.y + length * std::sin(angle)};
        paint.colour_from = from;
        paint.colour_to = to;
        const auto got =
            render(rip_page_fill(core, rip_intern_paint(core, paint), false), width, height);
        const double dx = double(to.x) - from.x, dy = double(to.y) - from.y;
        for (int32_t y = 0; y < height; y++)
            for (int32_t x = 0; x < width; x++) {
                const double there =
                    ((x + 0.5 - from.x) * dx + (y + 0.5 - from.y) * dy) / (dx * dx + dy * dy);
                const double pixel = std::hypot(dx, dy) / (dx * dx + dy * dy);
                const int value = got[size_t(y * width + x)] & 255;
                ASSERT_GE(value, std::clamp(there - 1.6 * pixel, 0.0, 1.0) * 255 - 3)
                    << from.x << "," << from.y << " " << to.x << "," << to.y << " at " << x << ","
                    << y;
                ASSERT_LE(value, std::clamp(there + 1.6 * pixel, 0.0, 1.0) * 255 + 3)
                    << from.x << "," << from.y << " " << to.x << "," << to.y << " at " << x << ","
                    << y;
            }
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

// Soft edges of clips: the shape counts once, however often it covers a pixel, and what a filter
// makes is cut like everything else.
TEST_F(PageTest, ClipsHaveSoftEdges) {
    const auto window = rip_node_new_rect({1.5f, 0, 3, 1}, colour(0, 0, 0), true);
    rip_path_builder builder;
    for (int twice = 0; twice < 2; twice++) {
        builder.move_to({-5, -5});
        for (const rip_point p : {rip_point{9, -5}, {9, 9}, {-5, 9}, {-5, -5}})
            builder.line_to(p);
        builder.end_edge(false);
    }
    const auto path = builder.take();
    const auto shape = [&](rip_draw_style draw_style, float opacity) {
        rip_stroke_style style;
        style.draw_style = draw_style;
        return rip_node_new_path(path, colour(0, 0, 255, opacity),
                                 rip_intern_stroke_style(core, style), true);
    };
    auto blur = make_counted<rip_filter>();
    blur->kernel.rows = 1;
    blur->kernel.columns = 3;
    blur->kernel.coefficients = {0.25, 0.5, 0.25};
    blur->kernel.premultiplied = true;
    const auto blurred =
        rip_node_new_filter(rip_page_fill(core, colour(0, 0, 255), true), sur_convolution, blur);
    const struct {
        rip_node_ref drawing;
        int edge, inside; // opacities
    } cases[] = {{shape(rip_draw_style::nonzero_winding, 1), 128, 255},
                 {shape(rip_draw_style::winding_counting, 0.5f), 112, 191},
                 {blurred, 128, 255}};
    for (const auto& c : cases) {
        const auto got =
            render(rip_composite(core, c.drawing, sur_in, window, csc_none), 4, 1, {}, 4);
        const int expected[] = {0, c.edge, c.inside, 0};
        for (size_t x = 0; x < 4; x++)
            EXPECT_NEAR(int(got[x] >> 24), expected[x], 2) << x << " " << formula(*c.drawing);
    }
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

// Blends, tiles, filters and raster operations, in jobs and through the public functions.
#include "rxapi11/rxapi11.h"

#include <gmock/gmock.h>

#include <cstring>

using testing::Each;
using testing::ElementsAre;

namespace {

using Row = std::vector<uint32_t>; // 0xAABBGGRR

int read_rest(void* buffer, int, int count, void* user) {
    auto& text = *static_cast<std::string_view*>(user);
    const size_t size = std::min(size_t(count), text.size());
    std::memcpy(buffer, text.data(), size);
    text.remove_prefix(size);
    return int(size);
}

class Effects : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(RX_init(0)); }
    void TearDown() override {
        EXPECT_TRUE(RX_close_device());
        RX_exit();
    }

    // A page of pixels that are one unit wide; y goes up.
    void open(int width, int height) {
        pixels.assign(size_t(width * height), 0);
        image = {width, height, 1, 1, 3, 8, 4 * width, 1, "RGB", pixels.data()};
        RX_set_render_color_space("device");
        RX_set_dev_param("antialias", nullptr, 0);
        ASSERT_TRUE(RX_device("memory_image", &image, 0, 0, width, height)) << RX_error();
    }
    Row row(int y) const {
        const auto first = pixels.begin() + ptrdiff_t(y) * image.width;
        return {first, first + image.width};
    }

    // Runs a page and answers "ok" or what went wrong.
    std::string run(int width, int height, const std::string& script) {
        open(width, height);
        const std::string text = "#[document 0 0 " + std::to_string(width) + " " +
                                 std::to_string(height) + "\n#[page\n" + script +
                                 "\n#]page\n#]document\n";
        std::string_view rest = text;
        const std::string result = RX_parse(read_rest, nullptr, &rest, 0) ? "ok"
                                   : RX_error()                           ? RX_error()
                                                                          : "?";
        RX_clear_error();
        return result;
    }
    static RX_Gob* fill(double r, double g, double b) {
        RX_gc_color_flat(r, g, b);
        return RX_page_fill();
    }
    static RX_Gob* rectangle(double x, double y, double width, double height) {
        RX_rect(x, y, width, height);
        return RX_path();
    }

    std::vector<uint32_t> pixels;
    RX_MemoryImage image{};
};

constexpr uint32_t black = 0xFF000000, white = 0xFFFFFFFF, red = 0xFF0000FF;

} // namespace

// Column i shows what operation i makes of 0xCC, 0xF0 and 0xAA, which is i.
TEST_F(Effects, CalculateAllRasterOperations) {
    ASSERT_EQ(run(256, 1,
                  "static s, p, d, i;"
                  "gc(0.8,0.8,0.8); s = page_fill(); gc(240/255.0,240/255.0,240/255.0);"
                  "p = page_fill(); gc(170/255.0,170/255.0,170/255.0); d = page_fill();"
                  "for (i = 0; i < 256; ++i) {"
                  "    rect(i, 0, 1, 1);"
                  "    page := composite_ternary(i, s, p, d) in path();"
                  "}"),
              "ok");
    for (uint32_t i = 0; i < 256; i++)
        EXPECT_EQ(pixels[i], i * 0x10101 | black) << i;

    open(256, 1);
    RX_Gob* page = fill(1, 1, 1);
    for (int i = 0; i < 256; i++) {
        const double s = 0xCC / 255.0, p = 0xF0 / 255.0, d = 0xAA / 255.0;
        RX_Gob* made =
            RX_composite_ternary(i << 16 | 0x1234, fill(s, s, s), fill(p, p, p), fill(d, d, d));
        page = RX_over(RX_in(made, rectangle(i, 0, 1, 1)), page);
    }
    ASSERT_TRUE(RX_render(page)) << RX_error();
    for (uint32_t i = 0; i < 256; i++)
        EXPECT_EQ(pixels[i], i * 0x10101 | black) << i;

    // Only what an operation needs has to be there.
    RX_Gob* source = fill(1, 0, 0);
    EXPECT_EQ(RX_composite_ternary(0xAA0029, nullptr, nullptr, source), source);
    EXPECT_EQ(RX_composite_ternary(0xCC0020, nullptr, nullptr, source), nullptr);
    EXPECT_FALSE(RX_errored());
}

TEST_F(Effects, FindRasterOperationsByNameAndCode) {
    const std::string drawables =
        "static s, d; gc(1,0,0); s = page_fill(); gc(0,0,0); d = page_fill();";
    for (const char* operation : {"\"SRCCOPY\"", "\"S\"", "204", "13369376", "0xCC0020"}) {
        EXPECT_EQ(run(1, 1, drawables + "page = composite_ternary(" + operation + ",s,d,d);"),
                  "ok");
        EXPECT_EQ(pixels[0], red) << operation;
    }
    EXPECT_THAT(run(1, 1, drawables + "composite_ternary(\"srccopy\",s,d,d);"),
                testing::HasSubstr("There is no raster operation \"srccopy\""));
    // The destination alone lies on black.
    EXPECT_EQ(
        run(2, 1, "rect(0,0,1,1); gc(1,0,0); page = composite_ternary(\"D\",page,page,path());"),
        "ok");
    EXPECT_THAT(row(0), ElementsAre(red, black));
}

TEST_F(Effects, PaintWithTiles) {
    ASSERT_EQ(run(5, 5,
                  "new_tile(2,2); gc_color(1,0,0); static b; b = page_fill();"
                  "gc_color(0,0,0); rect(0,0,1,1); static q;"
                  "q = render_tile(draw(path()) over b); gc_color(q,0,0); page = page_fill();"),
              "ok");
    for (int y = 0; y < 5; y++)
        EXPECT_EQ(row(y), y % 2 ? Row(5, red) : (Row{black, red, black, red, black})) << y;

    // A tile brings its own opacity; where nothing was drawn, the page shows.
    open(5, 1);
    RX_Gob* page = fill(0, 0, 0);
    ASSERT_TRUE(RX_new_tile(2, 1));
    RX_gc_color_flat(1, 0, 0);
    tile_image* tile = RX_render_tile(rectangle(0, 0, 1, 1));
    ASSERT_TRUE(tile) << RX_error();
    ASSERT_TRUE(RX_gc_tile(tile, 1, 0));
    EXPECT_TRUE(RX_drop_tile(tile));
    ASSERT_TRUE(RX_render(RX_over(RX_page_fill(), page))) << RX_error();
    EXPECT_THAT(row(0), ElementsAre(black, red, black, red, black));

    RX_gc_opacity_flat(1);
    RX_Gob* gob = fill(0, 0, 0);
    EXPECT_EQ(RX_render_tile(gob), nullptr);
    EXPECT_EQ(RX_error_num(), 1202011);
    RX_clear_error();
    EXPECT_TRUE(RX_dec_ref_gob(gob));
    EXPECT_FALSE(RX_new_tile(0, 0));
    EXPECT_EQ(RX_error_num(), 1301041);
    RX_clear_error();
    // A tile that cannot be rendered ends too.
    ASSERT_TRUE(RX_new_tile(2, 1));
    EXPECT_EQ(RX_render_tile(RX_gradient(fill(0, 0, 0), 0, 0, nullptr, 1, 15, 1)), nullptr);
    EXPECT_EQ(RX_error_num(), 1202005);
    RX_clear_error();
    EXPECT_TRUE(RX_gc_restore() == 0 && RX_error_num() == 901003);
    RX_clear_error();
}

TEST_F(Effects, BlendAlongLinesAndEdges) {
    ASSERT_EQ(run(8, 1, "gc(0,0,0, 0,0, 1,1,1, 8,0); page = page_fill();"), "ok");
    EXPECT_THAT(row(0), ElementsAre(0xFF101010, 0xFF303030, 0xFF505050, 0xFF707070, 0xFF8F8F8F,
                                    0xFFAFAFAF, 0xFFCFCFCF, 0xFFEFEFEF));
    // Black shows through more and more.
    ASSERT_EQ(run(4, 1, "gc(0,0,0); go(0,0,0, 1,4,0); page := page_fill();"), "ok");
    EXPECT_THAT(row(0), ElementsAre(0xFFDFDFDF, 0xFF9F9F9F, 0xFF606060, 0xFF202020));
    ASSERT_EQ(run(8, 2,
                  "gc(1,0,0, 0,0,1); move(0,0); line(0,2); move(8,0); line(8,2);"
                  "page = draw(path());"),
              "ok");
    EXPECT_THAT(row(1), ElementsAre(0xFF1000EF, 0xFF3000CF, 0xFF5000AF, 0xFF70008F, 0xFF8F0070,
                                    0xFFAF0050, 0xFFCF0030, 0xFFEF0010));
}

TEST_F(Effects, FilterTheirSurroundings) {
    const auto draw = [&](const char* script) {
        return run(5, 3,
                   std::string("gc(0,0,0); page = page_fill(); gc(1,1,1); rect(2,1,1,1);"
                               "page := draw(path());") +
                       script);
    };
    const uint32_t ninth = 0xFF1C1C1C, quarter = 0xFF404040, half = 0xFF808080;
    ASSERT_EQ(draw("page = convolve(page, [array 1,1,1, 1,1,1, 1,1,1], 1);"), "ok");
    EXPECT_THAT(row(0), ElementsAre(black, ninth, ninth, ninth, black));
    EXPECT_EQ(row(0), row(1));

    // The same kernel as a function, a table with positions, and on one channel only.
    for (const char* kernel :
         {"page = convolve(page, [func(x, y, v) {return y == 0 ? v[x == 0] : 0;}], [array 1,2], "
          "1);",
          "page = convolve(page, [struct x=[array -1,0,1], y=[array 0,0,0], f=[array 0,0,0, 1,2,1,"
          "0,0,0]], 1);"}) {
        ASSERT_EQ(draw(kernel), "ok");
        EXPECT_THAT(row(1), ElementsAre(black, quarter, half, quarter, black)) << kernel;
        EXPECT_THAT(row(0), Each(black));
    }
    ASSERT_EQ(draw("page = convolve(page, [array 0,0,0, 1,2,1, 0,0,0], 1, [set 0]);"), "ok");
    EXPECT_THAT(row(1), ElementsAre(black, 0xFF000040, 0xFFFFFF80, 0xFF000040, black));

    // Strong edges become stronger; here they are as strong as can be.
    ASSERT_EQ(draw("page = unsharp_mask(page, 1, 1, 1);"), "ok");
    EXPECT_THAT(row(1), ElementsAre(black, black, white, black, black));
    ASSERT_EQ(draw("page = cmap(gradient(page, 1), [array 1,0,0,0,0, 0,1,0,0,0, 0,0,1,0,0,"
                   "0,0,0,0,1]);"),
              "ok");
    EXPECT_THAT(row(1), ElementsAre(black, white, white, white, black));
    EXPECT_THAT(row(0), ElementsAre(black, black, white, black, black));
}

// A map that makes no opacity leaves it as it is, and what has no opacity has no colour either.
TEST_F(Effects, ConvertPixelsThatShineThrough) {
    ASSERT_EQ(
        run(2, 1,
            "static swap(u, i, o) { o[0] = i[2]; o[1] = i[1]; o[2] = i[0]; } auto half;"
            "gc(1,0,0); go(0.5); half = page_fill(); half = half over half;"
            "gc(0,0,0); go(1); page = page_fill();"
            "page = cmap(half, make_cmap(\"RGB\", NULL, \"RGB\", NULL, swap, 0), 1) over page;"),
        "ok");
    EXPECT_NEAR(int(row(0)[0] >> 16 & 255), 191, 2);

    ASSERT_EQ(run(2, 1,
                  "auto two; gc(0,0,0); rect(1,0,1,1); two = draw(path()); two = two over two;"
                  "gc(1,0,0); page = cmap(page_fill() out two, [array 1,0,0,0,0, 0,1,0,0,0,"
                  "0,0,1,0,0, 0,0,0,0,1]);"),
              "ok");
    EXPECT_THAT(row(0), ElementsAre(0xFF0000FF, black));

    // The colour may come from the map alone.
    ASSERT_EQ(run(2, 1,
                  "page = cmap(page_fill(), [array 0,0,0,0,1, 0,0,0,0,0, 0,0,0,0,0,"
                  "0,0,0,1,0]);"),
              "ok");
    EXPECT_THAT(row(0), Each(0xFF0000FF));
}

TEST_F(Effects, TellWhatIsWrongWithAFilter) {
    constexpr struct {
        const char* call;
        const char* message;
    } scripts[] = {
        {"convolve(page, [array 1], 0);", "radius of a filter must be above 0"},
        {"convolve(page, [array 1,2,3,4,5,6,7,8], 1);", "must be square"},
        {"convolve(page, [struct x=[array -1,-1,-1], y=[array 0], f=[array 1,1,1]], 1);",
         "array \"x\" are equal too often"},
        {"convolve(page, [struct x=[array 2], y=[array 0], f=[array 1]], 1);",
         "array \"x\" must have numbers from -1 to 1"},
        {"convolve(page, [array 1], 1, [set 4]);", "A channel must be 0 to 3"},
        {"convolve(page, [func(x, y, v) {fail(\"no kernel\");}], NULL, 1);", "no kernel"},
        {"convolve(page, [func(x, y, v) {return \"\";}], NULL, 1);",
         "function must answer a number"},
        {"unsharp_mask(page, 1, 1, 1, 0);", "limits"},
        {"gradient(page, [array [array 1,2,3,4,5]], 1);", "must be square"},
        {"page = gradient(page, 1);", "without a colour map"},
        {"render_tile(page);", "No tile is being drawn"},
        {"make_cmap(\"RGB\", NULL, \"RGB\", NULL, [func(u, i, o) {fail(\"no colour\");}], 0);",
         "no colour"},
        {"scale(1, 0); convolve(page, [array 1], 1);", "presses"},
    };
    for (const auto& script : scripts)
        EXPECT_THAT(run(2, 2, script.call), testing::HasSubstr(script.message)) << script.call;

    open(2, 2);
    const double numbers[16] = {};
    const auto error = [](RX_Gob* gob) {
        EXPECT_EQ(gob, nullptr);
        const int number = RX_error_num();
        RX_clear_error();
        return number;
    };
    const auto page = [] { return fill(0, 0, 0); };
    EXPECT_EQ(error(RX_gradient(page(), 0, 3, numbers, 1, 15, 1)), 1201026);
    EXPECT_EQ(error(RX_gradient(page(), 1, 1, numbers, 1, 15, 1)), 1201027);
    EXPECT_EQ(error(RX_gradient(page(), 0, 0, nullptr, 0, 15, 1)), 1201028);
    EXPECT_EQ(error(RX_gradient(page(), 0, 0, nullptr, 1, 16, 1)), 1201029);
    EXPECT_EQ(error(RX_convolve_regular_table(page(), 1, nullptr, 0, 1, 1, 15, 1)), 1201032);
    EXPECT_EQ(error(RX_convolve_regular_table(page(), 1, numbers, 0, 0, 1, 15, 1)), 1201030);
    EXPECT_EQ(
        error(RX_convolve_general_table(page(), 4, 1, numbers, numbers, numbers, 0, 1, 1, 15, 1)),
        1201045);
    EXPECT_EQ(error(RX_unsharp_mask(page(), 1, 1, 0, 0, 0, 15, 1)), 1201038);
    const auto refuse = [](double, double, void*, double*) { return 0; };
    EXPECT_EQ(error(RX_convolve_func(page(), refuse, nullptr, 0, 1, 1, 15, 1)), 1202006);
    RX_Gob* drawn = page();
    EXPECT_EQ(RX_convolve_regular_table(drawn, 1, numbers, 0, 0.1, 1, 15, 1), drawn);
    RX_dec_ref_gob(drawn);
}

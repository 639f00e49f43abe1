// Jobs as albums write them: many pages, many copies of a picture, pictures inside the text.
#include "rxapi11/trials/canvas_test.h"

#include <ctime>
#include <sys/resource.h>

namespace {

using LongJobs = trials::Canvas;

int64_t bytes_in_pool() {
    RX_status(0); // another detail, else the text is a second old
    const std::string status = RX_status(8);
    constexpr std::string_view label = "requested:";
    return std::stoll(status.substr(status.find(label) + label.size()));
}

TEST_F(LongJobs, FreeTheirColourAdjustments) {
    const auto bytes_after = [&](int jobs, int pages, const char* section) {
        const std::string adjustment = "static weight = alloc(200000); static same(u, i, o) { o[0] "
                                       "= i[2]; o[1] = i[1]; o[2] = i[0]; }"
                                       "auto map; map = make_cmap(\"RGB\", NULL, \"RGB\", NULL, "
                                       "same, 0); static kept; kept = map;\n";
        const bool in_document = section == std::string_view("document");
        const bool in_subpage = section == std::string_view("subpage");
        std::string job = "#[document 0 0 60 40\n" + (in_document ? adjustment : "");
        for (int i = 0; i < pages; i++) {
            const std::string drawing =
                (in_document ? "" : adjustment) + "gc(1,0,0); page = cmap(page_fill(), kept, 1);\n";
            job +=
                "#[page\n" +
                (in_subpage ? "#[subpage\n" + drawing + "#]subpage\npage = subpage;\n" : drawing) +
                "#]page\n";
        }
        for (int i = 0; i < jobs; i++) {
            EXPECT_EQ(run_job(job + "#]document\n"), "");
            EXPECT_EQ(pixels[0], 0xFFFF0000);
        }
        return bytes_in_pool();
    };
    for (const char* section : {"page", "subpage", "document"}) {
        const int64_t few = bytes_after(2, 3, section);
        EXPECT_LT(bytes_after(1, 30, section) - few, 1000000) << section;
        EXPECT_LT(bytes_after(30, 1, section) - few, 1000000) << section;
    }
}

// Numbers that no page can mean, from a script that went wrong.
TEST_F(LongJobs, SurviveWildNumbers) {
    const char* const pages[] = {
        "m(5,5); line(1e39,20); line(20,30); fe(); page := p();",
        "m(5,5); c(1e39,20, -1e39,5, 1e39,1e39); fe(); page := p();",
        "gc_draw_style(\"stroked\"); gc_stroke_width(1e38); m(5,5); line(50,30); page := p();",
        "gc_draw_style(\"stroked\"); gc_stroke_width(1e39); gc_dash(0, 1, 1); m(5,5); line(50,30); "
        "page := p();",
        "gc(1,0,0, 0,0,1); m(5,5); line(1e39,20); line(20,30); fe(); m(9,9); line(1e39,20); "
        "line(19,20); fe(); page := p();",
        "gc_font(SerifItalic, -1e10); m(4,24); page := t(\"Ahoi\");",
        "gc_font(SerifItalic, 1e30); m(4,24); page := t(\"Ahoi\");",
        "m(5,5); line(1e30,20); line(20,30); fe(); page = page_fill() in p();",
    };
    for (const bool smooth : {false, true})
        for (const std::string page : pages) {
            const std::string begin =
                smooth ? "gc_set_antialiasing(1);" : "gc_set_antialiasing(0);";
            draw(begin + "gc(0,0,0);" + page); // an error or a picture
            EXPECT_EQ(draw(begin + "gc(1,0,0); page = page_fill();"), "") << page;
            EXPECT_EQ(pixels[0], 0xFF0000FF);
        }
}

TEST_F(LongJobs, DashLinesOfAnyLength) {
    const auto line = [&](const char* length) {
        EXPECT_EQ(draw("gc(1,1,1); page = page_fill(); gc(0,0,0); gc_draw_style(\"stroked\");"
                       "gc_stroke_width(3); gc_dash(0, 3, 5); m(-" +
                       std::string(length) + ", 20); line(" + length + ", 20); page := p();"),
                  "");
        return std::vector(pixels.begin() + 20 * trials::page_width,
                           pixels.begin() + 21 * trials::page_width);
    };
    // All of these lengths are whole numbers of dashes, and floats.
    const auto expected = line("80");
    EXPECT_NE(expected[0], expected[4]);
    EXPECT_EQ(line("8388608"), expected);
    EXPECT_EQ(line("1099511627776"), expected);
}

std::string place(const std::string& picture, double x, double y, double scale) {
    return "sx(); translate(" + std::to_string(x) + ", " + std::to_string(y) + "); scale(" +
           std::to_string(scale) + ", " + std::to_string(scale) + "); page := d(" + picture +
           "); rx();\n";
}

// No more than a few files can be opened while it is in scope.
class FewDescriptors {
public:
    FewDescriptors() {
        getrlimit(RLIMIT_NOFILE, &before);
        const int first_free = dup(0);
        close(first_free);
        const rlimit limit = {rlim_t(first_free) + 2, before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &limit);
    }
    ~FewDescriptors() { setrlimit(RLIMIT_NOFILE, &before); }

private:
    rlimit before;
};

const char* const blend = "gc(1,0,0, 0,0, 0,0.5,1, 60,40); page = page_fill();";

TEST_F(LongJobs, DecodeAPictureOnceForAllItsCopies) {
    const std::string picture = "image(\"" + make_picture("png", "leaf.png", 20, blend) + "\")";
    const auto seconds = [&](int copies) {
        std::string page;
        for (int i = 0; i < copies; i++)
            page += place(picture, i % 30 * 12, i / 30 * 8, 0.2 - i % 3 * 0.06);
        const std::clock_t start = std::clock();
        EXPECT_EQ(draw(page, 360, 160), "");
        return double(std::clock() - start);
    };
    const double once = seconds(1);
    const std::vector<uint32_t> alone = pixels;
    EXPECT_LT(seconds(600), 40 * once);
    for (size_t y = 152; y < 160; y++)
        for (size_t x = 0; x < 12; x++)
            ASSERT_LE(difference(pixels[y * 360 + x], alone[y * 360 + x]), 1) << x << " " << y;
}

TEST_F(LongJobs, DrawSharedCopiesOfAllSizesAsSingleOnes) {
    const std::string picture = "image(\"" + make_picture("jfif", "photo.jpg", 7, blend) + "\")";
    const std::string small = "rotate(0.1);" + place(picture, 10, 4, 0.3) + "rotate(-0.1);";
    ASSERT_EQ(draw(small, 300, 130), "");
    const std::vector<uint32_t> alone = pixels;
    ASSERT_EQ(draw(small + place(picture, 100, 0, 3), 300, 130), "");
    for (size_t y = 115; y < 123; y++)
        for (size_t x = 12; x < 24; x++)
            ASSERT_LE(difference(pixels[y * 300 + x], alone[y * 300 + x]), 3) << x << " " << y;
}

// Copies in different colour spaces share no pixels, but their file.
TEST_F(LongJobs, OpenAFileOnce) {
    const std::string file = make_picture("png", "leaf.png", 2, blend);
    std::string page;
    int x = 0;
    for (const char* space : {"RGB", "sRGB", "RGB_709", "RGB_linear", "RGB_NIF", "RGB_709_22"})
        page += place("image(\"" + file + "\", \"" + space + "\")", 10 * x++, 0, 1.0 / 6);
    ASSERT_EQ(draw(page), "");
    const std::vector<uint32_t> expected = pixels;
    const FewDescriptors few;
    EXPECT_EQ(draw(page), "");
    EXPECT_TRUE(pixels == expected);
}

TEST_F(LongJobs, KeepTheBytesOfEmbeddedPictures) {
    const auto embed = [&](const char* device, const char* colour) {
        const std::string bytes =
            read(make_picture(device, "made", 1, std::string(colour) + "page = page_fill();"));
        return "load_local_file(\"photo\", read_data, read_data_init());\n#data " +
               std::to_string(bytes.size()) + "\n*" + bytes + "\n#end_data\n";
    };
    for (const char* device : {"png", "jfif", "tiff", "bmp"}) {
        const std::string page = embed(device, "gc(0,0,0);") + "page := d(image(\"photo\"));\n" +
                                 embed(device, "gc(1,1,1);") + place("image(\"photo\")", 30, 0, 1) +
                                 "delete_local_file(\"photo\");";
        ASSERT_EQ(draw(page), "") << device;
        EXPECT_LE(difference(pixels[10], 0xFF000000), 1) << device;
        EXPECT_LE(difference(pixels[50], 0xFFFFFFFF), 1) << device;
    }
}

TEST_F(LongJobs, WriteAllCharacters) {
    const auto said = [&](const std::string& expression) {
        const std::string error = draw("fail(string(" + expression + "));");
        return error.substr(error.rfind(' ') + 1);
    };
    EXPECT_EQ(said("utf([array 65, 0x1F600, 0xD83D, 0xDE01], \"Unicode\")"), "A😀😁");
    EXPECT_EQ(said("utf([array 1], [array 0, 0x1F600])"), "😀");
    EXPECT_EQ(draw("gc_font(load_font(\"[font]DejaVu Sans\"), 10);"
                   "auto face = char_metrics(0x1F600).set_dx;"
                   "if (face == char_metrics(NULL).set_dx || face != char_metrics(\"😀\").set_dx) "
                   "fail(\"no face\");"),
              "");
    for (const std::string face : {"MS Gothic", "ＭＳ 明朝", "@MS PGothic", "SimSun", "PMingLiU"}) {
        fh_font* font = RX_load_font(("[font]" + face).c_str(), nullptr);
        ASSERT_TRUE(font) << face;
        EXPECT_EQ(RX_next_char(font, U'漢' - 1), int(U'漢')) << face;
        RX_close_font(font);
    }
}

} // namespace

// Pictures in jobs: data that scripts supply, and what scripts are told of a picture.
#include "rxapi11/rxapi11.h"

#include <gtest/gtest.h>

#include <cstring>
#include <string>

namespace {

// Draws a picture of 2 by 2 pixels and answers its rows in hexadecimal, a byte a pixel when it is
// grey. Or the error's text without its place.
std::string draw(const std::string& script) {
    uint32_t pixels[2][2] = {};
    RX_MemoryImage image = {2, 2, 1, 1, 3, 8, 8, RX_ALPHA_STRAIGHT, "RGB", pixels};
    RX_set_render_color_space("RGB");
    EXPECT_TRUE(RX_device("memory_image", &image, 0, 0, 2, 2));
    const std::string job =
        "#[document 0 0 2 2\n#[page\nauto pieces, at = 0;\n"
        "static next(list) { auto i; i = list[0]; list[0] = i + 1; return list[i]; }\n" +
        script + "\n#]page\n#]document\n";
    struct Text {
        const std::string& text;
        size_t at = 0;
    } reader{job};
    const auto read = [](void* buffer, int, int count, void* user) {
        Text& from = *static_cast<Text*>(user);
        const size_t size = std::min(size_t(count), from.text.size() - from.at);
        std::memcpy(buffer, from.text.data() + from.at, size);
        from.at += size;
        return int(size);
    };
    const int complete = RX_parse(
        read, [](char*, int, void*) { return 0; }, &reader, 0);
    std::string result;
    if (!complete) {
        result = RX_error() ? RX_error() : "no error";
        result = result.substr(result.rfind(": ") == result.npos ? 0 : result.rfind(": ") + 2);
    }
    RX_clear_error();
    RX_close_device();
    for (size_t i = 0; complete && i < 4; i++) {
        const uint32_t p = pixels[i / 2][i % 2];
        const bool grey =
            (p & 255) == (p >> 8 & 255) && (p & 255) == (p >> 16 & 255) && p >> 24 == 255;
        char text[12];
        std::snprintf(text, sizeof(text), grey ? "%02X " : "%08X ", grey ? p & 255 : p);
        result += text;
    }
    return result;
}

// The pieces are a script's array; its first element counts them.
std::string load(const std::string& arguments, const std::string& pieces) {
    return draw("page := draw(load_image(2, 2, 1, 1, " + arguments + ", next, array(1, " + pieces +
                ")));");
}

} // namespace

TEST(JobImages, DataOfAllCodings) {
    const struct {
        const char* arguments;
        const char* pieces;
        const char* result;
    } cases[] = {
        {"\"none\", 1, 8, \"\", \"RGB\"", "\"ABCD\", NULL", "41 42 43 44 "},
        {"\"none\", 1, 8, \"\", \"RGB\"", "\"A\", \"BCD\", NULL", "41 42 43 44 "},
        {"\"none\", 1, 8, \"r\", \"RGB\"", "\"\\x01PQ\\x01R\", \"S\", NULL", "50 51 52 53 "},
        {"\"none\", 1, 8, \"r\", \"RGB\"", "\"\\xFF\", \"P\\xFFQ\", NULL", "50 50 51 51 "},
        {"\"none\", 1, 8, \"d\", \"RGB\"", "\"P\\x05Q\\x01\", NULL", "50 55 51 52 "},
        {"\"none\", 1, 8, \"rdh\", \"RGB\"", "\"\\x01P\\x05\\x01Q\\x01\", NULL", "50 55 51 52 "},
        {"\"none\", 1, 4, \"\", \"RGB\"", "\"\\x5A\\xF1\", NULL", "55 AA FF 11 "},
        {"\"nonpremultiplied\", 1, 8, \"\", \"RGB\"", "\"P\\xFFQ\\x80\", \"R\\xFFS\\xFF\", NULL",
         "50 A8 52 53 "},
        {"\"none\", 4, 8, \"\", \"CMYK_image_setter\"",
         "\"\\x01\\xFF\\xFF\\x01\\x01\\x01\\x01\\x01\", "
         "\"\\x01\\x01\\x01\\xFF\\x01\\x01\\x01\\x01\", "
         "NULL",
         "FF0000FD FD 00 FD "},
        {"\"none\", 1, 8, \"\", \"RGB\"", "\"ABCDE\", NULL",
         "There are data behind the end of the picture"},
        {"\"none\", 1, 8, \"\", \"RGB\"", "\"ABC\", NULL", "The data of the picture end too early"},
        {"\"none\", 1, 8, \"\", \"RGB\"", "5",
         "The source of the data must answer texts or memory"},
        {"\"none\", 1, 8, \"r\", \"RGB\"", "\"\\x04PQRST\"",
         "The compressed picture runs over the end of a row"},
        {"\"none\", 4, 8, \"\", \"RGB\"", "NULL",
         "A picture with four colours must be in the colour space \"CMYK_image_setter\""},
        {"\"none\", 3, 8, \"\", \"CMYK_image_setter\"", "NULL",
         "A picture in the colour space \"CMYK_image_setter\" needs four colours"},
        {"\"none\", 0, 8, \"\", \"RGB\"", "NULL",
         "argument 6 of load_image() incorrectly supplied as 0"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(load(c.arguments, c.pieces), c.result) << c.arguments << " " << c.pieces;
    EXPECT_EQ(
        draw("load_image(1000000, 1000000, 1, 1, \"none\", 4, 16, \"\", \"CMYK_image_setter\", "
             "next, NULL);"),
        "There is not enough memory");
}

// Pictures above a megabyte stay coded.
TEST(JobImages, LargePicturesStayCoded) {
    EXPECT_EQ(
        draw("auto row, i, text = \"\"; for (i = 0; i < 8; ++i) text += \"\\x82P\";"
             "static rows(n) { if (n[0]++ < 1100) return n[1]; return NULL; }"
             "scale(2 / 1016.0, 2 / 1100.0);"
             "page := draw(load_image(1016, 1100, 1, 1, \"none\", 1, 8, \"rh\", \"RGB\", rows, "
             "array(0, text)));"),
        "50 50 50 50 ");
}

TEST(JobImages, InfoForScripts) {
    EXPECT_EQ(
        draw("auto i = image_info(load_image(2, 2, 4, 8, \"none\", 1, 8, \"\", \"RGB\", next, "
             "array(1, \"ABCD\", NULL)));"
             "fail(sprintf(\"%s %g %g %g %g %g %g %s %s %g %g\", i.type, i.width_mm, i.height_mm, "
             "i.width_pixels, i.pixels_per_mm_x, i.pixels_per_mm_y, i.fully_opaque, i.alpha, "
             "i.color_space_tag, i.num_channels, i.bits_per_pixel));"),
        "load_image 0.5 0.25 2 4 8 1 None RGB 1 8");
    EXPECT_EQ(draw("image(\"nothing.jpg\");"), "File nothing.jpg not found");
    EXPECT_EQ(draw("image(\"nothing.jpg\", \"RBG\");"),
              "argument 2 of image() incorrectly supplied as \"RBG\"");
}

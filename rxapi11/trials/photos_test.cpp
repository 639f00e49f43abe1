// Photos as people have them: with colour profiles, and in formats that cannot be read.
#include "rxapi11/trials/canvas_test.h"

#include <cstdio>
#include <jpeglib.h>
#include <lcms2.h>
#include <png.h>

namespace {

using namespace std::string_literals;
using Bytes = std::vector<uint8_t>;

// Squares of 8 by 8 pixels, which JPEG keeps flat.
constexpr uint32_t patches[] = {0xFF3050C8, 0xFF40A050, 0xFFC08040,
                                0xFF808080, 0xFFA0C0E8, 0xFF201810};
constexpr int side = 8, columns = side * int(std::size(patches));

Bytes save(cmsHPROFILE profile, double version) {
    cmsSetProfileVersion(profile, version);
    uint32_t size = 0;
    cmsSaveProfileToMem(profile, nullptr, &size);
    Bytes bytes(size);
    cmsSaveProfileToMem(profile, bytes.data(), &size);
    cmsCloseProfile(profile);
    return bytes;
}

Bytes display_p3(double version) {
    const cmsCIExyY white = {0.3127, 0.3290, 1};
    const cmsCIExyYTRIPLE primaries = {{0.680, 0.320, 1}, {0.265, 0.690, 1}, {0.150, 0.060, 1}};
    const double law[] = {2.4, 1 / 1.055, 0.055 / 1.055, 1 / 12.92, 0.04045};
    cmsToneCurve* curve = cmsBuildParametricToneCurve(nullptr, 4, law);
    cmsToneCurve* curves[] = {curve, curve, curve};
    const cmsHPROFILE profile = cmsCreateRGBProfile(&white, &primaries, curves);
    cmsFreeToneCurve(curve);
    return save(profile, version);
}

uint32_t in_srgb(const Bytes& bytes, uint32_t colour) {
    const cmsHPROFILE from = cmsOpenProfileFromMem(bytes.data(), uint32_t(bytes.size()));
    const cmsHPROFILE to = cmsCreate_sRGBProfile();
    const cmsHTRANSFORM transform = cmsCreateTransform(
        from, TYPE_RGBA_8, to, TYPE_RGBA_8, INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_NOOPTIMIZE);
    cmsDoTransform(transform, &colour, &colour, 1);
    cmsDeleteTransform(transform);
    cmsCloseProfile(from);
    cmsCloseProfile(to);
    return colour;
}

std::vector<uint32_t> row_of_patches() {
    std::vector<uint32_t> row;
    for (const uint32_t colour : patches)
        row.insert(row.end(), side, colour);
    return row;
}

void write_png(FILE* file, const Bytes& profile) {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_init_io(png, file);
    png_set_IHDR(png, info, columns, side, 8, PNG_COLOR_TYPE_RGBA, 0, 0, 0);
    png_set_pHYs(png, info, 1000, 1000, PNG_RESOLUTION_METER);
    png_set_iCCP(png, info, "profile", 0, profile.data(), uint32_t(profile.size()));
    png_write_info(png, info);
    for (int y = 0; y < side; y++)
        png_write_row(png, reinterpret_cast<const uint8_t*>(row_of_patches().data()));
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
}

void write_jpeg(FILE* file, const Bytes& profile, J_COLOR_SPACE stored = JCS_YCbCr) {
    jpeg_error_mgr errors;
    jpeg_compress_struct jpeg;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    jpeg_stdio_dest(&jpeg, file);
    jpeg.image_width = columns;
    jpeg.image_height = side;
    jpeg.input_components = 4;
    jpeg.in_color_space = JCS_EXT_RGBX;
    jpeg_set_defaults(&jpeg);
    jpeg_set_colorspace(&jpeg, stored);
    jpeg_set_quality(&jpeg, 100, TRUE);
    jpeg.comp_info[0].h_samp_factor = jpeg.comp_info[0].v_samp_factor = 1;
    jpeg.density_unit = 2;
    jpeg.X_density = jpeg.Y_density = 10;
    jpeg_start_compress(&jpeg, TRUE);
    if (!profile.empty())
        jpeg_write_icc_profile(&jpeg, profile.data(), unsigned(profile.size()));
    std::vector<uint32_t> row = row_of_patches();
    JSAMPROW rows[] = {reinterpret_cast<uint8_t*>(row.data())};
    for (int y = 0; y < side; y++)
        jpeg_write_scanlines(&jpeg, rows, 1);
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
}

class Photos : public trials::Canvas {
protected:
    // The middle of each patch as it is drawn.
    template <class Write>
    std::vector<uint32_t> drawn(Write write_photo) {
        const std::string path = (folder / "photo").string();
        FILE* file = std::fopen(path.c_str(), "wb");
        write_photo(file);
        std::fclose(file);
        EXPECT_EQ(draw("page := d(image(\"" + path + "\"));", columns, side), "");
        std::vector<uint32_t> middles;
        for (size_t x = side / 2; x < columns; x += side)
            middles.push_back(pixels[side / 2 * columns + x]);
        return middles;
    }
};

TEST_F(Photos, ShowTheColoursOfTheirProfiles) {
    const struct {
        const char* name;
        Bytes profile;
        bool converts;
    } cases[] = {
        {"Display P3", display_p3(4.3), true},
        {"the same in version 2", display_p3(2.1), true},
        {"sRGB", save(cmsCreate_sRGBProfile(), 4.3), false},
        {"sRGB in version 2", save(cmsCreate_sRGBProfile(), 2.1), false},
    };
    const auto in_jpeg = drawn([](FILE* file) { write_jpeg(file, {}); }); // which rounds a little
    for (const auto& c : cases) {
        const auto expected = [&](uint32_t colour) {
            return c.converts ? in_srgb(c.profile, colour) : colour;
        };
        const int levels = c.converts ? 2 : 0;
        const auto of_png = drawn([&](FILE* file) { write_png(file, c.profile); });
        const auto of_jpeg = drawn([&](FILE* file) { write_jpeg(file, c.profile); });
        for (size_t i = 0; i < std::size(patches); i++) {
            EXPECT_LE(difference(of_png[i], expected(patches[i])), levels) << c.name << " " << i;
            EXPECT_LE(difference(of_jpeg[i], expected(in_jpeg[i])), levels) << c.name << " " << i;
        }
    }
}

TEST_F(Photos, UseOnlyProfilesThatFit) {
    cmsToneCurve* linear = cmsBuildGamma(nullptr, 1);
    const Bytes grey = save(cmsCreateGrayProfile(cmsD50_xyY(), linear), 4.3);
    cmsFreeToneCurve(linear);
    constexpr size_t middle_grey = 3;
    EXPECT_LE(
        difference(drawn([&](FILE* file) { write_jpeg(file, grey, JCS_GRAYSCALE); })[middle_grey],
                   0xFFBCBCBC),
        1);
    const auto unchanged = drawn([](FILE* file) { write_jpeg(file, {}); });
    EXPECT_EQ(drawn([&](FILE* file) { write_jpeg(file, grey); }), unchanged);
    EXPECT_EQ(drawn([&](FILE* file) { write_jpeg(file, Bytes(300, 'x')); }), unchanged);
}

TEST_F(Photos, SayWhenTheirFormatIsNotKnown) {
    const struct {
        const char* name;
        std::string bytes;
    } cases[] = {
        {"a.heic", "\0\0\0\x18"
                   "ftypheic\0\0\0\0"s},
        {"b.webp", "RIFF\x10\0\0\0WEBPVP8 "s},
        {"c.raw", "II*\0\x10\0\0\0CR\2\0"s},
        // A directory that points to one with the data of a sensor.
        {"d.raw", "MM\0*\0\0\0\x08"
                  "\0\1"
                  "\1\x4A\0\4\0\0\0\1\0\0\0\x1A"
                  "\0\0\0\0"
                  "\0\1"
                  "\1\6\0\3\0\0\0\1\x80\x23\0\0"s},
    };
    for (const auto& c : cases) {
        const std::string path = write(c.name, c.bytes);
        RX_clear_error();
        EXPECT_FALSE(RX_image(path.c_str()));
        EXPECT_EQ(RX_error(), "The picture " + path + " cannot be read: its format is not known");
    }
}

} // namespace

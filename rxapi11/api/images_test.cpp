// Pictures through the public functions: sizes, properties, drawing, and pages written as files.
#include "rxapi11/rxapi11.h"

#include <gtest/gtest.h>

#include <cmath>
#include <filesystem>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

using Pixels = std::vector<uint32_t>;

class Images : public testing::Test {
protected:
    Images() {
        folder = std::filesystem::temp_directory_path() / ("images" + std::to_string(getpid()));
        std::filesystem::create_directory(folder);
        EXPECT_TRUE(RX_init(0));
    }
    ~Images() override {
        RX_close_device();
        RX_clear_error();
        std::filesystem::remove_all(folder);
    }

    std::string path(const std::string& name) const { return (folder / name).string(); }

    // The device "memory_image", a pixel a millimetre unless told otherwise.
    void open(int width, int height, double resolution = 1) {
        pixels.assign(size_t(width * height), 0);
        memory = {width, height,    resolution,        resolution, 3,
                  8,     width * 4, RX_ALPHA_STRAIGHT, "RGB",      pixels.data()};
        ASSERT_TRUE(
            RX_device("memory_image", &memory, 0, 0, width / resolution, height / resolution));
        ASSERT_TRUE(RX_set_render_color_space("RGB"));
    }

    // Writes a page of millimetres through a device for files: white with a red half at the left.
    void write_page(const char* device, const std::string& file, double width, double height,
                    double dots_an_inch, const char* opacity = nullptr) {
        RX_set_dev_param("render_filename", file.c_str(), 0);
        RX_set_dev_param("resolution_x", nullptr, dots_an_inch / 25.4);
        RX_set_dev_param("resolution_y", nullptr, dots_an_inch / 25.4);
        if (opacity)
            RX_set_dev_param("output_alpha", opacity, 0);
        ASSERT_TRUE(RX_device(device, nullptr, 0, 0, width, height)) << RX_error();
        ASSERT_TRUE(RX_set_render_color_space("RGB"));
        RX_gc_color_flat(1, 0, 0);
        RX_gc_opacity_flat(0.5);
        RX_rect(0, 0, width / 2, height);
        ASSERT_TRUE(RX_render(RX_path())) << RX_error();
        ASSERT_TRUE(RX_close_device()) << RX_error();
    }

    std::filesystem::path folder;
    RX_MemoryImage memory{};
    Pixels pixels;
};

constexpr uint32_t paper = 0xFFFFFFFF;

} // namespace

TEST_F(Images, DrawnAsLargeAsAnnounced) {
    const std::string photo = path("photo.jpg");
    write_page("jfif", photo, 101.61, 76.21, 300);
    RX_ImageInfo info;
    ASSERT_TRUE(RX_image_file_info(photo.c_str(), &info)) << RX_error();
    EXPECT_EQ(info.width, 1200);
    EXPECT_EQ(info.height, 900);
    EXPECT_NEAR(info.width_mm, 101.6, 1e-9);
    EXPECT_NEAR(info.height_mm, 76.2, 1e-9);
    EXPECT_STREQ(info.type, "JFIF");

    open(1100, 800, 10);
    ASSERT_TRUE(RX_render(RX_image(photo.c_str()))) << RX_error();
    int left = 1100, right = -1, top = 800, bottom = -1, covered = 0;
    for (int y = 0; y < 800; y++)
        for (int x = 0; x < 1100; x++) {
            if (pixels[size_t(y * 1100 + x)] >> 24 == 0)
                continue;
            left = std::min(left, x);
            right = std::max(right, x);
            top = std::min(top, y);
            bottom = std::max(bottom, y);
            covered++;
        }
    EXPECT_EQ(left, 0);
    EXPECT_EQ(right, 1015);
    EXPECT_EQ(top, 800 - 762);
    EXPECT_EQ(bottom, 799);
    EXPECT_EQ(covered, 1016 * 762);
}

// What a device writes is read back as it was, as far as the format can store it.
TEST_F(Images, PagesAsFiles) {
    const struct {
        const char* device;
        const char* opacity;
        const char* type;
        uint32_t left; // of the page, which is red at half opacity
        uint32_t right;
    } cases[] = {
        {"tiff", nullptr, "TIFF", 0xFF8080FF - 0x010100, paper},
        {"bmp", nullptr, "BMP", 0xFF8080FF - 0x010100, paper},
        {"jfif", nullptr, "JFIF", 0xFF8080FF - 0x010100, paper},
        {"png", nullptr, "PNG", 0xFF8080FF - 0x010100, paper},
        {"png", "associated", "PNG", 0x800000FF, 0},
        {"tiff", "unassociated", "TIFF", 0x800000FF, 0},
        {"flashpix", "associated", "FPX", 0x800000FF, 0},
        {".fpx-format", "associated", "FPX", 0x800000FF, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.device);
        const std::string file = path("page_%s_%s");
        write_page(c.device, file, 4, 2, 25.4 * 2, c.opacity);
        const std::string written = path("page_1_%s"); // only the first "%s" is the page's
        RX_ImageInfo info;
        ASSERT_TRUE(RX_image_file_info(written.c_str(), &info)) << RX_error();
        EXPECT_STREQ(info.type, c.type);
        EXPECT_EQ(info.width, 8);
        EXPECT_NEAR(info.width_mm, 4, 0.01);

        open(8, 4, 2);
        ASSERT_TRUE(RX_render(RX_image(written.c_str()))) << RX_error();
        const auto near = [](uint32_t a, uint32_t b) {
            for (int shift = 0; shift < 32; shift += 8)
                if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > 4)
                    return false;
            return true;
        };
        EXPECT_TRUE(near(pixels[8], c.left)) << std::hex << pixels[8];
        EXPECT_TRUE(near(pixels[15], c.right)) << std::hex << pixels[15];
        ASSERT_TRUE(RX_close_device());
    }
    ASSERT_TRUE(RX_set_dev_param("output_alpha", "some", 0));
    EXPECT_FALSE(RX_device("png", nullptr, 0, 0, 4, 2));
    EXPECT_EQ(RX_error_num(), 702057);
    EXPECT_FALSE(RX_device("pcd", nullptr, 0, 0, 4, 2));
    EXPECT_EQ(RX_error_num(), 202010);
}

TEST_F(Images, Properties) {
    const std::string file = path("a.fpx");
    write_page("flashpix", file, 4, 2, 254, "associated");
    RX_PropertyList list = nullptr;
    EXPECT_EQ(RX_image_file_properties(file.c_str(), &list), 14);
    std::string text;
    for (RX_Property* pair = list; pair->name; pair++)
        text += pair->name + std::string("=") + pair->value + "\n";
    EXPECT_EQ(text, "color_space_tag=RGB\nalpha=Associated\nwidth_pixels=40\nheight_pixels=20\n"
                    "width_mm=4.000000\nheight_mm=2.000000\npixels_per_mm_x=10.000000\n"
                    "pixels_per_mm_y=10.000000\nbits_per_pixel=24\ntype=FPX\nfully_opaque=0\n"
                    "num_channels=3\ncompression=deflate\n");
    EXPECT_TRUE(RX_free_image_properties(list));

    uint32_t pixel = 0;
    const RX_MemoryImage image = {1, 1, 1, 1, 3, 8, 4, RX_ALPHA_NONE, "RGB", &pixel};
    RX_Gob* gob = RX_load_image(&image);
    EXPECT_EQ(RX_image_properties(gob, &list), 13);
    RX_free_image_properties(list);
    RX_dec_ref_gob(gob);

    open(4, 2);
    RX_rect(0, 0, 1, 1);
    RX_Gob* path = RX_path();
    RX_ImageInfo info;
    EXPECT_FALSE(RX_image_info(path, &info));
    EXPECT_EQ(RX_error_num(), 1201046);
    EXPECT_TRUE(RX_render(path));
}

TEST_F(Images, MemoryPictures) {
    // Two rows of two pixels in each kind of sample, the first row at the top.
    const uint8_t bytes[] = {255, 0, 0, 0, 255, 0, 99, 0, 0, 255, 255, 255, 255, 99};
    const uint8_t multiplied[] = {128, 0, 0, 128, 0, 0, 0, 0, 0, 0, 255, 255, 9, 9, 9, 255};
    const uint8_t inks[] = {0, 255, 255, 0, 255, 0, 255, 0, 0, 0, 0, 255, 0, 0, 0, 0};
    const uint8_t bits[] = {0b10000000, 0b01000000};
    const uint8_t wide[] = {255, 255, 0, 0, 0, 0, 0x80, 0x80};
    const struct {
        const char* name;
        RX_MemoryImage image;
        Pixels expected;
    } cases[] = {
        {"bytes",
         {2, 2, 1, 1, 3, 8, 7, 0, "RGB", nullptr},
         {0xFF0000FF, 0xFF00FF00, 0xFFFF0000, paper}},
        {"opacity",
         {2, 2, 1, 1, 3, 8, 8, RX_ALPHA_PREMULTIPLIED, "RGB", nullptr},
         {0x800000FF, 0, 0xFFFF0000, 0xFF090909}},
        {"inks",
         {2, 2, 1, 1, 4, 8, 8, 0, "CMYK_image_setter", nullptr},
         {0xFF0000FF, 0xFF00FF00, 0xFF000000, paper}},
        {"bits", {2, 2, 1, 1, 1, 1, 1, 0, "RGB", nullptr}, {paper, 0xFF000000, 0xFF000000, paper}},
        {"wide",
         {2, 2, 1, 1, 1, 16, 4, 0, "RGB", nullptr},
         {paper, 0xFF000000, 0xFF000000, 0xFF808080}},
    };
    const uint8_t* data[] = {bytes, multiplied, inks, bits, wide};
    for (size_t i = 0; i < std::size(cases); i++) {
        SCOPED_TRACE(cases[i].name);
        RX_MemoryImage image = cases[i].image;
        image.rows = const_cast<uint8_t*>(data[i]);
        open(2, 2);
        ASSERT_TRUE(RX_render(RX_load_image(&image))) << RX_error();
        EXPECT_EQ(pixels, cases[i].expected);
    }
    RX_MemoryImage wrong = {2, 2, 1, 1, 4, 8, 8, 0, "RGB", const_cast<uint8_t*>(inks)};
    EXPECT_FALSE(RX_load_image(&wrong));
    EXPECT_EQ(RX_error_num(), 1201004);
    RX_clear_error();
    wrong.channels = 3;
    wrong.colour_space = "CMYK_image_setter";
    EXPECT_FALSE(RX_load_image(&wrong));
    EXPECT_EQ(RX_error_num(), 1201008);
}

TEST_F(Images, ColourMaps) {
    // Swaps the first and the last channel, and tells when it is gone.
    int calls_after_release = 0;
    const auto swap = [](const float* in, float* out, void* user, int release) {
        if (release)
            return ++*static_cast<int*>(user);
        out[0] = in[2];
        out[1] = in[1];
        out[2] = in[0];
        return 1;
    };
    RX_Cmap* map = RX_make_cmap("RGB", swap, &calls_after_release, 14, 14);
    ASSERT_TRUE(map) << RX_error();
    open(2, 1);
    uint32_t red[] = {0xFF0000FF, 0xFF00FF00};
    RX_MemoryImage image = {2, 1, 1, 1, 3, 8, 8, RX_ALPHA_STRAIGHT, "RGB", red};
    ASSERT_TRUE(RX_render(RX_cmap(RX_load_image(&image), RX_inc_ref_cmap(map), 1))) << RX_error();
    EXPECT_EQ(pixels, (Pixels{0xFFFF0000, 0xFF00FF00}));

    // The same for the colours of a file, and with a matrix.
    const std::string file = path("a.png");
    write_page("png", file, 4, 2, 25.4);
    open(4, 2);
    ASSERT_TRUE(RX_render(RX_image_cmap(file.c_str(), map))) << RX_error();
    EXPECT_EQ(pixels[0] >> 16 & 255, 255u);
    EXPECT_NEAR(double(pixels[0] & 255), 127, 1);
    const double swap_matrix[] = {0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 0, 0, 0, 0, 1, 0};
    open(2, 1);
    ASSERT_TRUE(RX_render(RX_matrix_cmap(RX_load_image(&image), swap_matrix, 1))) << RX_error();
    EXPECT_EQ(pixels, (Pixels{0xFFFF0000, 0xFF00FF00}));
    // Colours are calculated in the space they are given in, whatever pages are rendered in.
    open(2, 1);
    RX_set_render_color_space("Lab");
    ASSERT_TRUE(RX_render(RX_matrix_cmap(RX_load_image(&image), swap_matrix, 1))) << RX_error();
    EXPECT_GT(pixels[0] >> 16 & 255, 250u);
    EXPECT_LT(pixels[0] & 255, 5u);
    RX_compact();
    RX_close_device();
    EXPECT_EQ(calls_after_release, 1);

    EXPECT_FALSE(RX_make_cmap("RBG", swap, nullptr, 14, 14));
    EXPECT_EQ(RX_error_num(), 1201021);
    RX_clear_error();
    EXPECT_FALSE(RX_make_analytic_cmap("RGB", "RBG"));
    EXPECT_EQ(RX_error_num(), 1201025);
}

TEST_F(Images, ListsAndScanners) {
    RX_Name names[10];
    int count = 10;
    ASSERT_TRUE(RX_image_file_types(&count, names));
    std::string all;
    for (int i = 0; i < count; i++)
        all += std::string(names[i]) + " ";
    EXPECT_EQ(all, "flashpix gif png tiff photocd bmp jfif ");
    ASSERT_TRUE(RX_scanner_names(&count, names));
    EXPECT_EQ(count, 0);
    EXPECT_FALSE(RX_scan("twain"));
    EXPECT_EQ(RX_error_num(), 1301046);
    RX_clear_error();
    EXPECT_FALSE(RX_image(nullptr));
    EXPECT_EQ(RX_error_num(), 1201011);
}

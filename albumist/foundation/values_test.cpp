// Values without a host: geometry, colours, measures, texts, pictures, files.

#include "albumist/foundation/colour.h"
#include "albumist/foundation/exception.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/geometry.h"
#include "albumist/foundation/picture.h"
#include "albumist/foundation/scaled_value.h"
#include "albumist/foundation/script_value.h"
#include "albumist/foundation/text.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <numbers>

#include "platform/base/file.h"
#include "platform/base/locale.h"
#include "platform/base/test_folder.h"
#include "platform/jpeg/encode.h"

namespace {

constexpr double pi = std::numbers::pi;

TEST(Geometry, MatricesComeApart) {
    const struct {
        UT_Matrix matrix;
        double x_scale, y_scale, rotation, shear;
    } cases[] = {
        {{0, 40, -40, 0, 100, 200}, 40, 40, pi / 2, 0},
        {{2, 0, 0, -3, 0, 0}, -2, 3, pi, 0},
        {{2, 0, 1, 2, 0, 0}, 2, 2, 0, 0.5},
        {{0, 0, -3, 0, 0, 0}, 0, 3, pi / 2, 0}, // Flat along x.
        {{0, 0, 0, 0, 5, 5}, 0, 0, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.matrix.ToText());
        const UT_Matrix::Parts parts = c.matrix.Decompose();
        EXPECT_DOUBLE_EQ(parts.x_scale, c.x_scale);
        EXPECT_DOUBLE_EQ(parts.y_scale, c.y_scale);
        EXPECT_DOUBLE_EQ(parts.rotation, c.rotation);
        EXPECT_DOUBLE_EQ(parts.shear, c.shear);
    }
}

TEST(Geometry, MatricesWorkTogether) {
    UT_Matrix turned = UT_Matrix::Scale(2, 3);
    turned *= UT_Matrix::Rotation(pi / 2);
    turned += {10, 20};
    EXPECT_TRUE(turned.ApproxEqual({0, 2, -3, 0, 10, 20}));
    EXPECT_TRUE(turned.Multiply(turned.Inverse()).ApproxEqual({}));
    EXPECT_EQ(turned.GetUnitSquareBounds(),
              (UT_Rect{.xmin = 7, .xmax = 10, .ymin = 20, .ymax = 22}));
    EXPECT_EQ((UT_Matrix{0.5, 0, 0, 1e-7, 1234567, -1}.ToText()),
              "[struct a=0.5, b=0, c=0, d=1e-07, tx=1.23457e+06, ty=-1]");
    UT_Matrix laid; // The third corner gives the height only.
    laid.SetFromCorners({1, 1}, {1, 5}, {4, 9});
    EXPECT_TRUE(laid.ApproxEqual({0, 4, 3, 0, 1, 1}));
}

TEST(Geometry, Rectangles) {
    const UT_Rect a = UT_Rect::Around({10, 0}, {0, 10});
    const UT_Rect b = {.xmin = 20, .xmax = 30, .ymin = 5, .ymax = 30};
    EXPECT_EQ(a.Union(b), (UT_Rect{.xmin = 0, .xmax = 30, .ymin = 0, .ymax = 30}));
    EXPECT_EQ(a.Intersection(b), (UT_Rect{.xmin = 10, .xmax = 20, .ymin = 5, .ymax = 10}));
    UT_Rect grown = a;
    grown.Expand(1, 2, 3, -12);
    EXPECT_EQ(grown, (UT_Rect{.xmin = -1, .xmax = 12, .ymin = 12, .ymax = 13}));
    grown = a;
    grown.Expand(-8, -4, 0, 0);
    EXPECT_EQ(grown, (UT_Rect{.xmin = 7, .xmax = 7, .ymin = 0, .ymax = 10}));
    // A quarter turn: what is right of the drawing is above it on the page.
    grown = a;
    grown.ExpandByMargins(1, 2, 3, 4, UT_Matrix{0, 2, -2, 0, 0, 0});
    EXPECT_EQ(grown, (UT_Rect{.xmin = -6, .xmax = 18, .ymin = -2, .ymax = 14}));
    EXPECT_TRUE(UT_ApproxLessOrEqual(1.00005, 1));
    EXPECT_FALSE(UT_ApproxLessOrEqual(1.001, 1));
}

TEST(Geometry, PixelsFitTheirBox) {
    platform::Size size = {4000, 3000};
    UT_FitSize(size, {100, 100});
    EXPECT_EQ(size, (platform::Size{100, 75}));
    platform::Rect rect = {0, 0, 10, 30};
    EXPECT_TRUE(UT_FitRectInRect(rect, {0, 0, 100, 60}, true));
    EXPECT_EQ(rect, (platform::Rect{40, 0, 60, 60}));
    EXPECT_FALSE(UT_FitRectInRect(rect, {0, 0, 100, 60}, false));
}

TEST(Geometry, NearlyEqual) {
    constexpr double infinity = INFINITY;
    EXPECT_TRUE(IsNearlyEqual(0, -0.0));
    EXPECT_TRUE(IsNearlyEqual(1.0001, 1));
    EXPECT_FALSE(IsNearlyEqual(2.0001, 2));
    EXPECT_FALSE(IsNearlyEqual(0.0001, 0));
    EXPECT_FALSE(IsNearlyEqual(-0.00005, 0.00005));
    EXPECT_FALSE(IsNearlyEqual(NAN, NAN));
    EXPECT_FALSE(IsNearlyEqual(infinity, infinity));
}

TEST(Colour, ThereAndBack) {
    for (const uint32_t colour :
         {0x000000u, 0xFFFFFFu, 0x0000FFu, 0x00FF00u, 0xFF0000u, 0x123456u}) {
        const UT_Lab lab = UT_RGBToLab(colour);
        const uint32_t back = UT_LabToRGB(lab.L, lab.a, lab.b);
        for (int shift = 0; shift < 24; shift += 8)
            EXPECT_NEAR(colour >> shift & 255, back >> shift & 255, 1) << std::hex << colour;
    }
    EXPECT_NEAR(UT_RGBToLab(0xFFFFFF).L, 100, 0.001);
    EXPECT_GT(UT_RGBToLab(0x0000FF).a, 50); // Red is in the low byte.
    for (double hue : {0.0, 30.0, 90.0, 150.0, 210.0, 270.0, 330.0}) {
        const UT_HSV back = UT_RGBToHSV(UT_HSVToRGB({hue, 0.5, 0.8}));
        EXPECT_NEAR(back.h, hue, 1e-9);
        EXPECT_NEAR(back.s, 0.5, 1e-9);
    }
    EXPECT_EQ(UT_RGBToHSV({0.4, 0.4, 0.4}).h, -1);
    EXPECT_EQ(UT_HSVToRGB({360, 1, 1}).r, 1);
}

// As the user writes it.
std::string Shown(std::string text) {
    return text.replace(text.find('.'), 1, platform::GetUserLocale().decimal_point);
}

TEST(ScaledValue, ShowsOnlyWhatItWouldTake) {
    UT_ScaledValue width;
    EXPECT_EQ(width.GetValueText(), Shown("0.00"));
    width.SetScale(1 / 25.4);
    width.SetMinimum(50.8);
    width.SetMaximum(100);
    EXPECT_EQ(width.GetMinimumText(), Shown("2.00"));
    EXPECT_EQ(width.GetMaximumText(), Shown("3.93")); // 3.937 would be 3.94, which is too much.
    width.SetValue(500);
    EXPECT_EQ(width.GetValue(), 100);
    EXPECT_EQ(width.GetValueText(), Shown("3.93"));
    EXPECT_EQ(width.SetFromText(Shown("3.93")), UT_ScaledValue::taken);
    EXPECT_EQ(width.GetValue(), 100); // Nobody typed another number.

    EXPECT_EQ(width.SetFromText("1.99"), UT_ScaledValue::below_minimum);
    EXPECT_EQ(width.SetFromText("3.94"), UT_ScaledValue::above_maximum);
    for (const char* text : {"", "wide", "-", "nan", "inf"})
        EXPECT_EQ(width.SetFromText(text), UT_ScaledValue::no_number) << text;
    EXPECT_EQ(width.GetValue(), 100);
    EXPECT_EQ(width.SetFromText(" 3 in"), UT_ScaledValue::taken);
    EXPECT_DOUBLE_EQ(width.GetValue(), 76.2);
    EXPECT_EQ(width.SetFromText("3.5"), UT_ScaledValue::taken);
    EXPECT_DOUBLE_EQ(width.GetValue(), 88.9);
    width.SetMinimum(120);
    EXPECT_EQ(width.GetMaximumText(), Shown("4.72"));
    EXPECT_EQ(width.GetValue(), 120);
}

TEST(ScaledValue, TakesNumbersAsPeopleTypeThem) {
    const bool comma_parts_thousands = platform::GetUserLocale().thousands_separator == ",";
    const std::pair<const char*, double> numbers[] = {
        {"89,5", 89.5},      {"89.5", 89.5},
        {"1.000,5", 1000.5}, {"1,234,567.8 mm", 1234567.8},
        {"0,125", 0.125},    {"3٫5", 3.5},
        {" -5,5, 7", -5.5},  {"1,000", comma_parts_thousands ? 1000 : 1},
        {"1,0000", 1},
    };
    for (const auto& [typed, number] : numbers) {
        UT_ScaledValue value;
        EXPECT_EQ(value.SetFromText(typed), UT_ScaledValue::taken) << typed;
        EXPECT_EQ(value.GetValue(), number) << typed;
    }
}

TEST(Text, PiecesAreReadInOrder) {
    UT_ParseableString text;
    text.Append("first ");
    text.Append("");
    text.Append("second", 3);
    char buffer[16] = {}, error[64] = {};
    EXPECT_EQ(UT_ParseableString::Read(buffer, 1, 7, &text), 7);
    EXPECT_EQ(UT_ParseableString::Error(error, sizeof error, &text), 1);
    EXPECT_STREQ(error, "UT_ParseableString parse error");
    EXPECT_EQ(UT_ParseableString::Read(buffer + 7, 1, 9, &text), 2);
    EXPECT_STREQ(buffer, "first sec");
    EXPECT_EQ(UT_ParseableString::Read(buffer, 1, 9, &text), 0);
    EXPECT_EQ(UT_ParseableString::Error(error, sizeof error, &text), 0);

    UT_StringBuffer written(10);
    written.Append("a\n\"\\");
    written.AppendInt(-5);
    written.AppendFloat(0.1);
    EXPECT_EQ(written.EscapeControlChars(), "a\\012\\\"\\\\-50.1");
    written.AppendShared(std::make_shared<std::string>(" shared"));
    written.Append(" end");
    EXPECT_EQ(written.GetText(), "a\n\"\\-50.1 shared end");
    EXPECT_EQ(written.size(), written.GetText().size());
    EXPECT_EQ(UT_SubstituteParams("%2 and %1", "one", std::string("two")), "two and one");
}

TEST(Exceptions, SayWhatThePersonNeeds) {
    const auto missing = std::make_error_code(std::errc::no_such_file_or_directory);
    EXPECT_EQ(W32_Exception("Open", missing).GetErrorMessage(), "Open: It is no longer there.");
    ici::Error broken("album.ici, 7: broken");
    broken.calls = "\nalbum.ici 7: ALB_width";
    const ICI_Exception script(broken, "ALB_width");
    testing::internal::CaptureStderr();
    EXPECT_EQ(script.GetErrorMessage(), "broken");
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    testing::internal::CaptureStderr();
    EXPECT_THAT(script.Tell(), testing::HasSubstr("broken"));
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "A script failed: album.ici, 7: broken (ALB_width)\nalbum.ici 7: ALB_width\n");
    EXPECT_EQ(AB_Exception("100 %1").GetErrorMessage(), "100 %1");
    EXPECT_THROW(ThrowWin32Error("Read", ENOMEM), platform::CMemoryException);
    errno = EACCES;
    EXPECT_THROW(ThrowWin32Error(nullptr), W32_Exception);
}

std::string MakeJpeg(int width, int height, int components, const std::vector<uint8_t>& pixel) {
    using Pixels = platform::JpegSettings::Pixels;
    std::vector<uint8_t> row;
    for (int x = 0; x < width; x++)
        row.insert(row.end(), pixel.begin(), pixel.end());
    return platform::EncodeJpeg({width, height, components == 4 ? Pixels::cmyk : Pixels::rgb, 100},
                                [&](int) { return row.data(); });
}

std::span<const uint8_t> Bytes(const std::string& file) {
    return {reinterpret_cast<const uint8_t*>(file.data()), file.size()};
}

TEST(Pictures, JpegImagesAreDecodedOnDemand) {
    const std::string red = MakeJpeg(5, 3, 3, {200, 10, 20});
    IM_JpegImage image(Bytes(red));
    EXPECT_EQ(image.width(), 5);
    EXPECT_EQ(image.height(), 3);
    const RC_Ptr<IM_Pixels> opaque = image.Decode(false), clear = image.Decode(true);
    ASSERT_EQ(opaque->pixels().size(), 60u);
    EXPECT_NEAR(opaque->pixels()[58], 200, 3); // Red of the last pixel.
    EXPECT_EQ(opaque->pixels()[59], 255);
    EXPECT_EQ(clear->pixels()[59], 0);
    ASSERT_TRUE(image.LoadBitmap());
    EXPECT_EQ(image.bitmap()->info().stride(), 16u);
    EXPECT_NEAR(image.bitmap()->pixels()[2], 200, 3);

    const std::string inks = MakeJpeg(2, 2, 4, {255, 0, 0, 255}); // Inverted: full magenta, yellow.
    EXPECT_NEAR(IM_JpegImage(Bytes(inks)).Decode(false)->pixels()[2], 255, 3);

    IM_JpegImage broken(Bytes(red).first(100));
    EXPECT_EQ(broken.width(), 0);
    EXPECT_FALSE(broken.Decode(false));
    EXPECT_FALSE(IM_JpegImage("C:\\no\\such.jpg").LoadBitmap());
}

TEST(Pictures, AJpegHeaderCannotClaimMoreThanItsFileHolds) {
    std::string file = MakeJpeg(8, 8, 3, {200, 10, 20});
    const size_t frame = file.find("\xFF\xC0");
    ASSERT_NE(frame, file.npos);
    file.replace(frame + 5, 4, "\x10\x10\x10\x10"); // Height and width: 4112 pixels.
    EXPECT_EQ(IM_JpegImage(Bytes(file)).width(), 0);
    EXPECT_FALSE(IM_JpegImage(Bytes(file)).Decode(false));

    file.resize(1 << 20);
    EXPECT_EQ(IM_JpegImage(Bytes(file)).width(), 4112);
    file.replace(frame + 5, 4, "\x50\x50\x50\x50"); // Too large for a file of any length.
    EXPECT_EQ(IM_JpegImage(Bytes(file)).width(), 0);
}

TEST(Files, FoldersAreListedAndEmptied) {
    const platform::TestFolder folder, foreign;
    std::error_code error;
    const std::string root = folder.path();
    platform::CreateDirectories(root + "sub\\deep", error);
    for (const char* name : {"a.jpg", "b.JPG", "noext", "sub\\c.jpg", "sub\\deep\\d.txt"})
        platform::WriteFile(root + name, "x", error);
    platform::WriteFile(foreign.path() + "keep.jpg", "x", error);
    std::filesystem::create_directory_symlink(foreign.system(), folder.system() + "/sub/link");

    using Names = std::vector<std::string>;
    EXPECT_THAT(UT_FileTraverser(root, true, Names{"jpg"}).files(),
                testing::UnorderedElementsAre(root + "a.jpg", root + "sub\\c.jpg"));
    EXPECT_EQ(UT_FileTraverser(root, false).files().size(), 3u);
    EXPECT_EQ(UT_FileTraverser::GetBaseName("C:\\a.b\\photo.old.jpg"), "photo");

    int result = -1;
    struct stat status;
    EXPECT_TRUE(UT_PathAccess(root + "sub\\", 0, result));
    EXPECT_EQ(result, 0);
    EXPECT_TRUE(UT_PathExists("C:\\", status, result));
    EXPECT_EQ(result, 0);
    EXPECT_EQ(status.st_mode & 0xC000u, 0x4000u);
    EXPECT_TRUE(UT_PathExists(root + "a.jpg\\", status, result));
    EXPECT_EQ(status.st_mode & 0xC000u, 0x8000u);
    EXPECT_TRUE(UT_PathExists(root + "none", status, result));
    EXPECT_NE(result, 0);

    EXPECT_TRUE(UT_FileRemover(root, false).Remove());
    EXPECT_TRUE(platform::PathFileExists(root + "sub\\c.jpg"));
    EXPECT_TRUE(UT_FileRemover(root, true).Remove());
    EXPECT_FALSE(platform::PathFileExists(root + "sub"));
    EXPECT_TRUE(platform::PathFileExists(foreign.path() + "keep.jpg"));
}

} // namespace

// Device contexts on small surfaces, checked pixel by pixel.

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "platform/draw/device_context.h"

namespace platform {
namespace {

using testing::ElementsAre;

// A letter for each pixel: '.' white, '#' black, '+' anything else.
std::vector<std::string> Show(const DeviceContext& context) {
    std::vector<std::string> rows;
    const DeviceCaps size = context.GetDeviceCaps();
    for (int y = 0; y < size.height; y++) {
        std::string row;
        for (int x = 0; x < size.width; x++) {
            const Colour colour = context.GetPixel(Point{x, y} - context.viewport_origin());
            row += colour == white ? '.' : colour == black ? '#' : '+';
        }
        rows.push_back(row);
    }
    return rows;
}

std::unique_ptr<DeviceContext> Paper(int width, int height) {
    auto context = DeviceContext::CreateCompatible(width, height);
    context->FillRect({0, 0, width, height}, white);
    return context;
}

TEST(Region, IsASetOfPixels) {
    Region region(Rect{0, 0, 10, 10});
    region.Subtract(Rect{2, 2, 8, 8});
    EXPECT_THAT(region.Rects(), ElementsAre(Rect{0, 0, 10, 2}, Rect{0, 2, 2, 8}, Rect{8, 2, 10, 8},
                                            Rect{0, 8, 10, 10}));
    EXPECT_FALSE(region.Contains({5, 5}));
    EXPECT_FALSE(region.Overlaps({2, 2, 8, 8}));
    EXPECT_TRUE(region.Overlaps({2, 2, 9, 8}));
    region.Unite(Rect{2, 2, 8, 8});
    EXPECT_EQ(region, Region(Rect{0, 0, 10, 10}));
    region.Unite(Rect{5, 5, 5, 9});
    EXPECT_EQ(region.bounds(), (Rect{0, 0, 10, 10}));
}

TEST(Region, RoundRectanglesLoseOnlyTheirCorners) {
    const Region region = CreateRoundRectRgn(0, 0, 101, 51, 16, 16);
    EXPECT_EQ(region.bounds(), (Rect{0, 0, 100, 50}));
    EXPECT_FALSE(region.Contains({0, 0}));
    EXPECT_FALSE(region.Contains({99, 49}));
    EXPECT_TRUE(region.Contains({8, 0}));
    EXPECT_TRUE(region.Contains({0, 8}));
    EXPECT_TRUE(region.Contains({3, 3}));
    EXPECT_EQ(CreateRoundRectRgn(0, 0, 11, 11, 0, 0), Region(Rect{0, 0, 10, 10}));
}

TEST(DeviceContext, KeepsToItsClipAndOrigin) {
    const auto context = Paper(6, 4);
    const int saved = context->SaveDC();
    context->SetViewportOrg({1, 1});
    context->IntersectClipRect({0, 0, 4, 2});
    context->ExcludeClipRect({1, 0, 2, 1});
    EXPECT_EQ(context->GetClipBox(), (Rect{0, 0, 4, 2}));
    context->FillRect({INT32_MIN, INT32_MIN, INT32_MAX, INT32_MAX}, black);
    context->IntersectClipRect({});
    EXPECT_EQ(context->GetClipBox(), Rect{}); // Whoever counts rows from it finds none.
    context->RestoreDC(saved);
    EXPECT_THAT(Show(*context), ElementsAre("......", ".#.##.", ".####.", "......"));
    EXPECT_FALSE(context->RestoreDC());
}

TEST(DeviceContext, DrawsLinesAndFrames) {
    const auto context = Paper(7, 5);
    context->MoveTo({0, 0});
    context->LineTo({3, 0}); // Without its last point.
    context->SelectBrush(GetHollowBrush());
    context->Rectangle({4, 1, 7, 5});
    context->SelectPen({Pen::inside_frame, 2, black});
    context->Rectangle({0, 2, 4, 5});
    EXPECT_THAT(Show(*context), ElementsAre("###....", "....###", "#####.#", "#####.#", "#######"));
}

TEST(DeviceContext, InvertingTwiceTakesItBack) {
    const auto context = Paper(8, 3);
    const std::vector<std::string> before = Show(*context);
    context->SelectBrush(GetHalftoneBrush());
    context->PatBlt({0, 0, 8, 2}, FillMode::invert);
    EXPECT_THAT(Show(*context), ElementsAre("#.#.#.#.", ".#.#.#.#", "........"));
    context->PatBlt({0, 0, 8, 2}, FillMode::invert);
    context->DrawFocusRect({0, 0, 8, 3});
    EXPECT_THAT(Show(*context), ElementsAre("#.#.#.#.", ".......#", "#.#.#.#."));
    context->DrawFocusRect({0, 0, 8, 3});
    EXPECT_EQ(Show(*context), before);
}

TEST(DeviceContext, CountsABitmapsRowsFromItsLowest) {
    // Three rows from the top down: black, white, black and white.
    constexpr uint32_t w = 0xFFFFFF;
    const uint32_t pixels[] = {0, 0, w, w, 0, w};
    const BitmapInfo top_down = {.width = 2, .height = -3};
    auto context = Paper(4, 3);
    EXPECT_EQ(context->SetDIBitsToDevice(1, 0, 2, 3, 0, 0, top_down, pixels), 3);
    EXPECT_THAT(Show(*context), ElementsAre(".##.", "....", ".#.."));
    // The picture's upper row alone: two above the lowest.
    context = Paper(4, 3);
    EXPECT_EQ(context->SetDIBitsToDevice(1, 1, 2, 1, 0, 2, top_down, pixels), 1);
    EXPECT_THAT(Show(*context), ElementsAre("....", ".##.", "...."));
    // The same memory as a picture that goes from the bottom up.
    context = Paper(4, 3);
    context->SetDIBitsToDevice(1, 0, 2, 3, 0, 0, {.width = 2, .height = 3}, pixels);
    EXPECT_THAT(Show(*context), ElementsAre(".#..", "....", ".##."));

    const uint8_t narrow[] = {0, 0, 0, 255, 255, 255, 9, 9, 255, 255, 255, 0, 0, 0, 9, 9};
    context = Paper(2, 2);
    context->SetDIBitsToDevice(0, 0, 2, 2, 0, 0, {.width = 2, .height = -2, .bits_per_pixel = 24},
                               narrow);
    EXPECT_THAT(Show(*context), ElementsAre("#.", ".#"));

    EXPECT_EQ(context->SetDIBitsToDevice(0, 0, 2, 2, 0, 0, {.width = -2, .height = 2}, pixels), 0);
    EXPECT_EQ(context->SetDIBitsToDevice(0, 0, 2, 2, INT32_MAX, INT32_MIN, top_down, pixels), 0);
    EXPECT_EQ(context->StretchDIBits({0, 0, 9, 9}, {0, 0, 3, 3}, top_down, pixels), 0);
}

TEST(DeviceContext, ScalesPicturesWithoutDarkEdges) {
    const std::vector<uint32_t> light(100 * 100, 0xFFFFFF);
    const BitmapInfo info = {.width = 100, .height = -100};
    for (const Rect& to : {Rect{0, 0, 8, 8}, Rect{-50, -50, 400, 400}}) {
        const auto context = Paper(8, 8);
        context->FillRect({0, 0, 8, 8}, black);
        EXPECT_EQ(context->StretchDIBits(to, {0, 0, 100, 100}, info, light.data()), 100);
        EXPECT_EQ(context->GetPixel({0, 0}), white);
        EXPECT_EQ(context->GetPixel({7, 7}), white);
    }
}

TEST(ImageList, DrawsTransparentPicturesWithOverlays) {
    ImageList list({2, 1});
    const uint32_t clear = 0, black_pixel = 0xFF000000;
    EXPECT_EQ(list.Add(std::make_shared<Icon>(2, 1, std::vector{clear, black_pixel})), 0);
    EXPECT_EQ(list.Add(std::make_shared<Icon>(2, 1, std::vector{black_pixel, clear})), 1);
    EXPECT_TRUE(list.SetOverlayImage(1, 3));
    EXPECT_FALSE(list.SetOverlayImage(5, 3));
    const auto context = Paper(6, 1);
    context->DrawImage(list, 0, {0, 0});
    context->DrawImage(list, 0, {2, 0}, 3);
    context->DrawImage(list, 9, {4, 0});
    EXPECT_THAT(Show(*context), ElementsAre(".###.."));
}

// The part of a text that is drawn, found by its darkened pixels.
Rect Ink(const DeviceContext& context) {
    Rect ink;
    const std::vector<std::string> rows = Show(context);
    for (size_t y = 0; y < rows.size(); y++)
        for (size_t x = 0; x < rows[y].size(); x++)
            if (rows[y][x] != '.')
                ink = Unite(ink, MakeRect({static_cast<int>(x), static_cast<int>(y)}, {1, 1}));
    return ink;
}

TEST(DrawText, AlignsBreaksAndShortens) {
    const auto context = Paper(200, 60);
    const int line = context->GetTextExtentPoint32("x").height;
    const Rect all = {0, 0, 200, 60};
    context->DrawText("HH", all, DT_SINGLELINE | DT_RIGHT | DT_BOTTOM);
    EXPECT_GT(Ink(*context).left, 150);
    EXPECT_GT(Ink(*context).top, 60 - line);

    Rect place = {5, 5, 5 + context->GetTextExtentPoint32("one two ").width, 6};
    std::string text = "one two three";
    EXPECT_EQ(context->DrawText(text, place, DT_WORDBREAK | DT_CALCRECT), 2 * line);
    EXPECT_EQ(place.height(), 2 * line);
    EXPECT_EQ(place.width(), context->GetTextExtentPoint32("one two").width);

    text = "A very long caption";
    place = {0, 0, 60, 20};
    context->DrawText(text, place, DT_SINGLELINE | DT_CALCRECT | DT_END_ELLIPSIS | DT_MODIFYSTRING);
    EXPECT_TRUE(text.starts_with("A very") && text.ends_with("...")) << text;
    EXPECT_LE(place.width(), 60);

    text = "Save && e&xit";
    context->DrawText(text, place, DT_SINGLELINE | DT_CALCRECT);
    EXPECT_EQ(place.width(), context->GetTextExtentPoint32("Save & exit").width);
}

TEST(Handles, AreTheSameForEqualThings) {
    EXPECT_EQ(CreateSolidBrush(RGB(1, 2, 3)), CreateSolidBrush(RGB(1, 2, 3)));
    EXPECT_EQ(CreateFontIndirect({.face = "Arial", .height = -20}),
              CreateFontIndirect({.face = "Arial", .height = -20}));
    const auto context = Paper(1, 1);
    context->SelectFont(CreateFontIndirect({.face = "Arial", .height = 40}));
    EXPECT_NEAR(context->GetTextExtentPoint32("x").height, 40, 1);
}

std::unique_ptr<DeviceContext> DrawSample(int density) {
    auto context = DeviceContext::CreateCompatible(60, 30, density);
    context->FillRect({0, 0, 60, 30}, white);
    context->ExcludeClipRect({4, 0, 5, 30});
    context->FillRect({0, 0, 8, 2}, GetHalftoneBrush());
    context->DrawFocusRect({10, 0, 17, 4});
    context->MoveTo({0, 3});
    context->LineTo({8, 3});
    const uint32_t bits[] = {0, 0xFFFFFF, 0xFFFFFF, 0};
    context->SetDIBitsToDevice(3, 5, 2, 2, 0, 0, {.width = 2, .height = -2}, bits);
    context->BitBlt({20, 0, 28, 7}, *context, {0, 0});
    return context;
}

TEST(Density, WholePixelsLieAtTheSamePlaces) {
    const auto plain = DrawSample(1);
    const auto dense = DrawSample(2);
    ASSERT_EQ(dense->surface()->bounds(), (Rect{0, 0, 120, 60}));
    for (int y = 0; y < 60; y++)
        for (int x = 0; x < 120; x++)
            ASSERT_EQ(dense->surface()->PixelAt({x, y}), plain->surface()->PixelAt({x / 2, y / 2}))
                << x << ", " << y;
}

// The plain rectangle around all ink, and how many plain pixels have differing dense ones.
std::pair<Rect, int> InkAndDetail(const Surface& surface) {
    const int d = surface.density();
    Rect ink;
    int detail = 0;
    for (int y = 0; y < surface.height() / d; y++)
        for (int x = 0; x < surface.width() / d; x++) {
            const uint32_t first = surface.PixelAt({x * d, y * d});
            const uint32_t last = surface.PixelAt({x * d + d - 1, y * d + d - 1});
            detail += first != last;
            if (first != PixelOf(white) || last != PixelOf(white))
                ink = Unite(ink, MakeRect({x, y}, {1, 1}));
        }
    return {ink, detail};
}

TEST(Density, TextsShapesAndDensePicturesHaveDetail) {
    static const std::vector<uint32_t> stripes = [] {
        std::vector<uint32_t> pixels(20 * 20, PixelOf(black));
        for (size_t i = 0; i < pixels.size(); i += 2)
            pixels[i] = PixelOf(white);
        return pixels;
    }();
    const std::function<void(DeviceContext&)> drawings[] = {
        [](DeviceContext& on) {
            on.TextOut({20, 10}, "Summer");
        },
        [](DeviceContext& on) {
            on.Ellipse({20, 10, 50, 30});
        },
        [](DeviceContext& on) {
            on.DrawIcon(Point{20, 10}, Icon(20, 20, stripes, 2));
        },
        [](DeviceContext& on) {
            on.StretchDIBits({20, 10, 30, 20}, {0, 0, 20, 20}, {20, -20}, stripes.data());
        },
    };
    for (const auto& draw : drawings) {
        const auto measure = [&](int density) {
            const auto context = DeviceContext::CreateCompatible(100, 40, density);
            context->FillRect({0, 0, 100, 40}, white);
            draw(*context);
            return InkAndDetail(*context->surface());
        };
        const Rect plain = measure(1).first;
        const auto [dense, detail] = measure(2);
        EXPECT_EQ(Unite(Inflate(plain, 1, 1), dense), Inflate(plain, 1, 1));
        EXPECT_EQ(Unite(Inflate(dense, 1, 1), plain), Inflate(dense, 1, 1));
        EXPECT_GT(detail, 50);
    }
}

} // namespace
} // namespace platform

#include "albumist/toolkit/statics/static.h"

#include "albumist/toolkit/statics/image_loading_static.h"
#include "albumist/toolkit/statics/jpeg_static.h"
#include "albumist/toolkit/statics/preview_static.h"
#include "albumist/toolkit/statics/url_static.h"
#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

class Statics : public ToolkitTest {
protected:
    template <class T, class... Arguments>
    T& Make(Size size, Arguments&&... arguments) {
        OpenDialog();
        AddControl("Static", 10, MakeRect({20, 20}, size));
        return *VQK_SkinControl<T>(dialog, dialog, 10, std::forward<Arguments>(arguments)...);
    }

    // Around everything in a window that is not the ground.
    Rect Inked(WindowHandle window) {
        const Size size = GetWindowRect(window).size();
        Rect inked;
        for (int y = 0; y < size.height; y++)
            for (int x = 0; x < size.width; x++)
                if (ColourAt(window, {x, y}) != skins::ground)
                    inked = Unite(inked, {x, y, x + 1, y + 1});
        return inked;
    }

    WindowHandle OpenPlainWindow() {
        return CreateWindow({.class_name = "Static",
                             .style = WS_POPUP | WS_VISIBLE | SS_NOTIFY,
                             .width = 300,
                             .height = 200});
    }
};

TEST(LabelText, KeepsClearOfAPictureAtAnEdge) {
    using enum VQK_Align;
    const std::pair<VQK_ImageLayout, Rect> cases[] = {
        {{{24, 10}, start, centre}, {34, 10, 110, 40}},  {{{24, 10}, end, end}, {10, 10, 86, 30}},
        {{{200, 50}, start, start}, {109, 39, 110, 40}}, {{{200, 50}, end, {}}, {10, 10, 11, 40}},
        {{{24, 10}, {}, {}}, {10, 10, 110, 40}},
    };
    for (const auto& [image, expected] : cases)
        EXPECT_EQ(VQK_RectBesideImage({10, 10, 110, 40}, image), expected);
}

TEST_F(Statics, ALabelFollowsItsTextStyleAndEnabling) {
    VQK_Static& label = Make<VQK_Static>({60, 40}, GetUIFontDesc());
    EXPECT_TRUE(Inked(label).empty());
    SetWindowText(label, "Paper and ink");
    EXPECT_GT(Inked(label).bottom, 25);
    ModifyStyle(label, 0, SS_RIGHT | SS_CENTERIMAGE);
    SetWindowText(label, "&");
    const Rect sign = Inked(label);
    EXPECT_TRUE(sign.left > 45 && sign.top > 10 && sign.bottom < 30);

    const auto darkest = [&] {
        int least = 255;
        for (int x = sign.left; x < sign.right; x++)
            least = std::min<int>(least, Red(ColourAt(label, {x, sign.bottom - 3})));
        return least;
    };
    EXPECT_LT(darkest(), Red(skins::off));
    EnableWindow(label, false);
    EXPECT_GE(darkest(), Red(skins::off));
}

TEST_F(Statics, ANodeIsAlignedByItsBounds) {
    VQK_NodeStatic& holder = Make<VQK_NodeStatic>({60, 40});
    VWDX_Node square = VWDX_Node::Rectangle(holder.GetDisplay());
    square.Cover({-5, 10, 5, 20});
    holder.SetContent(VWDX_Node::Group(holder.GetDisplay(), VWD_GROUP_OVER, {square}),
                      {-5, 10, 5, 20}, VQK_Align::end, VQK_Align::centre);
    EXPECT_EQ(Inked(holder), (Rect{50, 15, 60, 25}));
    MoveWindow(holder, {100, 50, 130, 70});
    EXPECT_EQ(Inked(holder), (Rect{20, 5, 30, 15}));
    holder.SetContent({}, {});
    EXPECT_TRUE(Inked(holder).empty());
}

TEST_F(Statics, AJpegIsFittedOrCutOffOrMissing) {
    VQK_JpegStatic& picture = Make<VQK_JpegStatic>({100, 66});
    picture.LoadResource(IDB_EXPORT_FOLDER, true);
    EXPECT_EQ(Inked(picture), (Rect{20, 3, 80, 63}));
    picture.LoadResource(IDB_EXPORT_FOLDER, false);
    EXPECT_EQ(Inked(picture), (Rect{0, 0, 100, 66}));
    EXPECT_EQ(ColourAt(picture, {101, 30}), skins::ground);
    const uint8_t no_jpeg[] = {1, 2, 3};
    picture.LoadMemory(no_jpeg, true);
    EXPECT_TRUE(Inked(picture).empty());
}

TEST_F(Statics, APreviewShowsOnlyTheNewestAnswer) {
    VQK_PreviewStatic& preview = Make<VQK_PreviewStatic>({60, 40});
    const auto reply = [&](size_t request, int side, const std::string& error = {}) {
        VWDX_Pixels pixels(side, side);
        std::fill_n(pixels.data(), side * side, PixelOf(black));
        services.requests.at(request).reply(std::move(pixels), error);
    };
    preview.RequestPreview("first", {});
    preview.RequestPreview("second", {});
    EXPECT_EQ(services.requests.at(1).order.box, (Size{54, 34}));
    EXPECT_THAT(services.cancelled, testing::ElementsAre(services.requests[0].number));
    reply(1, 10);
    reply(0, 20);
    EXPECT_EQ(Inked(preview), (Rect{25, 15, 35, 25}));

    preview.RequestPreview("wrong", {});
    reply(2, 10, "A syntax error");
    EXPECT_TRUE(Inked(preview).empty());
    preview.RequestPreview("late", {});
    DestroyWindow(preview);
    reply(3, 10);
}

TEST(PictureFit, ScalesAndCentres) {
    const auto fit = [](UT_FitMode mode, Size area) {
        return UT_JpegStatic::Fit(mode, {400, 200}, area);
    };
    EXPECT_EQ(fit(UT_FitMode::inside, {100, 100}), (vwd_matrix{0.25, 0, 0, 0.25, 0, 25}));
    EXPECT_EQ(fit(UT_FitMode::fill, {100, 100}), (vwd_matrix{0.5, 0, 0, 0.5, -50, 0}));
    EXPECT_EQ(fit(UT_FitMode::natural, {100, 100}), (vwd_matrix{1, 0, 0, 1, -150, -50}));
    EXPECT_EQ(fit(UT_FitMode::inside, {0, 100}), std::nullopt);
    EXPECT_EQ(fit(UT_FitMode::natural, {0, 100}), (vwd_matrix{1, 0, 0, 1, 0, -50}));
}

TEST_F(Statics, APlainPictureKeepsItsSceneWhenAResourceIsMissing) {
    UT_JpegStatic picture;
    ASSERT_TRUE(picture.Create({10, 10, 110, 70}, OpenPlainWindow()));
    EXPECT_TRUE(picture.Attach(IDB_EXPORT_QUALITY, UT_FitMode::fill, {100, 60}));
    EXPECT_TRUE(picture.Attach(IDB_EXPORT_FOLDER, UT_FitMode::inside, {100, 60}));
    EXPECT_THROW(picture.Attach(1, UT_FitMode::inside, {100, 60}), CException);
    ShowWindow(picture, SW_SHOW);
    EXPECT_EQ(Inked(picture), (Rect{20, 0, 80, 60}));
}

TEST_F(Statics, ALinkOpensItsSiteAndLooksVisited) {
    const WindowHandle parent = OpenPlainWindow();
    AddControl("Static", 10, {10, 10, 250, 28}, "https://example.org/", 0, parent);
    URLStatic& link = *SubclassDlgItem(std::make_unique<URLStatic>(), 10, parent);
    EXPECT_EQ(ColourAt(link, {5, 17}), RGB(0, 0, 255));
    host.Click(Middle(link));
    EXPECT_EQ(ColourAt(link, {5, 17}), RGB(0, 0, 127));
    EXPECT_EQ(ColourAt(link, {230, 17}), skins::ground);
    EXPECT_EQ(host.cursor(), CursorShape::hand);
    ASSERT_EQ(host.opened.size(), 1u);
    EXPECT_EQ(host.opened[0].target, "https://example.org/main.cgi?");
}

} // namespace

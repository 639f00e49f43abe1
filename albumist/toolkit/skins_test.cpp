// The scene, the two kinds of skins, and texts.

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/scene/window_hook.h"
#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

class Skins : public ToolkitTest {
protected:
    Skins() { OpenDialog(); }

    VQK_TextRun Lay(std::string_view text, const VQK_TextFormat& format, const Rect& rect) {
        return VQK_LayoutText(dialog.GetDisplay(), text, *GetDefaultGuiFont(), black, format, rect);
    }
};

TEST_F(Skins, LocksNestAndCostOneFrame) {
    const int before = dialog.GetScene().frames_drawn();
    const auto drawn = [&] { return dialog.GetScene().frames_drawn() - before; };
    {
        const VQK_RedrawLock outer(dialog);
        {
            const VQK_RedrawLock inner(dialog);
            dialog.Redraw();
            dialog.Redraw();
        }
        EXPECT_EQ(drawn(), 0);
    }
    EXPECT_EQ(drawn(), 1);
    { const VQK_RedrawLock idle(dialog); }
    EXPECT_EQ(drawn(), 1);
    dialog.RedrawSoon();
    dialog.RedrawSoon();
    host.RunUntilIdle();
    EXPECT_EQ(drawn(), 2);
}

TEST(SkinPieces, LaterCornersDecideTheMargins) {
    const auto places = VQK_PlacePieces(
        {{{4, 5}, {2, 3}, {6, 7}, {3, 2}, {1, 1}, {5, 2}, {8, 9}, {2, 6}, {10, 11}}},
        {100, 200, 200, 260});
    EXPECT_EQ(places[1], MakeRect({108, 200}, {41 * 2, 3}));
    EXPECT_EQ(places[3], MakeRect({100, 207}, {3, 47}));
    EXPECT_EQ(places[4], MakeRect({108, 207}, {87, 47}));
    EXPECT_EQ(places[5], MakeRect({195, 207}, {5, 47}));
    EXPECT_EQ(places[7], MakeRect({108, 254}, {41 * 2, 6}));

    const auto open_below =
        VQK_PlacePieces({{{1, 1}, {1, 1}, {1, 1}, {1, 1}, {1, 1}, {1, 1}}}, {0, 0, 200, 20});
    EXPECT_EQ(open_below[3], (Rect{0, 1, 1, 20}));
}

TEST_F(Skins, AreShownOnceTheyHaveAPlaceAndAState) {
    VQK_FrameSkin frame(dialog.GetDisplay(), skins::push_frame, false, 5);
    VQK_StateImageSet check(dialog.GetDisplay(), skins::check_pictures, true, 6);
    VWDX_Node& group = dialog.GetChildrenGroup();
    group.AppendChild(check.GetNode(), false);
    group.AppendChild(frame.GetNode());
    frame.Place({50, 50, 150, 80});
    check.PlaceAligned({50, 50, 150, 80}, VQK_Align::end, VQK_Align::centre);
    dialog.Redraw();
    EXPECT_EQ(ColourAt(dialog, {100, 65}), skins::ground);
    EXPECT_EQ(group.TagAt({100, 65}), 0);

    frame.SetState(VQK_HOVER);
    check.SetState(VQK_CHECKED_PRESSED);
    dialog.Redraw();
    EXPECT_EQ(ColourAt(dialog, {100, 65}), skins::accent);
    EXPECT_EQ(ColourAt(dialog, {137, 60}), skins::slate);
    EXPECT_EQ(group.TagAt({133, 65}), 5);
    EXPECT_EQ(group.TagAt({134, 65}), 6);

    frame.Place({50, 50, 53, 53}); // Smaller than its corners.
    dialog.Redraw();
    EXPECT_EQ(ColourAt(dialog, {100, 65}), skins::ground);
}

TEST_F(Skins, Mnemonics) {
    using enum VQK_Mnemonics;
    const std::tuple<const char*, VQK_Mnemonics, std::u32string> cases[] = {
        {"&File", underlined, U"_File"},  {"Save && exit", underlined, U"Save & exit"},
        {"Fi&", underlined, U"Fi"},       {"&a&b", underlined, U"a_b"},
        {"é&ü\tx", underlined, U"é_ü x"}, {"&a&&b", plain, U"&a&&b"}};
    for (const auto& [text, mnemonics, expected] : cases) {
        const VQK_TextRun run = Lay(text, {.mnemonics = mnemonics}, {0, 0, 9, 9});
        std::u32string shown;
        for (const vwd_char& character : run.characters) {
            shown += character.font->style & VWD_FONT_UNDERLINE ? U"_" : U"";
            shown += static_cast<char32_t>(character.code);
        }
        EXPECT_EQ(shown, expected) << text;
    }
    EXPECT_TRUE(Lay("text", {}, {0, 0, 100, 0}).characters.empty());
}

TEST_F(Skins, WrapsAndAligns) {
    const VQK_TextFormat wrapped = {.vertical = VQK_Align::start, .lines = VQK_Lines::wrapped};
    const auto lines_of = [&](std::string_view text, int width) { // A digit each, "-" for none.
        const VQK_TextRun run = Lay(text, wrapped, {10, 10, 10 + width, 200});
        std::string lines;
        for (const vwd_char& character : run.characters) {
            const double line =
                (character.position.y - 10 - run.ascent) / (run.ascent + run.descent);
            lines += character.position.x == 0 ? '-' : static_cast<char>('0' + std::lround(line));
        }
        return lines;
    };
    EXPECT_EQ(lines_of("one two", 35), "000-111");
    EXPECT_EQ(lines_of("one two", 200), "0000000");
    EXPECT_EQ(lines_of("a\n\nb", 200), "0--2");
    EXPECT_EQ(lines_of("WWW", 2), "012");

    const VQK_TextRun run =
        Lay("end", {.horizontal = VQK_Align::end, .vertical = VQK_Align::end}, {0, 0, 100, 50});
    EXPECT_DOUBLE_EQ(run.characters[0].position.x, 100 - run.Width());
    EXPECT_DOUBLE_EQ(run.characters[0].position.y, 50 - run.descent);
}

TEST_F(Skins, TheSceneKeepsOffWindowsThatPaintThemselves) {
    const WindowHandle field = AddControl("Edit", 1, {20, 20, 120, 60});
    VQK_ClipHook::Install(field, dialog);
    const Point inside = Middle(field) - GetWindowRect(dialog).corner();
    EXPECT_EQ(ColourAt(dialog, inside), white);
    dialog.Expose();
    EXPECT_EQ(ColourAt(dialog, inside), white);
    MoveWindow(field, {200, 20, 300, 60});
    EXPECT_EQ(ColourAt(dialog, inside), skins::ground);
    MoveWindow(dialog, {100, 100, 600, 500});
    EXPECT_EQ(ColourAt(dialog, inside + Point{180, 0}), white);
    DestroyWindow(field);
    EXPECT_EQ(ColourAt(dialog, inside + Point{180, 0}), skins::ground);
}

} // namespace

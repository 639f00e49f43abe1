#include "albumist/toolkit/controls/edit.h"

#include "albumist/toolkit/controls/spin_button.h"
#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

class SkinnedEdit : public ToolkitTest {
protected:
    static constexpr int id = 10;

    void SetUp() override {
        OpenDialog();
        AddControl("Edit", id, {20, 20, 120, 44}, "", WS_BORDER | WS_TABSTOP);
        edit = VQK_SkinControl<VQK_Edit>(
            dialog, dialog, id, GetUIFontDesc(),
            VQK_EditLook{.selection = skins::accent, .caret = skins::red});
    }

    // The columns of a colour in the row above the letters, as the first and one past the last.
    std::pair<int, int> Columns(Colour colour) {
        std::pair<int, int> found;
        for (int x = 0; x < 100; x++)
            if (ColourAt(*edit, {x, 3}) == colour)
                found = {found.first ? found.first : x, x + 1};
        return found;
    }
    int XOf(size_t index) const { return 2 + edit->GetCharPos(index).x; }
    int WidthOf(std::string_view text) const {
        return GetDC(*edit)->GetTextExtentPoint32(text).width;
    }

    static constexpr std::pair<int, int> nowhere = {};
    VQK_Edit* edit = nullptr;
};

TEST_F(SkinnedEdit, TheCaretFollowsTypingAndBlinks) {
    EXPECT_EQ(Columns(skins::red), nowhere);
    host.Click(Middle(*edit));
    EXPECT_EQ(Columns(skins::red), std::pair(2, 3));
    EXPECT_FALSE(host.caret().visible);

    host.Type("Grüß");
    host.RunUntilIdle();
    EXPECT_EQ(Columns(skins::red).first, XOf(0) + WidthOf("Grüß"));
    host.Key(VK_LEFT);
    EXPECT_EQ(Columns(skins::red).first, XOf(0) + WidthOf("Grü"));
    EXPECT_THAT(dialog.notices, testing::Contains(std::pair(id, EN_CHANGE)).Times(4));

    host.AdvanceClock(system_metrics.caret_blink);
    EXPECT_EQ(Columns(skins::red), nowhere);
    host.AdvanceClock(system_metrics.caret_blink);
    EXPECT_NE(Columns(skins::red), nowhere);
}

TEST_F(SkinnedEdit, TheSelectionShowsOnlyWithTheFocus) {
    SetWindowText(*edit, "one two");
    host.DoubleClick(GetWindowRect(*edit).corner() + Point{XOf(5), 12});
    EXPECT_EQ(Columns(skins::accent), std::pair(XOf(4), XOf(4) + WidthOf("two")));
    EXPECT_EQ(Columns(skins::red), nowhere);
    host.Chord({VK_CONTROL}, 'A');
    host.RunUntilIdle();
    EXPECT_EQ(Columns(skins::accent).first, XOf(0));
    SetFocus(0);
    EXPECT_EQ(Columns(skins::accent), nowhere);
}

TEST_F(SkinnedEdit, TheCaretStaysInSightInALongText) {
    host.Click(Middle(*edit));
    host.Type("A long summer by the sea, and then some");
    EXPECT_GT(Columns(skins::red).first, 90);
    EXPECT_EQ(ColourAt(*edit, {0, 12}), skins::line);
}

TEST_F(SkinnedEdit, WhatAnInputMethodMakesUpShowsUnderlinedAtTheCaret) {
    const auto underlined = [&](int x) { return ColourAt(*edit, {x, 20}) == skins::accent; };
    host.Click(Middle(*edit));
    host.Type("ab");
    host.Key(VK_LEFT);
    host_event::Composing("nnnn", 2);
    host.RunUntilIdle();
    EXPECT_EQ(Columns(skins::red).first, XOf(1) + WidthOf("nn"));
    EXPECT_TRUE(underlined(XOf(1)) && underlined(XOf(1) + WidthOf("nnnn") - 1));
    EXPECT_EQ(GetWindowText(*edit), "ab");

    host_event::Composing(std::string(30, 'n'), 30);
    EXPECT_GT(Columns(skins::red).first, 90);
    host_event::Composing("", 0);
    EXPECT_FALSE(underlined(20));
    EXPECT_EQ(Columns(skins::red).first, XOf(1));
}

TEST_F(SkinnedEdit, ASpinControlClosesItsFrameAndSteps) {
    AddControl("Edit", 11, {20, 60, 100, 84});
    const WindowHandle plain =
        AddControl("msctls_updown32", 12, {}, "", UDS_AUTOBUDDY | UDS_ALIGNRIGHT | UDS_SETBUDDYINT);
    auto* number = VQK_SkinControl<VQK_Edit>(dialog, dialog, 11, GetUIFontDesc(), VQK_spin_edit);
    auto* spin = VQK_SkinControl<VQK_SpinButtonCtrl>(dialog, dialog, 12);
    SetSpinRange(plain, {0, 9});
    for (int x = 7; x < 73; x++)
        ASSERT_EQ(ColourAt(*number, {x, 0}), skins::line) << x;

    const Point up = GetWindowRect(plain).corner() + Point{8, 5};
    host.MovePointer(up);
    host.RunUntilIdle();
    EXPECT_EQ(spin->up_arrow().state(), VQK_HOVER);
    host.Press();
    host.RunUntilIdle();
    EXPECT_EQ(spin->up_arrow().state(), VQK_PRESSED);
    EXPECT_EQ(GetWindowText(*number), "1");
    host.MovePointer(up + Point{0, 12});
    host.RunUntilIdle();
    EXPECT_EQ(spin->up_arrow().state(), VQK_NORMAL);
    EXPECT_EQ(spin->down_arrow().state(), VQK_NORMAL);
    host.Release();
    host.RunUntilIdle();
    EXPECT_EQ(spin->down_arrow().state(), VQK_HOVER);
    host.MovePointer(up + Point{100, 0});
    host.RunUntilIdle();
    EXPECT_EQ(spin->down_arrow().state(), VQK_NORMAL);
}

} // namespace

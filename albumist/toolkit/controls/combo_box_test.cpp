#include "albumist/toolkit/controls/combo_box.h"

#include "albumist/toolkit/toolkit_test.h"

using namespace platform;

namespace {

// With each of the styles in which a combo box can measure its items.
class SkinnedCombo : public ToolkitTest, public testing::WithParamInterface<uint32_t> {
protected:
    static constexpr int id = 10;
    static constexpr int row = 22;

    void SetUp() override {
        OpenDialog();
        AddControl("ComboBox", id, {20, 20, 140, 20 + 24 + 5 * row + 2}, "",
                   CBS_DROPDOWNLIST | CBS_HASSTRINGS | WS_TABSTOP | GetParam());
        combo = VQK_SkinControl<VQK_ComboBox>(dialog, dialog, id, GetUIFontDesc());
    }

    void Fill(int count) {
        for (int i = 0; i < count; i++)
            combo->AddString("Item " + std::to_string(i));
    }
    void Open() {
        host.Click(Middle(*combo));
        host.RunUntilIdle();
        ASSERT_TRUE(IsWindowVisible(list()));
    }
    VQK_ComboDropDown& list() const { return *combo->GetDropDown(); }
    Point OnRow(int index) const {
        return GetWindowRect(list()).corner() + Point{60, 10 + index * row};
    }
    Point OnPart(VQK_ScrollPart part) const {
        return GetWindowRect(list()).corner() + Middle(list().GetScrollBar().GetPartRect(part));
    }
    int Top() {
        host.RunUntilIdle();
        return static_cast<int>(combo->SendMessage(CB_GETTOPINDEX));
    }

    VQK_ComboBox* combo = nullptr;
};

TEST_P(SkinnedCombo, TheMouseChoosesAndKeysLeaveAClosedListAlone) {
    Fill(3);
    EXPECT_EQ(GetWindowRect(*combo).height(), 24);
    Open();
    EXPECT_EQ(combo->state(), VQK_PRESSED);
    EXPECT_EQ(GetWindowRect(list()).size(), (Size{120, 3 * row + 2}));
    host.MovePointer(OnRow(1));
    EXPECT_EQ(ColourAt(list(), {118, 1 + row}), skins::tint);
    EXPECT_EQ(ColourAt(list(), {118, row}), skins::white);
    EXPECT_EQ(ColourAt(list(), {119, 1 + row}), skins::line);
    EXPECT_EQ(combo->GetShownText(), "");
    const auto copy = DeviceContext::CreateCompatible(120, 3 * row);
    list().SendMessage(WM_PRINTCLIENT, reinterpret_cast<WParam>(copy.get()));
    EXPECT_EQ(copy->GetPixel({118, 1 + row}), skins::tint);

    host.Click(OnRow(1));
    host.RunUntilIdle();
    EXPECT_EQ(combo->GetShownText(), "Item 1");
    EXPECT_EQ(combo->state(), VQK_NORMAL);
    EXPECT_THAT(dialog.notices, testing::Contains(std::pair(id, CBN_SELCHANGE)).Times(1));

    host.Key(VK_DOWN);
    host.Key(VK_F4);
    host.Type("i");
    host.RunUntilIdle();
    EXPECT_EQ(combo->GetCurSel(), 1);
    EXPECT_FALSE(IsWindowVisible(list()));
}

TEST_P(SkinnedCombo, AnOpenListIsWorkedByKeys) {
    Fill(20);
    combo->AddString("Last");
    const auto press = [&](std::initializer_list<uint32_t> keys) {
        for (const uint32_t key : keys)
            host.Key(key);
        host.RunUntilIdle();
        return combo->GetCurSel();
    };
    Open();
    EXPECT_EQ(press({VK_DOWN, VK_DOWN, VK_DOWN, VK_UP}), 1);
    EXPECT_EQ(ColourAt(list(), {100, 1 + row}), skins::tint);
    EXPECT_EQ(press({VK_RETURN}), 1);
    EXPECT_FALSE(IsWindowVisible(list()));
    EXPECT_EQ(combo->GetShownText(), "Item 1");
    EXPECT_THAT(dialog.notices, testing::Contains(std::pair(id, CBN_SELCHANGE)).Times(1));

    Open();
    host.Type("l");
    EXPECT_EQ(press({}), 20);
    EXPECT_EQ(press({VK_PRIOR}), 15);
    EXPECT_EQ(press({VK_ESCAPE}), 1);
    EXPECT_FALSE(IsWindowVisible(list()));
    EXPECT_EQ(combo->GetShownText(), "Item 1");
    EXPECT_THAT(dialog.notices, testing::Contains(std::pair(id, CBN_SELCHANGE)).Times(1));
}

TEST_P(SkinnedCombo, TheStoredTextShowsWhileNothingIsChosen) {
    Fill(2);
    SetWindowText(*combo, "Several");
    EXPECT_EQ(combo->GetShownText(), "Several");
    combo->SetCurSel(0);
    EXPECT_EQ(combo->GetShownText(), "Item 0");
    char buffer[4];
    EXPECT_EQ(combo->SendMessage(WM_GETTEXT, sizeof buffer, AsLParam(buffer)), 3);
    EXPECT_STREQ(buffer, "Sev");
    combo->ResetContent();
    host.RunUntilIdle();
    EXPECT_EQ(combo->GetShownText(), "Several");
}

TEST_P(SkinnedCombo, ALongListScrollsAndStaysOpen) {
    Fill(20);
    combo->AddString("An item that is much wider than the box");
    Open();
    EXPECT_GT(GetWindowRect(list()).width(), 240);
    host.Click(OnPart(VQK_LINE_FORWARD));
    EXPECT_EQ(Top(), 1);
    host.Click(OnPart(VQK_PAGE_FORWARD));
    EXPECT_EQ(Top(), 5);
    host.Wheel(1);
    EXPECT_EQ(Top(), 2);
    host.Drag(OnPart(VQK_THUMB), OnPart(VQK_THUMB) + Point{-40, 300});
    EXPECT_EQ(Top(), 16);
    host.Click(OnRow(0));
    host.RunUntilIdle();
    EXPECT_EQ(combo->GetShownText(), "Item 16");
}

INSTANTIATE_TEST_SUITE_P(, SkinnedCombo,
                         testing::Values(0, CBS_OWNERDRAWFIXED, CBS_OWNERDRAWVARIABLE));

} // namespace

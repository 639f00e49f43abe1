#include "albumist/toolkit/controls/radio_combo_selector.h"

#include "albumist/toolkit/toolkit_test.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

// Buttons 1 to 6, the further button 7 and the list 8.
class RadioComboSelector : public ToolkitTest {
protected:
    void SetUp() override {
        OpenDialog();
        for (uintptr_t id = 1; id <= 7; id++)
            AddControl("Button", id, {}, "", BS_AUTORADIOBUTTON);
        list = AddControl("ComboBox", 8, {}, "", CBS_DROPDOWNLIST);
        selector.emplace(dialog, std::vector<unsigned>{1, 2, 3, 4, 5, 6}, 7, 8);
    }

    static std::vector<std::string> Entries(size_t count) {
        std::vector<std::string> entries;
        while (entries.size() < count)
            entries.push_back("Entry " + std::to_string(entries.size()));
        return entries;
    }
    // For each control: hidden, shown, or checked.
    std::string Controls() const {
        std::string controls;
        for (unsigned id = 1; id <= 8; id++) {
            const bool shown = IsWindowVisible(GetDlgItem(dialog, id));
            EXPECT_EQ(selector->UsesControl(id), shown) << id;
            controls += !shown                                                  ? '-'
                        : id < 8 && SendDlgItemMessage(dialog, id, BM_GETCHECK) ? 'x'
                                                                                : 'o';
        }
        return controls;
    }

    WindowHandle list = 0;
    std::optional<UT_RadioComboSelector> selector;
};

TEST_F(RadioComboSelector, EntriesGoOnButtonsAsFarAsTheyReach) {
    const std::tuple<size_t, int, const char*> cases[] = {
        {3, 5, "ooo-----"}, {6, 5, "ooooox--"}, {9, 3, "oooxo-oo"}, {9, 7, "ooooo-xo"}};
    for (const auto& [count, selection, expected] : cases) {
        ASSERT_TRUE(selector->SetEntries(Entries(count)));
        selector->Select(selection);
        EXPECT_EQ(Controls(), expected);
    }
    // The last entries were the same again, which leaves the list alone.
    selector->SetEntries(Entries(9));
    EXPECT_EQ(GetWindowText(list), "Entry 7");
    EXPECT_EQ(GetDlgItemText(dialog, 5), "Entry 4");
}

TEST_F(RadioComboSelector, TheListIsEnabledOnlyWithTheFurtherButton) {
    selector->SetEntries(Entries(9));
    selector->OnButtonClicked(2);
    EXPECT_FALSE(IsWindowEnabled(list));
    SetComboChoice(list, -1);
    selector->OnMoreClicked();
    EXPECT_EQ(selector->GetSelection(), 5);
    EXPECT_TRUE(IsWindowEnabled(list));
    SetComboChoice(list, 3);
    selector->OnListChanged();
    selector->OnButtonClicked(6);
    EXPECT_EQ(selector->GetSelection(), 8);

    DestroyWindow(list);
    EXPECT_FALSE(selector->SetEntries(Entries(10)));
}

} // namespace

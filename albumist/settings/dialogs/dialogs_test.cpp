#include "albumist/language/settings.h"
#include "albumist/screen/bridge/picture.h"
#include "albumist/settings/dialogs/binding_dialog.h"
#include "albumist/settings/dialogs/margins_dialog.h"
#include "albumist/settings/dialogs/margins_preview.h"
#include "albumist/settings/dialogs/print_selection_list.h"
#include "albumist/settings/testing/settings_test.h"
#include "albumist/toolkit/toolkit_test.h"
#include "platform/base/locale.h"
#include "platform/base/test_folder.h"
#include "platform/controls/calls.h"

namespace {

using namespace platform;
using testing::ElementsAre;
using testing::IsEmpty;

// A text with the user's decimal mark.
std::string Local(std::string text) {
    for (size_t at = text.find('#'); at != text.npos; at = text.find('#'))
        text.replace(at, 1, GetUserLocale().decimal_point);
    return text;
}

class SettingsDialogs : public SettingsTest {
protected:
    SettingsDialogs() {
        VQK_SetServices(&services);
        preferences.SetMeasurementUnits(0);
        NewAlbum();
    }
    ~SettingsDialogs() override { VQK_SetServices(nullptr); }

    // Each step runs when the dialog has done all that the one before asked of it.
    template <class Dialog>
    bool Run(std::vector<std::function<void()>> steps) {
        Dialog shown(settings, 0);
        dialog = &shown;
        for (auto& step : steps)
            host.Then(std::move(step));
        return shown.Run();
    }

    WindowHandle Item(unsigned id) const { return GetDlgItem(dialog->window(), id); }
    std::string Text(unsigned id) const { return GetWindowText(Item(id)); }
    bool IsChecked(unsigned id) const { return GetButtonCheck(Item(id)) != 0; }
    Point Middle(unsigned id) const {
        const Rect rect = GetWindowRect(Item(id));
        return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    }
    uint32_t PixelIn(unsigned id, Point point) {
        return host.Pixel(dialog->window(), GetWindowRect(Item(id)).corner() + point -
                                                GetWindowRect(dialog->window()).corner());
    }
    std::function<void()> Click(unsigned id) {
        return [this, id] { host.Click(Middle(id)); };
    }
    std::function<void()> Type(unsigned id, std::string text) {
        return [this, id, text] {
            SetFocus(Item(id));
            SelectAllInField(Item(id));
            host.Type(Local(text));
        };
    }
    std::function<void()> Key(uint32_t key) {
        return [this, key] { host.Key(key); };
    }

    RecordingServices services;
    DLG_SettingsDialog* dialog = nullptr;
};

// ---- Binding

TEST(BindingButtons, KeepWhatTheyDoNotAskFor) {
    using enum ASG_Binding;
    EXPECT_EQ(DLG_BindingAtEdge(left, top_interleaved, {}), left_interleaved);
    EXPECT_EQ(DLG_BindingAtEdge(none, top_interleaved, {}), none);
    EXPECT_EQ(DLG_BindingAtEdge(top, none, {none, left, top_interleaved, top}), top_interleaved);
    EXPECT_EQ(DLG_BindingAtEdge(top, none, {none, left}), none);
    EXPECT_EQ(DLG_BindingFolded(false, left_interleaved), left);
    EXPECT_EQ(DLG_BindingFolded(true, top), top_interleaved);
}

TEST_F(SettingsDialogs, EveryBookletHasItsPicture) {
    for (int variant = 0; variant < 2 * 2 * 3 * 5; variant++) {
        const PRT_RenderMap::Booklet booklet{1 << variant / 4 % 3, (variant & 1) != 0,
                                             static_cast<PP_Orientation>(variant >> 1 & 1),
                                             static_cast<ASG_Binding>(variant / 12)};
        const RC_Ptr<VWDC_Image> picture = DLG_BindingPicture(booklet);
        const bool exists = !booklet.two_sided || booklet.pages_per_side < 4;
        EXPECT_EQ(picture ? picture->size() : Size(), (exists ? Size{118, 108} : Size()))
            << variant;
    }
}

TEST_F(SettingsDialogs, BindingFollowsThePagesOnASide) {
    uint32_t first_picture = 0;
    EXPECT_TRUE(Run<DLG_BindingOptionsDlg>({
        [&] {
            EXPECT_TRUE(IsChecked(IDC_BINDING_NONE) && IsChecked(IDC_ONE_PAGE_A_SIDE));
            EXPECT_FALSE(IsWindowVisible(Item(IDC_FOLDING_SEQUENTIAL)));
            EXPECT_FALSE(IsWindowVisible(Item(IDC_FOLDING_NOTE)));
            first_picture = PixelIn(IDC_BINDING_PICTURE, {59, 50});
        },
        Click(IDC_TWO_PAGES_A_SIDE),
        [&] {
            EXPECT_FALSE(IsWindowEnabled(Item(IDC_BINDING_NONE)));
            EXPECT_TRUE(IsChecked(IDC_BINDING_LEFT));
            EXPECT_NE(PixelIn(IDC_BINDING_PICTURE, {59, 50}), first_picture);
        },
        Click(IDC_BINDING_TOP),
        Click(IDHELP),
        [&] {
            EXPECT_EQ(Text(IDC_SUMMARY_BINDING), "Binding: Top");
            EXPECT_EQ(Text(IDC_FOLDING_NOTE),
                      "Fold each sheet, then stack them. None goes into another.");
            EXPECT_TRUE(IsWindowVisible(Item(IDC_FOLDING_NOTE)));
            EXPECT_EQ(GetWindowRect(Item(IDC_FOLDING_NOTE)).height(),
                      GetWindowRect(Item(IDC_BINDING_NOTE)).height());
            EXPECT_EQ(Text(IDC_SUMMARY_PAGES), "Pages on each side: Two");
            EXPECT_EQ(Text(IDC_SUMMARY_SIDES), "Print on both sides: No");
            EXPECT_EQ(Text(IDC_SUMMARY_ORIENTATION), "Orientation: Portrait");
        },
        Click(IDOK),
    }));
    EXPECT_EQ(album["booklet_settings"].Int("pages_per_side"), 2);
    EXPECT_EQ(album["booklet_settings"].Text("binding"), "top");
    EXPECT_THAT(services.help_topics, ElementsAre(IDD_BINDING));
}

TEST_F(SettingsDialogs, CancelLeavesTheAlbumAsItWas) {
    ASG_TestPanel panel;
    settings.RegisterControlSet(&panel);
    settings.ApplyChanges();
    const std::string before = panel.shown;
    EXPECT_FALSE(Run<DLG_BindingOptionsDlg>({Click(IDC_TWO_PAGES_A_SIDE), Click(IDCANCEL)}));
    EXPECT_FALSE(Run<DLG_MarginsDlg>(
        {Click(IDC_USE_LEFT_HALF), Type(IDC_TOP_MARGIN, "30"), Key(VK_TAB), Key(VK_ESCAPE)}));
    EXPECT_EQ(panel.shown, before);
    EXPECT_EQ(album.updates, 1);
}

TEST_F(SettingsDialogs, AFailureOfTheSettingsClosesTheDialog) {
    ChoosePrinter("Card");
    EXPECT_FALSE(Run<DLG_BindingOptionsDlg>({[&] {
        EXPECT_FALSE(IsWindowEnabled(Item(IDC_BINDING_LEFT)));
        EXPECT_FALSE(IsWindowEnabled(Item(IDC_TWO_PAGES_A_SIDE)));
        settings.NotifyControlSetsFailed();
    }}));
}

// ---- Margins

TEST(MarginsPreview, FacingPagesHaveTheirMarginsExchanged) {
    const auto place = [](ASG_SwapMode swap, Rect area) {
        std::vector<Rect> rects;
        for (const ASG_PreviewPage& page :
             ASG_PlacePreviewPages(area, {200, 100}, {10, -4, 20, 2}, swap))
            rects.insert(rects.end(), {page.page, page.inside});
        return rects;
    };
    EXPECT_THAT(place(ASG_SwapMode::none, {0, 0, 150, 100}),
                ElementsAre(Rect{50, 0, 100, 100}, Rect{60, 5, 99, 100}));
    EXPECT_THAT(place(ASG_SwapMode::left_and_right, {0, 0, 106, 100}),
                ElementsAre(Rect{56, 0, 106, 100}, Rect{66, 5, 105, 100}, Rect{0, 0, 50, 100},
                            Rect{1, 5, 40, 100}));
    EXPECT_THAT(place(ASG_SwapMode::top_and_bottom, {0, 0, 50, 206}),
                ElementsAre(Rect{0, 106, 50, 206}, Rect{10, 111, 49, 206}, Rect{0, 0, 50, 100},
                            Rect{10, 0, 49, 95}));
    EXPECT_THAT(place(ASG_SwapMode::left_and_right, {0, 0, 6, 100}), IsEmpty());
}

TEST_F(SettingsDialogs, AMarginCountsWhenItsFieldIsLeft) {
    const auto shade_near_top = [&] {
        const Size size = GetWindowRect(Item(IDC_MARGINS_PREVIEW)).size();
        return PixelIn(IDC_MARGINS_PREVIEW, {size.width / 2, size.height / 5});
    };
    EXPECT_TRUE(Run<DLG_MarginsDlg>({
        [&] {
            EXPECT_EQ(Text(IDC_TOP_MARGIN), Local("10#00"));
            EXPECT_EQ(Text(IDC_TOP_MARGIN_LEAST), Local("5#00 mm"));
            EXPECT_EQ(shade_near_top(), 0xFFC2C8D8);
        },
        Type(IDC_TOP_MARGIN, "90#5"),
        Key(VK_TAB),
        [&] {
            EXPECT_EQ(GetFocus(), Item(IDC_BOTTOM_MARGIN));
            EXPECT_EQ(shade_near_top(), 0xFFFFFFFF);
        },
        Type(IDC_BOTTOM_MARGIN, "wide"),
        Click(IDC_LEFT_MARGIN),
        [&] { EXPECT_EQ(Text(IDC_BOTTOM_MARGIN), Local("10#00")); },
        Type(IDC_LEFT_MARGIN, "20"),
        Click(IDC_EQUAL_LEFT_AND_RIGHT),
        Type(IDC_RIGHT_MARGIN, "12"),
        Key(VK_RETURN),
    }));
    EXPECT_THAT(settings.GetMargins(), AreMargins(90.5, 10, 15, 12));
    EXPECT_EQ(album["margins"].Float("top"), 90.5);
    EXPECT_FALSE(album["margins"].IsSet("bottom_user_set") || album["margins"].IsSet("horz_symm"));
}

TEST_F(SettingsDialogs, AMarginOutOfRangeIsRefusedHoweverItsFieldIsLeft) {
    const auto refused = [&] {
        EXPECT_THAT(TakeMessages(), ElementsAre(Local("This margin can be from 5#00 to 272#00.")));
        EXPECT_EQ(GetFocus(), Item(IDC_TOP_MARGIN));
        EXPECT_EQ(settings.GetMargins()[ASG_top], 10);
    };
    Run<DLG_MarginsDlg>({Type(IDC_TOP_MARGIN, "4"), Key(VK_TAB), refused,
                         Type(IDC_TOP_MARGIN, "273"), Click(IDC_LEFT_MARGIN), refused,
                         Type(IDC_TOP_MARGIN, "0"), Click(IDOK), refused, Click(IDOK)});
}

TEST_F(SettingsDialogs, MarginsInInchesOfFacingPagesPrintedToTheEdge) {
    preferences.SetMeasurementUnits(1);
    ChoosePrinter("Photo");
    settings.SetPagesPerSideIndex(1);
    settings.SetTopMargin(25.4);
    Run<DLG_MarginsDlg>({
        [&] {
            EXPECT_EQ(Text(IDC_TOP_MARGIN), Local("1#00"));
            EXPECT_EQ(Text(IDC_BOTTOM_MARGIN), Local("0#00"));
            EXPECT_EQ(Text(IDC_LEFT_MARGIN_LABEL), "Inside");
            EXPECT_EQ(Text(IDC_USE_RIGHT_HALF), "Outside half");
        },
        Type(IDC_LEFT_MARGIN, "0#5"),
        Key(VK_TAB),
        Type(IDC_TOP_MARGIN, "0"),
        Click(IDOK),
    });
    EXPECT_THAT(settings.GetMargins(), AreMargins(-3, -3, 12.7, 0));
}

// A program reads its locale once, so this one is started again in a locale made for it.
TEST(DecimalComma, ShowsInTheMarginsDialogAndNowhereElse) {
    const TestFolder folder;
    const std::string make = "localedef -i de_DE -f UTF-8 '" + folder.system() + "/de_DE.UTF-8'";
    ASSERT_EQ(std::system(make.c_str()), 0) << "This needs the package `locales`.";
    // The C library never frees its copy of LOCPATH.
    const std::string again = "LSAN_OPTIONS=detect_leaks=0 LOCPATH='" + folder.system() +
                              "' LC_ALL=de_DE.UTF-8 '" +
                              std::filesystem::read_symlink("/proc/self/exe").string() +
                              "' --gtest_brief=1 --gtest_also_run_disabled_tests"
                              " --gtest_filter='SettingsDialogs.*'";
    EXPECT_EQ(std::system(again.c_str()), 0);
}

// Run by the test above.
TEST_F(SettingsDialogs, DISABLED_WhatIsStoredKeepsItsPointsBesideADecimalComma) {
    ASSERT_EQ(GetUserLocale().decimal_point, ",");
    EXPECT_TRUE(Run<DLG_MarginsDlg>({Type(IDC_TOP_MARGIN, "12,5"), Click(IDOK)}));
    EXPECT_EQ(settings.GetOverprintNames()[1], "0.5 mm");
    const std::string saved = album.Save();
    EXPECT_THAT(saved, testing::HasSubstr("12.5"));
    settings.SetAllAutomatic();
    ASSERT_TRUE(OpenAlbum(saved, false));
    EXPECT_EQ(settings.GetMargins()[ASG_top], 12.5);
}

// ---- The sheets to print

class SheetList : public ToolkitTest {};

TEST_F(SheetList, ShowsAndReadsTheTicks) {
    OpenDialog();
    PRT_PrintSelnCtrl list;
    list.Init(dialog, GetUIFontDesc());
    ASSERT_TRUE(list.Create(dialog.window(), {10, 10, 200, 150}, 1));
    PRT_PrintSelection selection;
    selection.SetRenderMap(nullptr, 5, true, {});
    selection.SelectAll();
    ASSERT_TRUE(list.SetSelection(selection));
    ASSERT_EQ(list.GetCount(), 3);
    EXPECT_EQ(list.GetText(1), "Pages 3, 4");
    host.RunUntilIdle();

    host.Click(GetWindowRect(list.window()).corner() + Point{60, 10});
    host.RunUntilIdle();
    list.ReadChecks(selection);
    EXPECT_THAT(selection.GetSelectedSides(), ElementsAre(2, 3, 4, 5));
    selection.SelectAll();
    list.SetSelection(selection);
    EXPECT_EQ(list.GetCheck(0), 1);
    selection.SetRenderMap(nullptr, 5, false, {});
    list.SetSelection(selection);
    EXPECT_EQ(list.GetCount(), 5);
}

} // namespace

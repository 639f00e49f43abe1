#include <functional>
#include <random>

#include "albumist/settings/testing/settings_test.h"
#include "platform/testing/seed.h"

namespace {

using PageMargins = SettingsTest;

TEST_F(PageMargins, AutomaticOnesFollowThePrinterAndTheSheet) {
    NewAlbum();
    EXPECT_THAT(settings.GetPageLimits(), AreMargins(5, 5, 5, 5));
    EXPECT_THAT(settings.GetMargins(), AreMargins(10, 10, 10, 10));

    // The fold is at no edge of the sheet, but its margin is that of the outer side.
    settings.SetPagesPerSideIndex(1);
    EXPECT_EQ(settings.GetSwapMode(), ASG_SwapMode::left_and_right);
    EXPECT_THAT(settings.GetPageLimits(), AreMargins(5, 5, 5, 0));
    EXPECT_THAT(settings.GetMargins(), AreMargins(10, 10, 10, 10));

    ChoosePrinter("Photo");
    settings.SetBorderlessRequested(false);
    settings.SetDuplex(true);
    EXPECT_THAT(settings.GetPageLimits(), AreMargins(3, 3, 0, 14));
    settings.SetPagesPerSideIndex(0);
    EXPECT_THAT(settings.GetMargins(), AreMargins(14, 14, 10, 10));
    settings.SetPageOrientation(PP_Orientation::landscape);
    EXPECT_THAT(settings.GetPageLimits(), AreMargins(3, 3, 3, 14));

    settings.SetAlbumType(ASG_AlbumType::photo_size);
    EXPECT_THAT(settings.GetMargins(), AreMargins(3, 3, 14, 14));
}

TEST_F(PageMargins, PrintsToTheEdgeReachBeyondIt) {
    NewAlbum();
    ChoosePrinter("Photo");
    settings.SetBorderlessOverprint(PP_Overprint::medium);
    EXPECT_THAT(settings.GetMargins(), AreMargins(-2, -2, -2, -2));
    settings.SetTopMargin(12);
    settings.SetBottomMargin(-3);
    EXPECT_THAT(settings.GetMargins(), AreMargins(12, -2, -2, -2));
    settings.SetTopMargin(0);
    settings.CommitSettings();
    EXPECT_THAT(settings.GetMargins(), AreMargins(-2, -2, -2, -2));
    EXPECT_FALSE(album["margins"].IsSet("top_user_set"));
    EXPECT_EQ(album["printer_settings"].Text("e2e_overprint"), "medium");

    settings.SetTopMargin(12);
    settings.SetBorderlessRequested(false);
    EXPECT_THAT(settings.GetMargins(), AreMargins(14, 14, 10, 10));
}

TEST_F(PageMargins, ThePersonsOwnStayWithinTheLimits) {
    NewAlbum();
    settings.SetTopMargin(272.1);
    settings.SetLeftMargin(-1);
    EXPECT_THAT(settings.GetMargins(), AreMargins(10, 10, 10, 10));
    settings.SetTopMargin(272);
    EXPECT_THAT(settings.GetMaxMargins(), AreMargins(272, 10, 185, 185));

    settings.SetTopMargin(20);
    settings.SetVerticalSymmetry(true);
    EXPECT_THAT(settings.GetMargins(), AreMargins(15, 15, 10, 10));
    settings.SetBottomMargin(30);
    EXPECT_THAT(settings.GetMargins(), AreMargins(30, 30, 10, 10));
    EXPECT_THAT(settings.GetMaxMargins(), AreMargins(141, 141, 185, 185));
    settings.CommitSettings();
    EXPECT_TRUE(album["margins"].IsSet("vert_symm"));

    OpenAlbum(album.Save());
    settings.SetBottomMargin(40);
    EXPECT_THAT(settings.GetMargins(), AreMargins(30, 40, 10, 10));
}

TEST_F(PageMargins, TooWideOnesAreNarrowed) {
    constexpr double automatic = -1;
    const struct {
        ASG_Margins stored;
        ASG_Margins fitted;
    } cases[] = {
        {{automatic, 200, 280, automatic}, {10, 185, 272, 10}},
        {{120, 120, 200, 100}, {97.5, 97.5, 191, 91}},
        {{150, 100, 300, 6}, {95, 100, 277, 5}},
        {{2, automatic, automatic, automatic}, {5, 10, 10, 10}},
    };
    for (const auto& c : cases) {
        std::string margins;
        const char* names[] = {"top", "bottom", "left", "right"};
        for (ASG_Side side : ASG_all_sides) {
            margins += names[side] + ("=" + std::to_string(c.stored[side])) + "," + names[side] +
                       "_user_set=" + (c.stored[side] == automatic ? "0," : "1,");
        }
        OpenAlbum(
            "[struct printer_settings = [struct orientation = \"landscape\"], margins = [struct " +
            margins + "]]");
        EXPECT_EQ(settings.GetMargins(), c.fitted);
    }
}

TEST_F(PageMargins, ANarrowPaperTakesNoneBelowWhatThePrinterCanPrint) {
    NewAlbum();
    settings.UseRightHalf();
    settings.UseTopHalf();
    ChoosePaper("A5");
    EXPECT_THAT(settings.GetMargins(), AreMargins(5, 148.5, 5, 5));
    settings.UseLeftHalf();
    settings.CommitSettings();
    EXPECT_THAT(settings.GetMargins(), AreMargins(5, 5, 5, 74));

    ChoosePrinter("Card");
    ChoosePaper("Card");
    EXPECT_THAT(settings.GetMargins(), AreMargins(5, 5, 2, 37));
    EXPECT_THAT(settings.GetPageLimits(), AreMargins(2, 2, 2, 2));
}

TEST_F(PageMargins, ANewContactSheetKeepsFromTheEdgesThatThePrinterReaches) {
    NewAlbum();
    ChoosePrinter("PDF file");
    EXPECT_THAT(settings.GetMargins(), AreMargins(0, 0, 0, 0));
    settings.SetAlbumType(ASG_AlbumType::contact_sheet);
    EXPECT_THAT(settings.GetMargins(), AreMargins(10, 10, 10, 10));
    settings.CommitSettings();
    EXPECT_TRUE(album["margins"].IsSet("left_user_set"));
    settings.SetAllAutomatic();
    EXPECT_THAT(settings.GetMargins(), AreMargins(0, 0, 0, 0));
    settings.SetAlbumType(ASG_AlbumType::free_layout);
    EXPECT_THAT(settings.GetMargins(), AreMargins(0, 0, 0, 0));
}

TEST_F(PageMargins, PresetsLeaveHalfThePageWhateverWasBefore) {
    NewAlbum();
    settings.SetBottomMargin(250);
    settings.UseBottomHalf();
    EXPECT_THAT(settings.GetMargins(), AreMargins(148.5, 5, 5, 5));
    settings.UseTopHalf();
    EXPECT_THAT(settings.GetMargins(), AreMargins(5, 148.5, 5, 5));
    settings.UseLeftHalf();
    EXPECT_THAT(settings.GetMargins(), AreMargins(5, 5, 5, 105));
    settings.UseRightHalf();
    EXPECT_THAT(settings.GetMargins(), AreMargins(5, 5, 105, 5));
    settings.UseMinimumMargins();
    EXPECT_THAT(settings.GetMargins(), AreMargins(5, 5, 5, 5));
    settings.SetAllAutomatic();
    EXPECT_THAT(settings.GetMargins(), AreMargins(10, 10, 10, 10));
}

// As undoing does it.
TEST_F(PageMargins, LoadingTheSettingsAnewChangesNone) {
    std::mt19937 random(platform::TestSeed());
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    const std::function<void()> moves[] = {
        [&] { settings.SetMargin(ASG_all_sides[size_t(below(4))], below(2900) / 10.0 - 3); },
        [&] { settings.SetHorizontalSymmetry(below(2)); },
        [&] { settings.SetVerticalSymmetry(below(2)); },
        [&] { settings.UseTopHalf(); },
        [&] { settings.UseRightHalf(); },
        [&] { settings.UseMinimumMargins(); },
        [&] { settings.SetPagesPerSideIndex(below(2)); },
        [&] { settings.SetDuplex(below(2)); },
        [&] { settings.SetBorderlessRequested(below(2)); },
        [&] { settings.SetPageOrientation(PP_Orientation(below(2))); },
        [&] { ChoosePaper(below(2) ? "A5" : "A4"); },
        [&] { ChoosePrinter(below(2) ? "Photo" : "Lab 10"); },
    };
    NewAlbum();
    for (int step = 0; step < 300 && !HasFailure(); step++) {
        for (int i = below(3); i >= 0; i--)
            moves[below(int(std::size(moves)))]();
        settings.SetHorizontalSymmetry(false); // Nobody holds these while a step is undone.
        settings.SetVerticalSymmetry(false);
        settings.CommitSettings();
        const std::string saved = album.Save();
        settings.ReloadFromAlbum(false);
        EXPECT_EQ(album.Save(), saved) << "Step " << step;
    }
    TakeMessages();
}

} // namespace

#include <random>

#include "albumist/language/settings.h"
#include "albumist/settings/exceptions.h"
#include "albumist/settings/testing/settings_test.h"
#include "platform/base/patience.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/private_print_service.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

using Orchestrator = SettingsTest;

std::string Adjusted(unsigned line) {
    return ASG_Text(IDS_SETTINGS_ADJUSTED) + "\n" + ASG_Text(line);
}

// Changes something as a person at the control panel would. `everything` goes beyond printer,
// paper, orientation, sides and album type.
void ChangeSomething(ASG_Orchestrator& s, std::mt19937& random, bool everything) {
    const auto below = [&](size_t count) { return count ? static_cast<int>(random() % count) : 0; };
    const std::function<void()> changes[] = {
        [&] { s.SetPrinterIndex(below(s.GetPrinterNames().size())); },
        [&] { s.SetPhysSizeIndex(below(s.GetPhysSizeNames().size())); },
        [&] { s.SetPageOrientation(static_cast<PP_Orientation>(below(2))); },
        [&] { s.SetDuplex(below(2)); },
        [&] { s.SetAlbumTypeIndex(below(s.GetAlbumTypeNames().size())); },
        [&] { s.SetPagesPerSideIndex(below(2)); },
        [&] { s.SetBindingIndex(below(3)); },
        [&] { s.SetBorderlessRequested(below(2)); },
        [&] { s.SetBorderlessOverprint(static_cast<PP_Overprint>(below(4))); },
        [&] { s.SetLayout(below(s.GetLayoutNames().size())); },
        [&] { s.SetOverprintIndex(below(7)); },
        [&] { s.SetCartridgeChoice(below(2)); },
        [&] { s.SetMediaTypeChoice(below(4)); },
        [&] { s.SetPaperSourceIndex(below(2)); },
        [&] { s.SetDuplexUnit(below(2)); },
        [&] { s.SetQuality(100 << below(3)); },
        [&] { s.SetCopies(1 + below(3)); },
        [&] { s.SetPhotoSizeIndex(below(s.GetPhotoSizeNames().size())); },
        [&] { s.SetPhotoWidth(20 + below(100)); },
        [&] { s.SetRowsColumnsIndex(below(15)); },
        [&] { s.SetMargin(ASG_all_sides[below(4)], 15 + below(5)); },
        [&] { s.SetFrontCover(below(2)); },
    };
    changes[below(everything ? std::size(changes) : 5)]();
}

struct NoPrinters : AB_SpecialPrinterPixie {
    std::vector<std::string> GetPrinterList() const override { return {}; }
};

TEST_F(Orchestrator, AnAlbumNeedsNoPrinter) {
    NoPrinters none;
    settings.Init(album, none, preferences);
    ASSERT_TRUE(ASG_InitDependencyGraph());
    ASSERT_TRUE(settings.Reset(true));

    const ASG_Record stored = album["printer_settings"];
    EXPECT_EQ(stored.Text("printer_name"), "");
    EXPECT_EQ(stored.Int("paper_id"), 9);
    EXPECT_EQ(stored.Size("paper_length", "paper_width"), (ASG_Size{297, 210}));
    EXPECT_EQ(stored.Size("page_height", "page_width"), (ASG_Size{297, 210}));
    EXPECT_EQ(stored.Text("orientation"), "portrait");
    for (const char* side : {"top", "bottom", "left", "right"})
        EXPECT_EQ(album["margins"].Float(side), 10);
    EXPECT_THAT(settings.GetPrinterNames(), ElementsAre("No printer"));
    EXPECT_THAT(settings.GetPhysSizeNames(), ElementsAre("A4", "Letter"));
    EXPECT_EQ(album.updates, 1);
}

TEST_F(Orchestrator, AChangeTravelsOnlyAsFarAsItMakesADifference) {
    NewAlbum();
    ASG_TestPanel panel;
    settings.RegisterControlSet(&panel);
    const ici::Root booklet = album.GetBookletSettings();
    album.changed.clear();

    settings.SetDuplex(true); // Which this printer cannot.
    settings.SetTopMargin(20);
    EXPECT_EQ(panel.refreshes, 2);
    ASSERT_TRUE(settings.CommitSettings());
    EXPECT_THAT(album.changed, ElementsAre("margins"));
    EXPECT_TRUE(ici::same(booklet, album.GetBookletSettings()));
    EXPECT_EQ(album.updates, 2);
}

TEST_F(Orchestrator, EveryWalkEndsWhereComputingAllAgainDoes) {
    std::mt19937 random(platform::TestSeed());
    ASG_TestPanel panel;
    NewAlbum();
    for (int step = 0; step < 1500; step++) {
        SCOPED_TRACE(step);
        const bool watched = step % 3 != 0; // Without a panel less is computed in between.
        if (watched)
            settings.RegisterControlSet(&panel);
        ChangeSomething(settings, random, step >= 500);
        ASSERT_TRUE(settings.CommitSettings());
        settings.UnregisterControlSet(&panel);

        settings.Checkpoint();
        panel.OnSettingsChanged(&settings);
        const std::string shown = panel.shown;
        const auto mode = printer.MakePrintDialogData()->hDevMode;
        album.changed.clear();
        settings.graph().InvalidateAll();
        settings.RegisterControlSet(&panel);
        ASSERT_TRUE(settings.CommitSettings());
        ASSERT_THAT(album.changed, IsEmpty()) << shown;
        ASSERT_EQ(panel.shown, shown);
        ASSERT_TRUE(printer.MakePrintDialogData()->hDevMode == mode) << shown;
        settings.RestoreCheckpoint();
    }
}

TEST_F(Orchestrator, AnAlbumOpensAsItWasSavedWhateverCameBetween) {
    std::mt19937 random(platform::TestSeed());
    NewAlbum();
    for (int step = 0; step < 300; step++) {
        const auto wander = [&] {
            for (int i = 0; i < 6; i++) {
                ChangeSomething(settings, random, i % 2);
                ASSERT_TRUE(settings.CommitSettings());
            }
        };
        wander();
        const std::string saved = album.Save();
        wander();
        ASSERT_TRUE(OpenAlbum(saved, step % 2));
        ASSERT_THAT(album.changed, IsEmpty()) << saved << "\n" << album.Save();
    }
}

TEST_F(Orchestrator, ANewAlbumBeginsWithTheLastChoices) {
    NewAlbum();
    ChoosePrinter("Photo");
    settings.SetBorderlessRequested(false);
    ChoosePaper("A5");
    settings.SetPageOrientation(PP_Orientation::landscape);
    settings.SetDuplex(true);
    settings.SetPagesPerSideIndex(1);
    settings.SetCartridgeChoice(1);
    settings.SetMediaTypeChoice(1);
    settings.SetPaperSourceIndex(1);
    settings.SetQuality(PP_best_quality);
    settings.SetLeftMargin(25);
    settings.SetBackCover(false);
    settings.CommitSettings();
    const std::string last = album.Save();

    for (bool at_start_up : {false, true}) {
        ASSERT_TRUE(NewAlbum(at_start_up));
        EXPECT_EQ(settings.GetQuality(), PP_best_quality);
        album.Load(last);
        settings.CommitSettings();
        EXPECT_THAT(album.changed, IsEmpty());
    }
    EXPECT_EQ(Preferences().Text("album_type"), "booklet");
    EXPECT_EQ(Preferences().Int("back_cover"), 1);
    EXPECT_TRUE(Preferences()["front_cover"].is_null());
}

TEST_F(Orchestrator, CancelPutsEverythingBackThePrinterToo) {
    NewAlbum();
    ChoosePrinter("Photo");
    ASG_TestPanel panel;
    ASG_TestPanel dialog;
    settings.RegisterControlSet(&panel);
    settings.ApplyChanges();
    const std::string before = panel.shown;
    const auto mode = printer.MakePrintDialogData()->hDevMode;

    settings.Checkpoint();
    settings.RegisterControlSet(&dialog);
    settings.SetDuplex(true);
    settings.Checkpoint();
    settings.SetPagesPerSideIndex(1);
    settings.DiscardCheckpoint();
    settings.UseTopHalf();
    EXPECT_EQ(panel.refreshes, 1);
    EXPECT_EQ(settings.GetPagesPerSide(), 2);
    EXPECT_NE(printer.GetDuplex(), PP_Duplex::simplex);

    settings.RestoreCheckpoint();
    EXPECT_EQ(panel.refreshes, 2);
    EXPECT_EQ(dialog.refreshes, 3);
    EXPECT_EQ(panel.shown, before);
    EXPECT_TRUE(printer.MakePrintDialogData()->hDevMode == mode);
}

TEST_F(Orchestrator, AnAlbumWhosePrinterIsAwayIsShownOnTheNextAndKeepsItsOwn) {
    NewAlbum();
    ChoosePrinter("PDF file");
    ChoosePaper("A5");
    const std::string a5 = album.Save();
    ChoosePaper("A3");
    const std::string a3 = album.Save();
    EXPECT_THAT(settings.GetMargins(), AreMargins(0, 0, 0, 0));
    const auto elsewhere = [](std::string text) {
        return text.replace(text.find("PDF file"), 8, "Far away");
    };
    ChoosePrinter("Lab 10");

    ASSERT_TRUE(OpenAlbum(elsewhere(a5)));
    EXPECT_EQ(printer.GetPrinterName(), "Lab 10");
    EXPECT_EQ(album["printer_settings"].Text("printer_name"), "Far away");
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{210, 148}));
    EXPECT_THAT(settings.GetMargins(), AreMargins(10, 10, 10, 10));
    EXPECT_THAT(TakeMessages(), IsEmpty());

    ASSERT_TRUE(OpenAlbum(elsewhere(a3), false));
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{297, 210}));
    EXPECT_THAT(TakeMessages(), ElementsAre(Adjusted(IDS_PAPER_ADJUSTED)));

    // What is saved now opens again where the printer is, as if nothing had been between.
    settings.SetPageOrientation(PP_Orientation::landscape);
    ASSERT_TRUE(settings.CommitSettings());
    const std::string kept = album.Save();
    ASSERT_TRUE(OpenAlbum(kept));
    EXPECT_EQ(album.Save(), kept);
    EXPECT_FALSE(settings.IsOwnPrinterBack());
    printers.Describe("Far away", "resolutions = 300\npaper = 9 210 297 A4\npaper = 8 297 420 A3");
    EXPECT_TRUE(settings.IsOwnPrinterBack());
    ASSERT_TRUE(settings.ReloadFromAlbum(false));
    EXPECT_EQ(printer.GetPrinterName(), "Far away");
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{297, 420}));
    EXPECT_FALSE(album["printer_settings"].Record("when_back"));
    printers.Remove("Far away");

    // A person who chooses takes leave of it.
    ASSERT_TRUE(OpenAlbum(kept));
    ChoosePaper("A5");
    EXPECT_EQ(album["printer_settings"].Text("printer_name"), "Lab 10");
    EXPECT_FALSE(album["printer_settings"].Record("when_back"));
}

TEST_F(Orchestrator, TheLastChoicesOutlastAStartWithoutTheirPrinter) {
    const std::string description = "resolutions = 300\npaper = 11 148 210 A5";
    printers.Describe("Travel", description);
    NewAlbum();
    ChoosePrinter("Travel");
    printers.Remove("Travel");
    NewAlbum();
    EXPECT_EQ(printer.GetPrinterName(), "Lab 10");
    printers.Describe("Travel", description);
    NewAlbum();
    EXPECT_EQ(printer.GetPrinterName(), "Travel");
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{210, 148}));
}

TEST_F(Orchestrator, ANewAlbumWhosePrinterComesLateFindsTheLastChoicesForIt) {
    const std::string description = printers.Text("Photo");
    for (const bool to_the_edge : {false, true}) {
        NewAlbum();
        ChoosePrinter("Photo");
        settings.SetCartridgeChoice(1);
        settings.SetDuplex(true);
        settings.SetBorderlessRequested(to_the_edge);
        settings.SetBorderlessOverprint(PP_Overprint::small);
        settings.SetMediaTypeChoice(1);
        settings.CommitSettings();
        const std::string chosen = album.Save();
        printers.Remove("Photo");
        NewAlbum();
        EXPECT_EQ(printer.GetPrinterName(), "Lab 10");
        printers.Describe("Photo", description);
        ASSERT_TRUE(settings.ReloadFromAlbum(false));
        EXPECT_EQ(album.Save(), chosen);
    }
}

TEST_F(Orchestrator, TheFirstAlbumWaitsForNoServiceAndGetsItsDefaultPrinterLater) {
    printers.Remove("Lab 10");
    std::optional silent = platform::SilentPrintService(getenv("CUPS_SERVER"));
    platform::SetDiskPatience(std::chrono::seconds(2)); // As a thread with windows does.
    const auto start = std::chrono::steady_clock::now();
    NewAlbum();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(4));
    EXPECT_EQ(printer.GetPrinterName(), "Card");
    EXPECT_FALSE(Preferences().Text("printer_name"));
    EXPECT_FALSE(settings.IsOwnPrinterBack());

    // Until then it keeps its paper, whatever another album has been set to.
    const std::string begun = album.Save();
    ChoosePaper("Card");
    ASSERT_TRUE(OpenAlbum(begun, false));
    EXPECT_EQ(album.Save(), begun);
    platform::SetDiskPatience({});

    silent.reset();
    const platform::PrivatePrintService service;
    ASSERT_TRUE(platform::WaitForPrinter(""));
    EXPECT_TRUE(settings.IsOwnPrinterBack());
    ASSERT_TRUE(settings.ReloadFromAlbum(false));
    EXPECT_EQ(printer.GetPrinterName(), service.printer);
    EXPECT_EQ(Preferences().Text("printer_name"), service.printer);
    EXPECT_FALSE(album["printer_settings"].Record("when_back"));
    EXPECT_THAT(TakeMessages(), IsEmpty());
}

TEST_F(Orchestrator, SidesAndMarginsOutlastAPrinterThatStandsIn) {
    const std::string description = printers.Text("Photo");
    NewAlbum();
    ChoosePrinter("Photo");
    settings.SetDuplex(true);
    settings.SetTopMargin(-3); // As far as this printer goes beyond the edge.
    settings.SetLeftMargin(2);
    settings.CommitSettings();
    const std::string chosen = album.Save();
    const auto bring_back = [&] {
        printers.Describe("Photo", description);
        EXPECT_TRUE(settings.ReloadFromAlbum(false));
        EXPECT_EQ(printer.GetPrinterName(), "Photo");
    };
    printers.Remove("Photo");
    ASSERT_TRUE(OpenAlbum(chosen));
    EXPECT_EQ(settings.GetMargins()[ASG_left], 5);
    settings.CommitSettings();
    const std::string kept = album.Save();
    bring_back();
    EXPECT_EQ(album.Save(), chosen);

    printers.Remove("Photo");
    ASSERT_TRUE(OpenAlbum(kept));
    EXPECT_EQ(album.Save(), kept);
    ChoosePrinter("PDF file"); // It prints on both sides too, and is the album's from now on.
    EXPECT_FALSE(album["printer_settings"].Record("when_back"));
    EXPECT_FALSE(album["margins"].Record("when_back"));

    ASSERT_TRUE(OpenAlbum(kept));
    settings.SetDuplex(false);
    settings.SetLeftMargin(20);
    settings.CommitSettings();
    bring_back();
    EXPECT_FALSE(settings.IsDuplexOn());
    EXPECT_EQ(settings.GetMargins()[ASG_left], 20);
}

TEST_F(Orchestrator, TellsWhichTypeAndPhotoSizeCouldNotBeKept) {
    ASSERT_TRUE(OpenAlbum(R"([struct printer_settings = [struct printer_name = "Card"],
        contact_sheet_settings = [struct num_rows = 4, num_cols = 3]])"));
    EXPECT_EQ(settings.GetAlbumType(), ASG_AlbumType::free_layout);
    EXPECT_THAT(TakeMessages(), ElementsAre(Adjusted(IDS_ALBUM_TYPE_ADJUSTED)));

    ASSERT_TRUE(OpenAlbum(R"([struct printer_settings = [struct printer_name = "Lab 10",
            paper_length = 297.0, paper_width = 210.0],
        fixed_options = [struct photo_height = 400.0, photo_width = 5.0]])"));
    EXPECT_TRUE(IsNearlyEqualEitherWay(settings.GetPhotoSize(), {257, 10}));
    EXPECT_THAT(TakeMessages(), ElementsAre(Adjusted(IDS_PHOTO_SIZE_ADJUSTED)));

    EXPECT_TRUE(settings.ReloadAfterPreferences());
}

TEST_F(Orchestrator, NonsenseInAnAlbumIsAsGoodAsNothing) {
    ASSERT_TRUE(OpenAlbum(R"([struct
        printer_settings = [struct printer_name = 7, paper_length = "long", paper_width = 1e300,
                                   paper_id = 99999, extddi_media = -5, e2e_overprint = "huge"],
        margins = [struct top = 1e300, top_user_set = 1, left = "wide", left_user_set = 1,
                          right = -1e300, right_user_set = 1],
        booklet_settings = [struct pages_per_side = 3, binding = 1],
        contact_sheet_settings = [struct num_rows = 0, num_cols = 2000000000, exif = 1]])"));
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{297, 210}));
    const ASG_Margins& margins = settings.GetMargins();
    EXPECT_THAT(margins, AreMargins(272, 10, 10, 5));
    EXPECT_EQ(settings.GetContactRows(), 3);
    EXPECT_EQ(settings.GetContactColumns(), 3);
    EXPECT_EQ(settings.GetContactInfoLevel(), 2);
}

TEST_F(Orchestrator, AnAlbumThatCannotStoreLeavesThePreferencesAlone) {
    NewAlbum();
    album.failing_key = "margins";
    settings.SetTopMargin(20);
    EXPECT_FALSE(settings.CommitSettings());
    EXPECT_EQ(Preferences().Float("mgn_tval"), 10);
    EXPECT_EQ(album.updates, 1);
    EXPECT_FALSE(settings.Reset(false));
    EXPECT_EQ(settings.load_mode(), ASG_LoadMode::Interactive);
}

TEST_F(Orchestrator, SettingsThatWereNeverLoadedLeaveThePrinterAloneUntilCommitted) {
    settings.Init(album, printer, preferences);
    settings.SetPageOrientation(PP_Orientation::landscape);
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{210, 297}));
    EXPECT_EQ(printer.GetPrinterName(), "");
    settings.CommitSettings();
    EXPECT_EQ(printer.GetPrinterName(), "Lab 10");
    EXPECT_EQ(printer.GetOrientation(), PP_Orientation::landscape);
}

// ---- Printers that fail

class FailingPrinter : public SettingsTest {
protected:
    FailingPrinter() { settings.RegisterControlSet(&panel); }
    void ExpectPrinter(const std::string& name) {
        EXPECT_THAT(panel.shown, HasSubstr("*" + name));
        EXPECT_EQ(printer.GetPrinterName(), name);
        EXPECT_EQ(album["printer_settings"].Text("printer_name"), name);
    }
    ASG_TestPanel panel;
};

TEST_F(FailingPrinter, TheChoiceGoesBackWhenAPrinterCannotBeOpened) {
    printers.Amend("Photo", "vanishes = when_used");
    NewAlbum();
    ChoosePaper("A5");
    ChoosePrinter("Photo");
    ExpectPrinter("Lab 10");
    EXPECT_EQ(printer.GetPaperSize(), (ASG_Size{210, 148}));
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("“Photo” cannot be used")));

    ASSERT_TRUE(OpenAlbum(R"([struct printer_settings = [struct printer_name = "Photo"]])"));
    ExpectPrinter("Lab 10");
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("“Photo” cannot be used")));
}

TEST_F(FailingPrinter, OneThatIsAwayStaysTheAlbumsAndAnswersAsBefore) {
    const std::string description = "resolutions = 300\nmargins = 4 4 4 4\npaper = 11 148 210 A5";
    for (bool announced : {false, true}) {
        printers.Describe("Away", description);
        NewAlbum();
        ChoosePrinter("Away");
        const std::string saved = album.Save();
        printers.Remove("Away");
        if (announced)
            settings.OnPrintersChanged();
        EXPECT_TRUE(settings.IsPrinterAway());
        EXPECT_TRUE(settings.CommitSettings());
        EXPECT_EQ(album.Save(), saved);
        settings.SetPageOrientation(PP_Orientation::landscape);
        EXPECT_TRUE(settings.CommitSettings());
        ExpectPrinter("Away");
        EXPECT_THAT(settings.GetPrinterMargins(), AreMargins(4, 4, 4, 4));

        // So do undoing and the preferences, which load the settings anew.
        EXPECT_TRUE(settings.ReloadFromAlbum(false) && settings.ReloadAfterPreferences());
        ExpectPrinter("Away");
        printers.Describe("Away", description);
        settings.OnPrintersChanged();
        EXPECT_FALSE(settings.IsPrinterAway());
        ExpectPrinter("Away");

        // One that cannot be used does not cost the album its own.
        printers.Remove("Away");
        printers.Describe("Broken", description + "\nvanishes = when_used");
        settings.OnPrintersChanged();
        ChoosePrinter("Broken");
        ExpectPrinter("Away");
        EXPECT_EQ(TakeMessages().size(), 1u);
        printers.Remove("Broken");
    }
}

TEST_F(FailingPrinter, ARefusedPaperLeavesTheOneBefore) {
    printers.Amend("Lab 10", "refuses = paper 11\nrefuses = copies");
    NewAlbum();
    ChoosePaper("A5");
    settings.SetCopies(3);
    ExpectPrinter("Lab 10");
    EXPECT_THAT(panel.shown, HasSubstr("*A4"));
    EXPECT_EQ(settings.GetCopies(), 1);
}

TEST_F(FailingPrinter, OneThatGoesOnFailingIsGivenUp) {
    printers.Amend("Photo", "refuses = item 4");
    NewAlbum();
    ChoosePrinter("Photo");
    ExpectPrinter("Lab 10");
    EXPECT_THAT(TakeMessages(), ElementsAre(HasSubstr("“Photo” cannot be used")));

    ChoosePrinter("Card");
    settings.ResetPrinter();
    settings.CommitSettings();
    ExpectPrinter("Lab 10");
}

TEST_F(FailingPrinter, WhenNoneCanBeUsedThatIsSaidOnce) {
    for (const char* name : {"Card", "Lab 10"})
        printers.Amend(name, "refuses = landscape");
    NewAlbum();
    settings.SetPageOrientation(PP_Orientation::landscape);
    EXPECT_EQ(panel.failures, 1);
    EXPECT_FALSE(settings.CommitSettings());
    EXPECT_THAT(TakeMessages(), ElementsAre(ASG_Text(IDS_NO_USABLE_PRINTER)));
    EXPECT_EQ(album["printer_settings"].Text("orientation"), "portrait");

    settings.SetPageOrientation(PP_Orientation::portrait);
    EXPECT_TRUE(settings.CommitSettings());
}

TEST_F(FailingPrinter, AnyOtherFailureIsShownWithItsOwnText) {
    struct : STG_ControlSet {
        void OnSettingsChanged(STG_Orchestrator*) override {
            tries++;
            ASG_RaiseAlbumTypeException();
        }
        int tries = 0;
    } stubborn;
    NewAlbum();
    settings.RegisterControlSet(&stubborn);
    settings.ApplyChanges();
    EXPECT_EQ(stubborn.tries, 3);
    EXPECT_EQ(panel.failures, 1);
    EXPECT_THAT(TakeMessages(), ElementsAre(ASG_Text(IDS_ALBUM_TYPE_UNUSABLE)));
}

} // namespace

#include "albumist/language/settings.h"
#include "albumist/settings/printer/data_files.h"
#include "albumist/settings/testing/settings_test.h"
#include "platform/controls/combo_box.h"
#include "platform/print/rows_dialog.h"

namespace {

using testing::ElementsAre;
using testing::Optional;

using PrinterObject = SettingsTest;

TEST(Papers, TheBestMatchIsFound) {
    const PP_PhysPaperSize wanted{9, "", 210, 297};
    const PP_PaperList better_and_better = {{5, "", 297.1, 210}, {6, "", 210.2, 297},
                                            {9, "", 210.1, 297}, {7, "", 297, 210},
                                            {8, "", 210, 297},   {9, "", 210, 297}};
    PP_PaperList papers = {{9, "", 210.3, 297}};
    EXPECT_EQ(PP_FindBestMatch(papers, wanted), std::nullopt);
    for (const PP_PhysPaperSize& paper : better_and_better) {
        papers.insert(papers.begin() + papers.size() / 2, paper);
        EXPECT_EQ(papers[PP_FindBestMatch(papers, wanted).value()], paper);
    }
}

TEST_F(PrinterObject, TakesOnlyWhatTheDriverConfirms) {
    printers.Amend("Lab 10", "refuses = paper 11\nrefuses = landscape");
    ASSERT_TRUE(printer.SelectPrinter("Lab 10", true));
    ASSERT_TRUE(printer.SetPaper(PP_letter_paper, 0, 0));
    const auto mode = printer.MakePrintDialogData()->hDevMode;
    EXPECT_FALSE(printer.SetPaper(11, 0, 0));
    EXPECT_FALSE(printer.SetPaper(PP_custom_paper, 100, 100));
    EXPECT_FALSE(printer.SetPaper(PP_custom_paper, 3300, 100));
    EXPECT_FALSE(printer.SetOrientation(PP_Orientation::landscape));
    EXPECT_FALSE(printer.SelectPrinter("Nowhere", true));
    EXPECT_TRUE(printer.MakePrintDialogData()->hDevMode == mode);

    // The next printer is told the same.
    printer.SetCopies(3);
    ASSERT_TRUE(printer.SelectPrinter("Photo", true));
    EXPECT_EQ(printer.GetPaperSize(), (ASG_Size{279.4, 215.9}));
    EXPECT_EQ(printer.GetDefaultPaper().code, PP_a4_paper);
    EXPECT_TRUE(printer.SetPaper(PP_custom_paper, 101.6, 152.4));
    printer.SetOrientation(PP_Orientation::landscape);
    EXPECT_EQ(printer.GetOrientedPaper()->Size(), (ASG_Size{101.6, 152.4}));

    printer.SetPageCount(7);
    printer.SetPrintRange(PP_PrintRange::page_list);
    const platform::PRINTDLG data = printer.MakePrintDialogData().value();
    EXPECT_EQ(data.hDevNames->output, "USB001");
    EXPECT_EQ(data.nCopies, 3);
    EXPECT_EQ(data.nMaxPage, 7);
    EXPECT_EQ(data.Flags, platform::PD_SELECTION | platform::PD_USEDEVMODECOPIESANDCOLLATE);

    ASSERT_TRUE(printer.SelectPrinter("No printer", true));
    EXPECT_TRUE(printer.HasNoPrinter());
    EXPECT_FALSE(printer.MakePrintDialogData());
}

TEST_F(PrinterObject, RendersInAWholeNumberOfDots) {
    printers.Describe("Plain", "resolutions = 360 720\npaper = 9 210 297 A4");
    const struct {
        const char* printer;
        double resolutions[3];
    } cases[] = {{"", {100, 200, 400}},
                 {"Plain", {90, 180, 360}},
                 {"Photo", {100, 200, 300}},
                 {"PDF file", {150, 300, 600}}};
    for (const auto& c : cases) {
        printer.SelectPrinter(c.printer, true);
        for (int i = 0; i < 3; i++) {
            EXPECT_TRUE(printer.SetQuality(100 << i));
            EXPECT_EQ(printer.GetQuality(), 100 << i);
            EXPECT_EQ(printer.GetResolution(), c.resolutions[i]) << c.printer;
        }
    }
    EXPECT_EQ(printer.NearestQuality(300), 400);
    EXPECT_EQ(printer.NearestQuality(500), 400);
}

TEST_F(PrinterObject, KnowsWhereItCanPrint) {
    printer.SelectPrinter("Photo", true);
    EXPECT_EQ(printer.GetPrintableArea(), (UT_Rect{3, 207, 3, 283}));
    EXPECT_EQ(printer.GetGuaranteedArea(), (UT_Rect{3, 207, 14, 294}));
    EXPECT_TRUE(printer.GetPrintMatrix().ApproxEqual({}));

    ASSERT_TRUE(printer.SetExtMediaType(2) && printer.SetBorderless(true));
    ASSERT_TRUE(printer.SetOverprint(PP_Overprint::large));
    EXPECT_EQ(printer.GetPaperList().size(), 3u);
    EXPECT_THAT(printer.GetMargins(), Optional(AreMargins(-3, -3, -3, -3)));
    const double scale = 297.0 / 303;
    EXPECT_TRUE(printer.GetPrintMatrix().ApproxEqual({scale, 0, 0, scale, 3, 3}));
    EXPECT_EQ(printer.GetResolution(), 204);
    printer.SetOrientation(PP_Orientation::landscape);
    EXPECT_EQ(printer.GetPrintableArea(), (UT_Rect{-3, 300, -3, 213}));
}

TEST_F(PrinterObject, WithoutTheExtensionThereIsNothingToChoose) {
    printer.SelectPrinter("Lab 10", true);
    EXPECT_EQ(printer.GetMediaTypeList(), PP_Choices());
    EXPECT_EQ(printer.GetCartridge(), PP_no_cartridge);
    EXPECT_TRUE(printer.SetExtMediaType(PP_no_media));
    EXPECT_FALSE(printer.SetExtMediaType(0));
    EXPECT_FALSE(printer.CanBorderless() || printer.CanPrintDuplex() || printer.SetOption8(true));

    printer.SelectPrinter("Photo", true);
    EXPECT_EQ(printer.GetCartridgeList(), (PP_Choices{{1, "Colour"}, {2, "Photo colour"}}));
    EXPECT_FALSE(printer.SetCartridge(3));
    EXPECT_FALSE(printer.SetDuplexEdge(PP_Duplex::simplex));
    EXPECT_TRUE(printer.SetOption6(true) && printer.SetOption26(true) && printer.SetCartridge(2));
    printer.SelectPrinter("Lab 10", true);
    printer.SelectPrinter("Photo", true);
    EXPECT_TRUE(printer.GetOption26());
    EXPECT_EQ(printer.GetCartridge(), 2);
}

// ---- Printers with rules

TEST_F(PrinterObject, APageMayBeSmallerThanItsSheet) {
    NewAlbum();
    settings.SetQuality(PP_draft_quality);
    ChoosePrinter("Card");
    EXPECT_EQ(settings.GetQuality(), PP_normal_quality);
    EXPECT_FALSE(printer.SetQuality(PP_draft_quality));
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{287, 204}));
    const double own = 2; // The printer's margin on the sheet.
    EXPECT_THAT(settings.GetPrinterMargins(), AreMargins(own - 5, own - 5, own - 3, own - 3));
    EXPECT_EQ(printer.GetPrintableArea(), (UT_Rect{0, 204, 0, 287}));
    EXPECT_TRUE(printer.GetPrintMatrix().ApproxEqual(UT_Matrix::Translation(3, 5)));

    settings.SetPageOrientation(PP_Orientation::landscape);
    ChoosePaper("100 × 150 mm");
    EXPECT_EQ(settings.GetPageSize(), (ASG_Size{95, 138}));
    EXPECT_THAT(settings.GetPrinterMargins(), AreMargins(own - 4, own - 1, own, own - 12));
    EXPECT_TRUE(printer.GetPrintMatrix().ApproxEqual(UT_Matrix::Translation(0, 1)));
    EXPECT_EQ(album["printer_settings"].Int("paper_dimension_type"), 1);
    EXPECT_EQ(ReadFourSides(album["printer_settings"]["perforation_breakoffs"]),
              (PP_Breakoffs{0, 1, 12, 4}));
}

TEST_F(PrinterObject, OneThatMustPrintToTheEdgeIsRefusedUntilItDoes) {
    WriteDataFile("special_printers.ici", R"(auto special_printers = [array
        [struct driver_names = [array "Card", 7, "PDF file"],
                info_struct = [struct logical_paper = [array], paper_info = [array]]],
        [struct driver_names = [array "Photo"], info_struct = [struct logical_paper = [array],
                paper_info = [array [struct paper_width = 100]]]],
        [struct driver_names = [array "Card", "PDF file"],
                info_struct = [struct logical_paper = [array], paper_info = [array],
                    force_borderless = [struct msg_on_set_printer = "Set it first.",
                                               msg_on_change_properties = "Leave it."]]]];)");
    EXPECT_EQ(ASG_PrinterRules().size(), 2u);
    NewAlbum();
    ChoosePrinter("Card");
    EXPECT_EQ(settings.GetPrinterNames()[settings.GetPrinterIndex()], "Lab 10");
    EXPECT_THAT(TakeMessages(), ElementsAre("Set it first."));
    ChoosePrinter("PDF file");
    EXPECT_EQ(printer.GetPrinterName(), "PDF file");

    std::string refusal;
    EXPECT_FALSE(printer.SelectPrinter("Card", true, &refusal));
    EXPECT_EQ(refusal, "Set it first.");
    EXPECT_EQ(printer.GetPrinterName(), "Card");
}

TEST_F(PrinterObject, DataFilesAreOnlyData) {
    WriteDataFile("special_printers.ici", "auto special_printers = [array [struct]];");
    EXPECT_THROW(printer.Initialise(), ICI_Exception);
    WriteDataFile("special_printers.ici", R"(auto special_printers = fopen("x", "w");)");
    WriteDataFile("phsz.ici", "auto descriptions = [array [struct");
    WriteDataFile("perf.ici", R"(auto centres = [array [struct x = 1.0, y = 2.0], "none"];
        auto descriptions = [array 7,
            [struct identifier = 1, name = "No paper", photo_width = 1.0, photo_height = 1.0,
                    photo_centres = centres],
            [struct identifier = 2, name = "No photo", paper_size_const = 9, photo_width = 1.0,
                    photo_height = 1.0],
            [struct identifier = 3, name = "Good", paper_size_const = 9, photo_width = 1.0,
                    photo_height = 1.0, photo_centres = centres]];)");
    EXPECT_TRUE(printer.Initialise());
    EXPECT_TRUE(ASG_PhotoSizes().empty());
    ASSERT_EQ(ASG_PerforatedPapers().layouts.size(), 1u);
    EXPECT_THAT(ASG_PerforatedPapers().layouts[0]->photo_centres, ElementsAre(UT_Point{1, 2}));

    NewAlbum();
    settings.SetAlbumType(ASG_AlbumType::photo_size);
    EXPECT_THAT(settings.GetPhotoSizeNames(), ElementsAre("My own size"));
    EXPECT_TRUE(settings.CommitSettings());
}

// ---- The driver's own dialog

class PrinterProperties : public SettingsTest {
protected:
    void Choose(std::vector<std::pair<platform::PrintField, int>> choices) {
        using namespace platform;
        host.Then([&] {
            const WindowHandle dialog = GetActiveWindow();
            for (const auto& [field, index] : choices) {
                SendDlgItemMessage(dialog, field, CB_SETCURSEL, index);
                SendMessage(dialog, WM_COMMAND, field | CBN_SELCHANGE << 16, 0);
            }
            SendMessage(dialog, WM_COMMAND, IDOK, 0);
        });
        settings.ShowPrinterProperties(0);
        settings.CommitSettings();
    }
};

TEST_F(PrinterProperties, WhatIsChosenThereBecomesTheAlbums) {
    using namespace platform;
    NewAlbum();
    ChoosePrinter("Photo");
    Choose({{print_field_edge, 0},
            {print_field_paper, 1},
            {print_field_orientation, 1},
            {print_field_media_type, 1},
            {print_field_cartridge, 1},
            {print_field_tray, 1},
            {print_field_quality, 0},
            {print_field_sides, 2}});
    const ASG_Record stored = album["printer_settings"];
    EXPECT_EQ(stored.Size("page_height", "page_width"), (ASG_Size{148, 210}));
    EXPECT_EQ(stored.Int("extddi_media"), 1);
    EXPECT_EQ(stored.Int("extddi_cartridge"), 2);
    EXPECT_EQ(stored.Int("paper_source"), 2);
    EXPECT_TRUE(stored.IsSet("duplex"));
    EXPECT_FALSE(stored.IsSet("e2e"));
    EXPECT_EQ(settings.GetQuality(), PP_draft_quality);
}

TEST_F(PrinterProperties, WhatTheAlbumCannotKeepIsUndoneAndNamed) {
    using namespace platform;
    NewAlbum();
    ChoosePrinter("Photo");
    settings.SetAlbumType(ASG_AlbumType::fixed_layout);
    Choose({{print_field_paper, 1}, {print_field_orientation, 1}, {print_field_sides, 1}});
    EXPECT_THAT(TakeMessages(),
                ElementsAre(ASG_Text(IDS_SETTINGS_ADJUSTED) + "\n" + ASG_Text(IDS_PAPER_NOT_KEPT) +
                            "\n" + ASG_Text(IDS_ORIENTATION_NOT_KEPT) + "\n" +
                            ASG_Text(IDS_DUPLEX_NOT_KEPT)));
    EXPECT_EQ(printer.GetPaperSize(), (ASG_Size{297, 210}));
    EXPECT_EQ(printer.GetDuplex(), PP_Duplex::simplex);
}

} // namespace

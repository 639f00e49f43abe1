#include "platform/print/spooler.h"

#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/controls/combo_box.h"
#include "platform/dialogs/dialog.h"
#include "platform/print/description_file.h"
#include "platform/print/print_dialog.h"
#include "platform/print/printer_context.h"
#include "platform/print/printer_watch.h"
#include "platform/print/rows_dialog.h"
#include "platform/print/testing/private_print_service.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/commands/command.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

using testing::ElementsAre;

class Spooler : public WindowTest {
protected:
    static std::vector<std::string> Names(const auto& things) {
        std::vector<std::string> names;
        for (const auto& thing : things)
            names.push_back(thing.name);
        return names;
    }

    static DEVMODE Defaults(std::string_view name) {
        return DocumentProperties(*OpenPrinter(name)).value();
    }

    // What a person does to choose from a list of the dialog in front.
    static void Choose(PrintField field, size_t index) {
        const WindowHandle dialog = GetActiveWindow();
        SendDlgItemMessage(dialog, field, CB_SETCURSEL, index);
        SendMessage(dialog, WM_COMMAND, static_cast<WParam>(MakeLong(field, CBN_SELCHANGE)));
    }

    TestPrinters printers;
};

TEST_F(Spooler, PdfFileIsAlwaysThereLastAndTheDefaultWhenAlone) {
    printers.Describe("Broken", "paper = 9 210");
    EXPECT_THAT(Names(EnumPrinters()), ElementsAre("Card", "Lab 10", "Photo", "PDF file"));
    EXPECT_EQ(GetDefaultPrinter(), "Lab 10");
    for (const char* name : {"", "Broken", "Nowhere", "printed/../Card"})
        EXPECT_FALSE(OpenPrinter(name)) << name;

    for (const char* name : {"Card", "Lab 10", "Photo"})
        printers.Remove(name);
    EXPECT_EQ(GetDefaultPrinter(), "PDF file");
    const auto pdf = OpenPrinter("PDF file");
    DEVMODE mode = Defaults("PDF file");
    mode.dmCopies = 3;
    ASSERT_TRUE(DocumentProperties(*pdf, mode));
    EXPECT_EQ(mode.dmCopies, 1);
    EXPECT_TRUE(mode.dmFields & DM_COPIES);
    EXPECT_THAT(Names(DeviceCapabilities(*pdf, mode)->papers),
                ElementsAre("A4", "A3", "A5", "Letter", "210 × 210 mm", "100 × 150 mm"));
}

TEST_F(Spooler, APaperIsChosenByItsCodeOrSizeAndAlwaysMeasured) {
    struct Paper {
        int16_t code, width, length;
        bool operator==(const Paper&) const = default;
    };
    const struct {
        const char* printer;
        Paper wanted, accepted;
    } cases[] = {{"Lab 10", {11, 0, 0}, {11, 1480, 2100}},
                 {"Lab 10", {8, 1480, 2100}, {9, 2100, 2970}},     // It has no A3.
                 {"Lab 10", {256, 2159, 2794}, {1, 2159, 2794}},   // That is Letter.
                 {"Lab 10", {256, 1000, 1000}, {9, 2100, 2970}},   // It takes no other sizes,
                 {"Photo", {256, 1000, 1000}, {256, 1000, 1000}},  // but this one does,
                 {"Photo", {256, 3000, 1000}, {9, 2100, 2970}},    // within limits.
                 {"Photo", {258, 1000, 1500}, {257, 1000, 1500}}}; // Another printer's own code.
    for (const auto& [name, wanted, accepted] : cases) {
        DEVMODE mode = Defaults(name);
        mode.dmOrientation = DMORIENT_LANDSCAPE;
        mode.dmPaperSize = wanted.code;
        mode.dmPaperWidth = wanted.width;
        mode.dmPaperLength = wanted.length;
        ASSERT_TRUE(DocumentProperties(*OpenPrinter(name), mode));
        EXPECT_EQ((Paper{mode.dmPaperSize, mode.dmPaperWidth, mode.dmPaperLength}), accepted)
            << name << " " << wanted.code << " " << wanted.width;
        EXPECT_EQ(mode.dmOrientation, DMORIENT_LANDSCAPE);
    }
}

TEST_F(Spooler, ADescriptionCanRefuseValuesAndVanish) {
    printers.Amend("Lab 10", "refuses = paper 11 landscape copies");
    const auto printer = OpenPrinter("Lab 10");
    DEVMODE mode = Defaults("Lab 10");
    mode.dmPaperSize = 11;
    mode.dmOrientation = DMORIENT_LANDSCAPE;
    mode.dmCopies = 2;
    ASSERT_TRUE(DocumentProperties(*printer, mode));
    EXPECT_EQ(mode, Defaults("Lab 10"));

    // An open printer that is away tells what it can, and prints nothing.
    printers.Remove("Lab 10");
    EXPECT_TRUE(DocumentProperties(*printer, mode) && CreateDC(printer, &mode));
    EXPECT_FALSE(printer->IsListed());
    EXPECT_FALSE(OpenPrinter("Lab 10") || StartDocPrinter(*printer, "Lost")->End());
    printers.Amend("Card", "vanishes = when_used");
    EXPECT_FALSE(DocumentProperties(*OpenPrinter("Card")));
    EXPECT_FALSE(CreateDC("Card", nullptr));
}

TEST_F(Spooler, DescriptionsThatMakeNoSenseAreRefused) {
    const std::string sound = "resolutions = 300\r\npaper = 9 210 297 A4\r\n";
    EXPECT_TRUE(ReadDescriptionFile("P", sound));
    for (const char* line :
         {"colour = yes", "duplex = perhaps", "duplex", "resolutions = 0",
          "resolutions =", "paper = 9 nan 297 A4", "margins = 1 2 3", "paper = 9 4000 297 Roll",
          "paper = 9 100 150 Twice", "quality = 4 300"})
        EXPECT_FALSE(ReadDescriptionFile("P", sound + line)) << line;
}

TEST_F(Spooler, ADeviceModeTravelsAsBytes) {
    EXPECT_EQ(DeviceModeBytes(Defaults("Lab 10")).size(), 156u);
    DEVMODE mode = Defaults("Photo");
    mode.driver.media_type = 3;
    const std::string bytes(DeviceModeBytes(mode));
    EXPECT_EQ(ReadDeviceMode(bytes), mode);
    EXPECT_FALSE(ReadDeviceMode(bytes + "x"));
    EXPECT_FALSE(ReadDeviceMode(bytes.substr(0, 39)));
}

TEST_F(Spooler, TheMarginsOfALandscapeContextAreTurned) {
    DEVMODE mode = Defaults("Photo");
    PrinterCaps caps = CreateDC("Photo", &mode)->GetDeviceCaps();
    EXPECT_EQ(caps.physical, (Size{4961, 7016}));
    EXPECT_EQ(caps.printable, (Size{4961 - 70 - 70, 7016 - 70 - 330}));

    mode.dmOrientation = DMORIENT_LANDSCAPE;
    caps = CreateDC("Photo", &mode)->GetDeviceCaps();
    EXPECT_EQ(caps.physical, (Size{7016, 4961}));
    EXPECT_EQ(caps.offset, (Point{70, 70})); // The wide margin is at the right.
    EXPECT_EQ(caps.printable, (Size{7016 - 70 - 330, 4961 - 70 - 70}));
}

TEST_F(Spooler, ARawJobArrivesAsItIs) {
    const auto printer = OpenPrinter("Photo");
    EXPECT_EQ(GetPrinterData(*printer, "MkqSLM_DeviceID"), "MFG:Albumist;MDL:Photo;");
    StartDocPrinter(*printer, "Dropped")->Write("x");
    const auto job = StartDocPrinter(*printer, "Codes");
    ASSERT_TRUE(job->Write("\x1B@") && job->End());
    ASSERT_THAT(printers.Printed(), ElementsAre(testing::EndsWith("\\Codes.prn")));
    std::error_code error;
    EXPECT_EQ(ReadFile(printers.Printed()[0], error), "\x1B@");
}

TEST_F(Spooler, ThePromptChangesTheModeOnlyOnOk) {
    const auto printer = OpenPrinter("Photo");
    DEVMODE mode = Defaults("Photo");
    for (const uint32_t key : {VK_ESCAPE, VK_RETURN}) {
        EXPECT_EQ(mode, Defaults("Photo"));
        host.Then([&] {
            Choose(print_field_paper, 3);
            Choose(print_field_media_type, 2);
            Choose(print_field_sides, 2);
            SetDlgItemText(GetActiveWindow(), print_field_copies, "4");
            host.Key(key);
        });
        EXPECT_EQ(PromptDocumentProperties(0, *printer, mode), key == VK_RETURN ? IDOK : IDCANCEL);
    }
    EXPECT_EQ(mode.dmPaperWidth, 1000);
    EXPECT_EQ(mode.driver.media_type, 2);
    EXPECT_EQ(mode.dmDuplex, DMDUP_HORIZONTAL);
    EXPECT_EQ(mode.dmCopies, 4);
}

TEST_F(Spooler, WindowsHearWhenAPrinterComesOrGoes) {
    std::string section;
    const WindowHandle window =
        CreateDialog({.caption = "", .place = {}, .font_face = "", .controls = {}},
                     {0, [&](WindowHandle self, uint32_t message, WParam wparam, LParam lparam) {
                          if (message == WM_SETTINGCHANGE)
                              section = FromLParam<const char>(lparam);
                          return CallNextProcedure(self, message, wparam, lparam);
                      }});
    const auto await_change = [&] {
        section.clear();
        for (Message message; section.empty() && GetMessage(message);)
            DispatchMessage(message);
        EXPECT_EQ(section, "devices");
    };
    {
        PrivatePrintService service;
        PrinterWatch watch(std::chrono::milliseconds(10));
        const PrinterHandle office = watch.Open("Office");
        ASSERT_TRUE(office && office->description());
        host.RunUntilIdle();
        EXPECT_EQ(watch.Printers().size(), 1u);
        printers.Remove("Card");
        await_change();
        // A service that is away takes no printer with it. Each change ends another search.
        service.Stop();
        for (const char* name : {"Photo", "Lab 10"}) {
            printers.Remove(name);
            await_change();
        }
        EXPECT_EQ(watch.Printers().size(), 1u);
        EXPECT_TRUE(office->IsListed());
        service.Start();
        ASSERT_TRUE(RunCommand({"/usr/sbin/lpadmin", "-x", "Office"}));
        await_change();
        EXPECT_THAT(watch.Printers(), testing::IsEmpty());
        EXPECT_TRUE(!office->IsListed() && office->description());
    }
    DestroyWindow(window);
}

TEST_F(Spooler, AServiceThatFallsSilentHoldsUpOnlyTheFirstQuestionToAPrinter) {
    PrivatePrintService service;
    SetDiskPatience(std::chrono::seconds(2)); // As a thread with windows does.
    const auto printer = OpenPrinter(service.printer);
    SetDiskPatience({});
    ASSERT_TRUE(printer);
    service.Stop();
    const File silent = SilentPrintService(getenv("CUPS_SERVER"));

    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 5; i++)
        EXPECT_EQ(printer->description(), nullptr);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(9));
}

TEST_F(Spooler, AServiceThatNeverAnswersHoldsUpNeitherTheListNorTheEnd) {
    const TestFolder folder;
    const std::string path = folder.system() + "/s";
    const File silent = SilentPrintService(path);
    setenv("CUPS_SERVER", path.c_str(), 1);

    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(EnumPrinters().size(), 4u);
    EXPECT_TRUE(WaitForPrinter("Photo"));
    PrinterWatch::Forget();
    // The service would be given half a minute.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(20));
}

TEST_F(Spooler, APrinterOfTheServiceIsDescribedByItsAttributes) {
    const PrivatePrintService service;
    printers.Remove("Lab 10");
    ASSERT_TRUE(WaitForPrinter("Office"));
    EXPECT_THAT(Names(EnumPrinters()), ElementsAre("Office", "Card", "Photo", "PDF file"));
    EXPECT_EQ(GetDefaultPrinter(), "Office");

    const auto printer = OpenPrinter("Office");
    EXPECT_EQ(GetPrinterDriver(*printer)->name, "Generic Office");
    const PrinterDescription& office = *printer->description();
    ASSERT_THAT(Names(office.papers), testing::UnorderedElementsAre("A4", "A5"));
    EXPECT_EQ(office.defaults.dmPaperSize, DMPAPER_A4);
    const PrinterPaper a4 = office.PaperOf(office.defaults).value();
    EXPECT_NEAR(a4.margins.top, 3, 0.02);
    EXPECT_NEAR(a4.margins.bottom, 14, 0.02);
    EXPECT_NEAR(a4.margins.left, 4, 0.02);
    EXPECT_NEAR(a4.margins.right, 8, 0.02);
    EXPECT_THAT(office.resolutions, ElementsAre(600));
    EXPECT_TRUE(office.duplex);
    EXPECT_EQ(FindChoice(office.media_types, 0)->keyword, "stationery");
    EXPECT_THAT(Names(office.paper_sources), ElementsAre("Automatic", "Manual", "Main"));
    EXPECT_EQ(office.defaults.driver.paper_source, office.paper_sources[0].id);

    DEVMODE mode = office.defaults;
    mode.driver.borderless = 1;
    EXPECT_THAT(Names(DeviceCapabilities(*printer, mode)->papers), ElementsAre("A4"));
}

} // namespace
} // namespace platform

#include "platform/print/devices/printer_devices.h"

#include <filesystem>
#include <functional>

#include "platform/base/path.h"
#include "platform/base/profile.h"
#include "platform/dialogs/dialog.h"
#include "platform/print/print_dialog.h"
#include "platform/print/rows_dialog.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/printed_pdf.h"
#include "platform/print/testing/private_print_service.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/commands/command.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

using testing::ContainsRegex;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;

// A black rectangle 30 mm from the left and 40 from the bottom, 50 wide and 20 high.
constexpr const char* marked_page = "gc(0, 0, 0); rect(30, 40, 50, 20); page := d(p());";

std::string Param(const std::string& name, const std::string& text) {
    return "set_dev_param(\"" + name + "\", \"" + text + "\");\n";
}
std::string Param(const std::string& name, double number) {
    return "set_dev_param(\"" + name + "\", " + std::to_string(number) + ");\n";
}
std::string Resolution(double dots_per_inch) {
    return Param("render_resolution_x", dots_per_inch / 25.4) +
           Param("render_resolution_y", dots_per_inch / 25.4);
}

class Printing : public WindowTest {
protected:
    Printing() {
        RX_init(0);
        RX_set_host(HostForDevices(PrintDialogs::shown));
    }
    ~Printing() override { RX_exit(); }

    static DEVMODE Defaults(const char* printer) {
        return DocumentProperties(*OpenPrinter(printer)).value();
    }

    std::string ModeFile(std::string_view bytes) {
        std::error_code error;
        WriteFile(folders.home() + "mode", bytes, error);
        return Param("dev_mode_file", folders.system_home() + "/mode");
    }
    std::string With(const DEVMODE& mode) { return ModeFile(DeviceModeBytes(mode)); }

    bool RunJob(const std::string& job) const {
        std::error_code error;
        WriteFile(folders.home() + "job", job, error);
        return RX_parse_file((folders.home() + "job").c_str(), 0);
    }

    // Answers the error's number, and keeps its text.
    int Print(const std::string& settings, const char* area = "0 0 210 297",
              const std::vector<std::string>& pages = {marked_page}) {
        std::string job = "#!Rendrix\n#[device gdi_print\n" + settings +
                          "set_render_color_space(\"RGB\");\n#]device\n";
        if (!pages.empty())
            job += std::string("#[document ") + area + "\n";
        for (size_t i = 0; i < pages.size(); i++)
            job += "#[page " + std::to_string(i + 1) + "\n" + pages[i] + "\n#]page\n";
        const bool done = RunJob(pages.empty() ? job : job + "#]document\n");
        const int number = RX_error_num();
        EXPECT_EQ(done, number == 0);
        error_text = done ? "" : RX_error();
        RX_clear_error();
        return number;
    }

    // Runs an action when a page has been rendered; its answer says whether to go on.
    static void AfterEachPage(std::function<bool()> action) {
        static std::function<bool()> kept;
        kept = std::move(action);
        RX_set_callback([](int percent, const char*) -> int { return percent < 100 || kept(); });
    }

    std::vector<std::string> Documents() const {
        std::vector<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(documents))
            names.push_back(entry.path().filename());
        std::ranges::sort(names);
        return names;
    }

    static void ExpectMarkAt(const PrintedPdf& pdf, const PageBox& place) {
        ASSERT_TRUE(pdf.IsSound());
        const PageBox found = pdf.View(1, 508).DarkBox();
        EXPECT_NEAR(found.left, place.left, 0.2);
        EXPECT_NEAR(found.top, place.top, 0.2);
        EXPECT_NEAR(found.right, place.right, 0.2);
        EXPECT_NEAR(found.bottom, place.bottom, 0.2);
    }

    // Where the mark lies on an upright A4 sheet.
    static constexpr PageBox portrait_mark = {30, 237, 80, 257};
    static constexpr PageBox landscape_mark = {40, 30, 60, 80};

    TestPrinters printers;
    const std::string documents = folders.system_home() + "/Documents";
    const bool documents_made = std::filesystem::create_directory(documents);
    const std::string pdf_file = Param("device_name", "PDF file") + Resolution(150);
    std::string error_text;
};

TEST_F(Printing, TheMarkLiesWhereThePageSaidHoweverItIsRendered) {
    const std::string ways[] = {
        Resolution(300),
        Resolution(300) + Param("device_replicate", 0),
        Param("resolution_limit", 12) + Param("lines_per_strip", 1),
    };
    for (const std::string& way : ways) {
        SCOPED_TRACE(way);
        ASSERT_EQ(Print(Param("device_name", "Photo") + way), 0) << error_text;
        ASSERT_THAT(printers.Printed(), ElementsAre(EndsWith("\\Rendrix Document.pdf")));
        ExpectMarkAt(PrintedPdf(printers.Printed()[0]), portrait_mark);
        std::filesystem::remove(SystemPath(printers.Printed()[0]));
    }
}

TEST_F(Printing, ThePrintServiceGetsTruePagesAndTheOptions) {
    PrivatePrintService service;
    const PrinterHandle office = OpenPrinter("Office");
    ASSERT_TRUE(office);
    DEVMODE mode = Defaults("Office");
    ASSERT_EQ(Print(With(mode) + Resolution(300)), 0) << error_text;
    ExpectMarkAt(PrintedPdf(service.Receive()), portrait_mark);
    EXPECT_THAT(service.OptionsOfLastJob(), HasSubstr("PageSize=A4\""));

    mode.dmOrientation = DMORIENT_LANDSCAPE;
    mode.dmCopies = 2;
    mode.dmDuplex = DMDUP_HORIZONTAL;
    mode.driver.borderless = 1;
    for (const PrinterChoice& medium : office->description()->media_types)
        if (medium.keyword.find("glossy") != std::string::npos)
            mode.driver.media_type = medium.id;
    ASSERT_EQ(Print(With(mode) + Resolution(300), "0 0 297 210", {marked_page, marked_page}), 0);
    const PrintedPdf copies(service.Receive());
    ExpectMarkAt(copies, landscape_mark);
    EXPECT_EQ(copies.PageCount(), 4);
    for (const char* option : {"PageSize=A4.Fullbleed", "Duplex=DuplexTumble", "MediaType=Glossy"})
        EXPECT_THAT(service.OptionsOfLastJob(), HasSubstr(option));
}

TEST_F(Printing, OnlyAJobThatIsCancelledInTheQueueCountsAsCancelled) {
    PrivatePrintService service;
    const std::string office = Param("device_name", "Office") + Resolution(50);
    const auto print_with = [&](const std::vector<std::string>& command) {
        AfterEachPage([command] { return RunCommand(command), true; });
        return Print(office, "0 0 210 297", {marked_page, marked_page});
    };
    EXPECT_EQ(print_with({"cancel", "-a", "Office"}), 400007);

    AfterEachPage([] { return false; });
    EXPECT_EQ(Print(office), 100001);
    EXPECT_EQ(RunCommand({"lpstat", "-o"}), "");

    ASSERT_TRUE(RunCommand({"/usr/sbin/cupsreject", "Office"}));
    EXPECT_EQ(Print(office), 400005);
    EXPECT_THAT(error_text, HasSubstr("\"Office\" did not take the job"));

    ASSERT_TRUE(RunCommand({"/usr/sbin/cupsaccept", "Office"}));
    EXPECT_EQ(print_with({"/usr/sbin/lpadmin", "-x", "Office"}), 400005);
}

TEST_F(Printing, PdfFileFillsThePaperAndStandsUpright) {
    DEVMODE mode = Defaults("PDF file");
    mode.dmOrientation = DMORIENT_LANDSCAPE;
    const std::string filled = "gc(0, 0, 0); rect(-9, -9, 400, 400); page := d(p());";
    ASSERT_EQ(Print(With(mode) + Resolution(300) + Param("num_copies", 3), "0 0 297 210",
                    {marked_page, filled}),
              0);
    ASSERT_EQ(host.opened.size(), 1u);
    const PrintedPdf pdf(host.opened[0].target);
    EXPECT_EQ(pdf.PageCount(), 2);
    EXPECT_THAT(pdf.Info(), ContainsRegex("595.276 x 841.89 pts.*Page rot: +270"));
    EXPECT_THAT(pdf.Pictures(), ContainsRegex("2480 +3507 +rgb +3 +8 +jpeg"));
    ExpectMarkAt(pdf, {30, 150, 80, 170});
    const ViewedPage view = pdf.View(2, 508);
    EXPECT_EQ(view.ColourAt(0, 0), 0u);
    EXPECT_EQ(view.ColourAt(296.99, 209.99), 0u);

    // The pages of a folded sheet lie on it, and a viewer shows them upright all the same.
    const std::string folded = Resolution(50) + Param("drawn_turned", 1);
    ASSERT_EQ(Print(pdf_file + folded), 0);
    EXPECT_THAT(PrintedPdf(host.opened.at(1).target).Info(), HasSubstr("Page rot:        90"));
    mode.dmDuplex = DMDUP_HORIZONTAL;
    ASSERT_EQ(Print(With(mode) + folded, "0 0 297 210"), 0);
    const std::string lying = host.opened.at(2).target;
    EXPECT_THAT(PrintedPdf(lying).Info(), HasSubstr("Page rot:        0"));
    std::error_code error;
    EXPECT_THAT(ReadFile(lying, error).value_or(""), HasSubstr("/DuplexFlipShortEdge"));

    // On square paper a landscape mode turns nothing.
    mode.dmPaperSize = 257;
    ASSERT_TRUE(DocumentProperties(*OpenPrinter("PDF file"), mode));
    ASSERT_EQ(Print(With(mode) + Resolution(300), "0 0 210 210"), 0);
    ExpectMarkAt(PrintedPdf(host.opened.at(3).target), {30, 150, 80, 170});
}

TEST_F(Printing, PdfFileNamesItsFilesAndReplacesNone) {
    for (const char* name : {"Trip", "Trip", "../a\\\\b\\n12:30", ""})
        ASSERT_EQ(Print(pdf_file + Param("document_name", name)), 0) << error_text;
    EXPECT_THAT(Documents(),
                ElementsAre(".._a_b_12:30.pdf", "Trip (2).pdf", "Trip.pdf", "Untitled.pdf"));
}

TEST_F(Printing, AJobThatFailsOrIsStoppedLeavesNoFile) {
    EXPECT_NE(Print(pdf_file, "0 0 210 297", {marked_page, "no_such_function();"}), 0);
    EXPECT_NE(Print(pdf_file, "0 0 210 297", {marked_page, "#[nonsense"}), 0);

    {
        const platform::FullDisk full(4096);
        EXPECT_EQ(Print(pdf_file), 400005);
    }
    EXPECT_THAT(error_text, HasSubstr(documents + ". File too large"));

    printers.Amend("Card", "folder = missing");
    EXPECT_EQ(Print(Param("device_name", "Card")), 400005);
    printers.Amend("Lab 10", "vanishes = after_pages 1");
    EXPECT_EQ(Print(Resolution(50), "0 0 210 297", {marked_page, marked_page}), 400005);

    AfterEachPage([] { return false; });
    EXPECT_EQ(Print(pdf_file, "0 0 210 297", {marked_page, marked_page}), 100001);
    EXPECT_THAT(Documents(), IsEmpty());
    EXPECT_THAT(printers.Printed(), IsEmpty());
    EXPECT_THAT(host.opened, IsEmpty());
}

// Other threads decode the photos of a page, unless the client wants to be asked for each file.
TEST_F(Printing, PhotosComeOutTheSameWhoeverDecodesThem) {
    const std::string photo = folders.system_home() + "/photo.jpg";
    ASSERT_TRUE(RunJob("#[device jfif\n" + Param("render_filename", photo) +
                       Param("resolution_x", 10) + Param("resolution_y", 10) +
                       "#]device\n#[document 0 0 150 100\n#[page\n"
                       "gc(1, 0.8, 0, 0, 0, 0, 0.3, 1, 150, 100); page = page_fill();"
                       "gc(0, 0.4, 0); arc_acw(70, 40, 35, 0, 2 * pi); page := p();"
                       "\n#]page\n#]document\n"))
        << RX_error();
    const std::string cut = folders.system_home() + "/cut.jpg";
    std::filesystem::copy_file(photo, cut);
    std::filesystem::resize_file(cut, std::filesystem::file_size(photo) / 2);

    const auto placed = [](const std::string& file, const std::string& place) {
        return "sx(); " + place + " page := d(image(\"" + file + "\")); rx();\n";
    };
    const std::string page =
        "page = page_fill();\n" + placed(photo, "translate(10, 10); scale(0.5, 0.5);") +
        placed(cut, "translate(90, 10); scale(0.6, 0.6);") +
        placed(photo, "translate(90, 80); rotate(pi / 2); scale(0.7, 0.5);") +
        placed(cut, "translate(180, 90); rotate(pi / 2);") + placed(photo, "translate(-60, 190);") +
        placed(cut, "translate(120, 250); rotate(0.2);");
    const auto print = [&](const std::string& name) {
        EXPECT_EQ(Print(pdf_file + Param("document_name", "Photos"), "0 0 210 297", {page, page}),
                  0)
            << error_text;
        std::error_code error;
        return ReadFile(ProgramPath(documents + "/" + name), error).value_or(name);
    };
    const std::string ahead = print("Photos.pdf");
    const uint32_t green = PrintedPdf(host.opened.at(0).target).View().ColourAt(45, 277 - 10);
    EXPECT_NEAR(green >> 8 & 0xFF, 0x66, 8);
    RX_register_file_access([](const char* name, const char*, char*) { return name; });
    EXPECT_TRUE(ahead == print("Photos (2).pdf"));
    RX_register_file_access(nullptr);

    RX_set_callback([](int percent, const char*) { return int(percent < 20); });
    EXPECT_EQ(Print(pdf_file, "0 0 210 297", {page}), 100001);
}

TEST_F(Printing, CopiesAreThePrintersWhenItsModeHasThem) {
    int rendered = 0;
    AfterEachPage([&] { return ++rendered; });
    ASSERT_EQ(Print(Resolution(50) + Param("num_copies", 2.5) + Param("document_name", "a")), 0);
    EXPECT_EQ(std::exchange(rendered, 0), 3);
    DEVMODE mode = Defaults("Lab 10");
    mode.dmCopies = 3;
    ASSERT_EQ(Print(Resolution(50) + With(mode) + Param("document_name", "b")), 0);
    EXPECT_EQ(rendered, 1);
    for (const std::string& path : printers.Printed())
        EXPECT_EQ(PrintedPdf(path).PageCount(), 3) << path;
}

TEST_F(Printing, OnlyAnAnnouncedDialogRecordIsRead) {
    const PRINTDLG record = {Defaults("Card"), DEVNAMES{"", "Card", ""}};
    const std::string named = Param("print_dialog", testing::PrintToString(&record));
    EXPECT_EQ(Print(named), 702068);
    {
        const PrintDialogAnnouncement announcement(record);
        ASSERT_EQ(Print(named), 0) << error_text;
    }
    EXPECT_EQ(Print(named), 702068);
    EXPECT_THAT(PrintedPdf(printers.Printed().at(0)).Info(), HasSubstr("283.465 x 425.197"));
}

TEST_F(Printing, TheDialogChoosesPrinterAndCopies) {
    const std::string asking = Param("use_print_dialog", 1) + Resolution(50);
    host.Then([&] { host.Key(VK_ESCAPE); });
    EXPECT_EQ(Print(asking), 400002);
    host.Then([&] {
        host.Key(VK_UP); // From "Lab 10" to "Card".
        SetDlgItemText(GetActiveWindow(), print_field_copies, "2");
        host.Key(VK_RETURN);
    });
    ASSERT_EQ(Print(asking), 0) << error_text;
    EXPECT_THAT(PrintedPdf(printers.Printed().at(0)).Info(), ContainsRegex("Pages: +2.*283.465 x"));
}

TEST_F(Printing, WrongSettingsHaveTheirErrors) {
    const std::string mode(DeviceModeBytes(Defaults("Lab 10")));
    EXPECT_EQ(Print(ModeFile(mode.substr(0, 39))), 605199);
    EXPECT_EQ(Print(ModeFile(mode + "x")), 605200);
    const std::pair<std::string, int> cases[] = {
        {Param("dev_mode_file", "missing"), 601030},
        {Param("print_dialog", "1234"), 702068},
        {Param("print_dialog", "0x"), 702068},
        {Param("device_name", "Nowhere"), 1302019},
        {Param("output_color_map", "missing"), 1302010},
        {Param("output_color_tag", "Plaid"), 1301012},
        {Param("paper_type", "glossy") + Param("demand_paper", 1), 201025},
    };
    for (const auto& [settings, error] : cases)
        EXPECT_EQ(Print(settings), error) << settings;
    EXPECT_THAT(printers.Printed(), IsEmpty());

    // A job without pages gives a printer its colour map.
    EXPECT_EQ(Print(Param("output_color_map", "lab.map"), "0 0 1 1", {}), 0);
    EXPECT_EQ(GetProfileString("RXCOLORMAP", "Lab 10", ""), "lab.map");
    EXPECT_EQ(Print(""), 1302010);

    RX_set_host(nullptr);
    EXPECT_EQ(Print(pdf_file), 1302019);
}

} // namespace
} // namespace platform

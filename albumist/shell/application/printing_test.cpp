// The whole road from the album to paper, against what the window shows.
#include "albumist/document/album_printing.h"
#include "albumist/document/album_settings.h"
#include "albumist/foundation/script_text.h"
#include "albumist/shell/testing/program_fixture.h"
#include "albumist/views/album_view.h"
#include "albumist/views/page.h"
#include "platform/base/path.h"
#include "platform/print/spooler.h"
#include "platform/print/testing/printed_pdf.h"
#include "platform/print/testing/private_print_service.h"
#include "platform/testing/await.h"
#include "platform/testing/commands/command.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

class PrintedAlbum : public ProgramTest {
protected:
    PrintedAlbum() {
        // Or the server would open the file on the desktop.
        unsetenv("DISPLAY");
        unsetenv("WAYLAND_DISPLAY");
    }

    void MakeThemedAlbum() {
        Start();
        GetAlbumShell().GetPreferences().SetNewPhotosAutoCorrectOff(true);
        AddPhotos(5);
        document().SetCurrentTheme("Seaside", true, false);
        ASSERT_EQ(document().GetCurrentThemeName(), "Seaside");
        document().DoSave(folders.home() + "Summer.album");
    }

    // The mean distance in levels between the front cover in the window and on paper.
    double DistanceToScreen(const std::string& pdf) {
        Settle();
        host.AdvanceClock(3000); // The pages have faded in.
        Settle();
        const ViewedPage paper = PrintedPdf(pdf).View(1, 30);
        const double width = paper.size.width / paper.pixels_per_millimetre;
        const double height = paper.size.height / paper.pixels_per_millimetre;
        const Size size = GetClientRect(view()).size();
        AV_Page* cover = nullptr;
        double sum = 0, count = 0;
        for (int y = 0; y < size.height; y += 3)
            for (int x = 0; x < size.width; x += 3) {
                AV_Page* page = view().FindPageAt({x, y});
                cover = cover ? cover : page;
                if (!page || page != cover)
                    continue;
                constexpr double edge = 5;
                const auto place = page->PixelToPage(Point{x, y});
                if (place.x < edge || place.y < edge || place.x > width - edge ||
                    place.y > height - edge)
                    continue;
                const uint32_t shown = host.Pixel(frame(), ClientToScreen(view(), Point{x, y}) -
                                                               GetWindowRect(frame()).corner());
                const uint32_t printed = paper.ColourAt(place.x, height - place.y);
                for (int shift = 0; shift < 24; shift += 8, ++count)
                    sum += std::abs(static_cast<int>(shown >> shift & 255) -
                                    static_cast<int>(printed >> shift & 255));
            }
        EXPECT_GT(count, 3000);
        return sum / count;
    }

    static constexpr double alike = 6; // The two are sampled differently.
};

TEST_F(PrintedAlbum, LooksInAPdfFileAsOnTheScreen) {
    MakeThemedAlbum();
    ASSERT_TRUE(app().Print(pdf_printer_name));
    EXPECT_LT(DistanceToScreen(folders.home() + "Summer.pdf"), alike);
    EXPECT_EQ(StatusText(), "Saved as " + DisplayPath(folders.home() + "Summer.pdf"));
    ASSERT_TRUE(document().printing().Print());
    EXPECT_EQ(StatusText(), "Printing... You can go on working.");
    Await(host, [&] { return !document().printing().IsPrinting(); });
    EXPECT_EQ(StatusText(), "Saved as " + DisplayPath(folders.home() + "Summer (2).pdf"));
}

TEST_F(PrintedAlbum, IsPrintedOnceByWhoeverPressesTwice) {
    MakeThemedAlbum();
    ASSERT_TRUE(app().Print(pdf_printer_name));
    for (int i = 0; i < 2; i++) {
        Command(ID_SHOW_PRINT_PAGE);
        host.Key(VK_RETURN);
        for (const int pause : {0, 1000}) { // The last stroke was meant for a message.
            host.AdvanceClock(pause);
            host.Key(VK_RETURN);
            Settle();
        }
        Await(host, [&] { return !document().printing().IsPrinting(); });
    }
    EXPECT_TRUE(PathFileExists(folders.home() + "Summer (3).pdf"));
    EXPECT_FALSE(PathFileExists(folders.home() + "Summer (4).pdf"));
}

TEST_F(PrintedAlbum, TakesItsQuestionsBackWhenItIsThere) {
    MakeThemedAlbum();
    ASSERT_TRUE(app().Print(pdf_printer_name));
    document().DoFileSave();
    for (const uint32_t command : {ID_STOP_PRINTING, ID_APP_EXIT}) {
        ASSERT_TRUE(document().printing().Print());
        host.Then([] {}); // Nobody answers.
        frame().SendMessage(WM_COMMAND, command);
    }
    EXPECT_FALSE(GetMainFrame());
    EXPECT_TRUE(PathFileExists(folders.home() + "Summer (3).pdf"));
    EXPECT_THAT(Messages(), testing::SizeIs(2));
}

TEST_F(PrintedAlbum, IsSpokenOfUntilSomethingElseHappens) {
    MakeThemedAlbum();
    Command(ID_ADD_PAGE);
    // Also to those who do not see the status line.
    const auto notice = [] {
        std::string read_out;
        const auto look = [&](const auto& again, const Accessible& object) -> void {
            if (object.role == AccessibleRole::notice)
                read_out += object.name;
            for (const Accessible& part : object.parts)
                again(again, part);
        };
        for (const Accessible& window : DescribeWindows())
            look(look, window);
        return read_out;
    };
    const std::function<void()> others[] = {
        [&] { Command(ID_EDIT_UNDO); }, [&] { Command(ID_EDIT_REDO); },
        [&] { document().DoSave(folders.home() + "Summer.album"); }, [&] { Command(ID_FILE_NEW); }};
    for (const auto& happens : others) {
        ASSERT_TRUE(app().Print(pdf_printer_name));
        EXPECT_THAT(StatusText(), testing::StartsWith("Saved as "));
        EXPECT_EQ(notice(), StatusText());
        happens();
        EXPECT_THAT(StatusText(), testing::Not(testing::StartsWith("Saved as ")));
        EXPECT_EQ(notice(), "");
    }
}

TEST_F(PrintedAlbum, CanBeStoppedUntilThePrinterHasDoneIt) {
    PrivatePrintService service;
    ASSERT_TRUE(WaitForPrinter(service.printer));
    MakeThemedAlbum();
    const std::string usual = StatusText();
    OutputOf("/usr/sbin/cupsdisable Office");
    ASSERT_TRUE(app().Print(service.printer));
    const std::string jobs = OutputOf("lpstat -o");
    EXPECT_NE(jobs, "");
    EXPECT_EQ(StatusText(), "Printing... You can go on working.");

    // Nothing has come out, so "Print" is pressed again.
    host.message_box_answers = {IDNO, IDYES};
    EXPECT_FALSE(document().printing().Print());
    EXPECT_THAT(Messages().at(0), testing::HasSubstr("once more?"));
    EXPECT_EQ(OutputOf("lpstat -o"), jobs);
    Command(ID_STOP_PRINTING);
    EXPECT_EQ(OutputOf("lpstat -o"), "");
    EXPECT_FALSE(IsEnabled(ID_STOP_PRINTING));
    EXPECT_EQ(StatusText(), usual);

    OutputOf("/usr/sbin/cupsenable Office");
    GetAlbumShell().GetPreferences().SetPrintPagesSeparately(false);
    ASSERT_TRUE(app().Print(service.printer));
    EXPECT_FALSE(service.Receive().empty());
    Await(host, [&] { return StatusText() == usual; });
    EXPECT_FALSE(IsEnabled(ID_STOP_PRINTING));

    // Whoever closes the program is told that this stops it, while more is on its way. He may take
    // his time to read that.
    OutputOf("/usr/sbin/cupsdisable Office");
    ASSERT_TRUE(app().Print(service.printer));
    document().SetModifiedFlag(true);
    host.message_box_answers = {IDYES};
    ASSERT_TRUE(document().printing().Print());
    const auto press_no = [] { SendMessage(GetActiveWindow(), WM_COMMAND, IDNO); };
    host.Then([&] {
        Await(host, [&] { return !document().printing().IsPrinting(); });
        host.Then(press_no); // The album is not saved.
        press_no();
    });
    frame().SendMessage(WM_COMMAND, ID_APP_EXIT);
    EXPECT_FALSE(GetMainFrame());
    EXPECT_EQ(OutputOf("lpstat -o"), "");
}

TEST_F(PrintedAlbum, IsSavedAsOftenAsOneLikesWhilePaperWaits) {
    PrivatePrintService service;
    ASSERT_TRUE(WaitForPrinter(service.printer));
    MakeThemedAlbum();
    OutputOf("/usr/sbin/cupsdisable Office");
    ASSERT_TRUE(app().Print(service.printer));
    document().printing().ForgetNewestPrint(); // As the window does for another printer.
    for (int i = 0; i < 2; i++)
        EXPECT_TRUE(app().Print(pdf_printer_name));
    EXPECT_THAT(Messages(), testing::IsEmpty());
}

TEST_F(PrintedAlbum, LooksAtThePrinterAsOnTheScreen) {
    PrivatePrintService service;
    ASSERT_TRUE(WaitForPrinter(service.printer));
    MakeThemedAlbum();
    ASSERT_TRUE(app().Print(service.printer));
    EXPECT_LT(DistanceToScreen(service.Receive()), alike);

    // A service that starts anew leaves the album as it is.
    document().SetModifiedFlag(false);
    const std::string settings = UT_ScriptText(document().stored_settings().GetPrinterSettings());
    const auto look_again = [&] {
        frame().SendMessage(WM_SETTINGCHANGE, 0, AsLParam("devices"));
        EXPECT_EQ(UT_ScriptText(document().stored_settings().GetPrinterSettings()), settings);
        EXPECT_FALSE(document().IsModified());
    };
    service.Stop();
    look_again();
    service.Start();
    look_again();
    host.message_box_answers = {IDYES}; // The other pages are still under way.
    EXPECT_TRUE(app().Print(service.printer));
    EXPECT_FALSE(service.Receive().empty());
}

} // namespace

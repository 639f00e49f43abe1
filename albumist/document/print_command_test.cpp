// The print command with the real settings, component, server and described printers. In place of
// the pages' drawings the scripts note which page went where.

#include <filesystem>

#include "albumist/document/album_printing.h"
#include "albumist/document/plain_albums_test.h"
#include "albumist/document/print_client.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/printing.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/unattended_album.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/base/temporary.h"
#include "platform/dialogs/dialog.h"
#include "platform/dialogs/resource_module.h"
#include "platform/objects/class_table.h"
#include "platform/print/testing/printed_pdf.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/await.h"
#include "platform/testing/full_disk.h"
#include "platform/testing/silent_disk.h"
#include "platform/testing/window_test.h"
#include "printcom/print_server.h"

namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

constexpr const char* noting_scripts = R"(
    extern noted = "", noted_pages = 5;
    extern noted_sides() { auto all; all = noted; noted = ""; return all; }
    extern ALB_get_num_printable_pages(album) { return noted_pages; }
    extern ALB_get_print_igob_for_page_index(album, index) {
        return index < noted_pages ? struct("number", index + 1) : NULL;
    }
    extern G2RX_booklet_print_script(sides, width, height, matrix, path, direct, local,
                                     before, after) {
        auto file, side, slot;
        file = fopen(path, before ? "ab" : "wb");
        if (!before)
            printf(file, "#[document 0 0 %g %g\n", width, height);
        forall (side in sides) {
            printf(file, "#[page\ngc(0, 0, 0); rect(30, 40, 50, 20); page := d(p());\n#]page\n");
            forall (slot in side)
                noted += slot.igob ? sprintf("%d", slot.igob.number) : "-";
            noted += " ";
        }
        if (!after) {
            printf(file, "#]document\n");
            noted += "| ";
        }
        close(file);
    })";

constexpr const char* endless_pages = R"(
    extern G2RX_booklet_print_script(sides, width, height, matrix, path) {
        auto file;
        file = fopen(path, "wb");
        printf(file, "#[document 0 0 10 10\n#[page\nwhile (1) {}\n#]page\n#]document\n");
        close(file);
    })";

class PrintingAlbum : public UnattendedAlbum {
public:
    // The first document was made before this class could say how it prints.
    PrintingAlbum() { album.OnNewDocument(); }
    ~PrintingAlbum() override { album.DeleteContents(); }

    std::unique_ptr<AlbumPrintQueue> ConnectPrintClient() override {
        return std::make_unique<AB_PrintClient>();
    }
    AB_AlbumDoc* GetActiveDocument() override { return &album; }
    void RefreshAlbumViews() override { UpdateControls(); }
    void UpdateControls() override { shown_as_printing = album.printing().IsPrinting(); }
    void OfferPrinters() override { offered_printers = true; }
    bool PrepareCorrections(std::span<const std::string> paths) override {
        corrected.assign(paths.begin(), paths.end());
        return false;
    }
    bool WaitFor(std::shared_future<void> work, const std::string& title,
                 const std::string& text) override {
        return waits_for_disk() && UnattendedAlbum::WaitFor(std::move(work), title, text);
    }
    bool RunSteps(const std::string& title, const std::string& text, int count,
                  const std::function<bool(int)>& step) override {
        return UnattendedAlbum::RunSteps(title, text, count,
                                         [&](int i) { return before_step(i) && step(i); });
    }

    std::function<bool(int)> before_step = [](int) { return true; }; // False cancels.
    std::function<bool()> waits_for_disk = [] { return true; };
    bool shown_as_printing = false;
    bool offered_printers = false;
    std::vector<std::string> corrected;
    AB_AlbumDoc album;
};

class PrintCommand : public platform::WindowTest {
protected:
    PrintCommand() {
        unsetenv("DISPLAY");
        unsetenv("WAYLAND_DISPLAY");
        Scripting().run_text(noting_scripts);
        album.SetPathName(folders.home() + "Summer.album", false);
        settings.SetQuality(PP_draft_quality);
    }

    ~PrintCommand() override {
        platform::Await(
            host, [] { return platform::FindRunningServers(RXPS_IPrintServer::class_id).empty(); });
        std::error_code error;
        EXPECT_THAT(platform::ListFolder(platform::GetTempPath(), "*.tmp", error), IsEmpty());
    }

    void ChoosePrinter(const std::string& name) {
        settings.SetPrinterIndex(static_cast<int>(std::ranges::find(names, name) - names.begin()));
    }

    // Answers the pages of each side, with a bar behind each job.
    std::string PrintAndWait() {
        EXPECT_TRUE(album.printing().Print());
        platform::Await(host, [&] { return !album.printing().IsPrinting(); });
        return script::call<std::string>("noted_sides");
    }

    std::vector<std::string> PrintedNames() const {
        std::vector<std::string> files;
        for (const std::string& path : printers.Printed())
            files.emplace_back(platform::PathStripPath(path));
        return files;
    }

    platform::TestPrinters printers;
    PlainAlbumsPreferred plain;
    PrintingAlbum program;
    AB_AlbumDoc& album = program.album;
    ASG_Orchestrator& settings = *album.settings();
    AB_SpecialPrinterPixie& printer = program.GetPrinter();
    const std::vector<std::string> names = printer.GetPrinterList(); // As the settings list them.
};

TEST_F(PrintCommand, EachSheetIsAJobUnlessThePersonPrefersOne) {
    ChoosePrinter("Photo");
    settings.SetDuplex(true);
    settings.CommitSettings();
    EXPECT_EQ(PrintAndWait(), "1 2 | 3 4 | 5 | ");
    EXPECT_THAT(PrintedNames(),
                ElementsAre("Summer - 1, 2.pdf", "Summer - 3, 4.pdf", "Summer - 5.pdf"));
    platform::Await(host, [&] { return !program.shown_as_printing; });

    ChoosePrinter("Lab 10");
    settings.SetCopies(2);
    settings.CommitSettings();
    printer.SetPrintRange(PP_PrintRange::page_list);
    printer.SetSelectedPages({1, 4});
    EXPECT_EQ(PrintAndWait(), "2 | 5 | ");
    program.GetPreferences().SetPrintPagesSeparately(false);
    EXPECT_EQ(PrintAndWait(), "2 5 | ");
    EXPECT_EQ(platform::PrintedPdf(printers.Printed().back()).PageCount(), 4);

    printer.SetSelectedPages({});
    EXPECT_FALSE(album.printing().Print());
}

TEST_F(PrintCommand, PdfFileGetsABookletAsOneFileWithAllItsSides) {
    Scripting().run_text("noted_pages = 6;");
    ChoosePrinter("PDF file");
    settings.SetDuplex(true);
    settings.SetPagesPerSideIndex(1);
    settings.CommitSettings();
    const std::string copy = folders.home() + "job";
    program.GetPreferences().SetString("save_print_script_to_file", copy);
    EXPECT_EQ(PrintAndWait(), "14 23 5- 6- | ");

    const platform::PrintedPdf pdf(folders.home() + "Summer.pdf");
    EXPECT_EQ(pdf.PageCount(), 4);
    // A viewer shows the sheet as it is read: lying, with two upright pages side by side.
    EXPECT_NEAR(pdf.View().DarkBox().left, 40, 0.2);
    EXPECT_NEAR(pdf.View().DarkBox().bottom, 80, 0.3);
    std::error_code error;
    EXPECT_THAT(platform::ReadFile(copy, error).value_or(""),
                testing::AllOf(HasSubstr("\"center_image\", \"off\""), HasSubstr("5.906")));
}

TEST_F(PrintCommand, TheBlankBackOfTheLastContactSheetIsNotPrinted) {
    Scripting().run_text("noted_pages = 6;");
    album.SetPathName(folders.home() + "Trip 24.12.2026", false);
    ChoosePrinter("PDF file");
    settings.SetDuplex(true);
    settings.CommitSettings();
    EXPECT_EQ(PrintAndWait(), "1 2 3 4 5 6 | ");
    settings.SetAlbumType(ASG_AlbumType::contact_sheet);
    settings.CommitSettings();
    EXPECT_EQ(PrintAndWait(), "1 2 3 4 5 | ");
    EXPECT_EQ(platform::PrintedPdf(folders.home() + "Trip 24.12.2026.pdf").PageCount(), 6);
}

TEST_F(PrintCommand, CancellingLeavesNoJobAndTheNextPrintWorks) {
    program.before_step = [](int step) { return step < 4; };
    ChoosePrinter("PDF file");
    settings.CommitSettings();
    EXPECT_FALSE(album.printing().Print());
    EXPECT_EQ(script::call<std::string>("noted_sides"), "1 2 3 ");
    program.before_step = [](int) { return true; };
    EXPECT_EQ(PrintAndWait(), "1 2 3 4 5 | ");
    EXPECT_EQ(platform::PrintedPdf(folders.home() + "Summer.pdf").PageCount(), 5);

    // A job that would never end is taken back with the rest.
    Scripting().run_text(endless_pages);
    program.before_step = [](int step) { return step < 6; };
    ChoosePrinter("Photo");
    settings.CommitSettings();
    EXPECT_FALSE(album.printing().Print());
    platform::Await(host, [&] { return !album.printing().print_client().HasMyJobs(); });
    EXPECT_THAT(printers.Printed(), IsEmpty());
}

TEST_F(PrintCommand, WhenItStandsStillAllPhotosAreAskedAboutAndThePersonToo) {
    Scripting().run_text(endless_pages);
    Scripting().run_text(R"(extern ALB_application_activated(album) { noted = "asked"; })");
    ChoosePrinter("Photo");
    settings.CommitSettings();
    EXPECT_TRUE(album.printing().Print());
    platform::Await(host, [&] {
        album.LookForMissingPhotos();
        return script::call<std::string>("noted_sides") == "asked";
    });
    // Nor does it begin again without a question.
    host.message_box_answers = {platform::IDNO};
    EXPECT_FALSE(album.printing().Print());
    EXPECT_THAT(host.message_boxes.at(0).text, HasSubstr("once more?"));
    // Two copies, other pages and another album wait for their turn.
    const auto print_behind = [&] {
        platform::Await(host, [&] { return album.printing().StandsStill(); });
        return album.printing().Print();
    };
    settings.SetCopies(2);
    settings.CommitSettings();
    EXPECT_TRUE(print_behind());
    printer.SetPrintRange(PP_PrintRange::page_list);
    printer.SetSelectedPages({1, 4});
    EXPECT_TRUE(print_behind());
    album.OnNewDocument();
    printer.SetPrintRange(PP_PrintRange::page_list);
    EXPECT_TRUE(print_behind());
    EXPECT_EQ(host.message_boxes.size(), 1u);
    album.printing().print_client().CancelMyJobs();
    // No printer has got any of them.
    platform::Await(
        host, [] { return platform::FindRunningServers(RXPS_IPrintServer::class_id).empty(); });
    EXPECT_FALSE(album.printing().IsUnderWay());
}

TEST_F(PrintCommand, WhoeverDoesNotWaitForTemporaryFilesIsFreeAtOnce) {
    settings.CommitSettings();
    const std::string slow = folders.system_home() + "/slow"; // The printers are in the other one.
    std::filesystem::create_directory(slow);
    setenv("TMPDIR", slow.c_str(), 1);
    platform::GetTempPath(); // The program knows it from its start.
    {
        const platform::SilentDisk disk(slow);
        program.waits_for_disk = [] { return false; };
        EXPECT_FALSE(album.printing().Print());
    }
    // It can also fall silent later: before a job has its file, while that is handed over, or when
    // the job before it has gone out.
    for (int answers = 1; answers <= 7; answers++) {
        program.waits_for_disk = [left = answers]() mutable { return left-- > 0; };
        EXPECT_FALSE(album.printing().Print());
    }
    EXPECT_THAT(host.message_boxes, IsEmpty());
    platform::Await(host, [&] { return !album.printing().print_client().HasMyJobs(); });
    // What was left behind leaves nothing behind.
    std::error_code error;
    const std::string folder = platform::GetTempPath();
    platform::Await(host, [&] { return platform::ListFolder(folder, "*.tmp", error).empty(); });
    Scripting().run_text("noted = \"\";");
    program.waits_for_disk = [] { return true; };
    EXPECT_EQ(PrintAndWait(), "1 | 2 | 3 | 4 | 5 | ");
}

TEST_F(PrintCommand, APrinterThatGoesAwayStopsThePrintAndNoOtherTakesItsPlace) {
    ChoosePrinter("Photo");
    settings.CommitSettings();
    program.before_step = [&](int step) {
        if (step == 4) { // The first page is out, and the second one is written.
            platform::Await(host, [&] { return !album.printing().print_client().HasMyJobs(); });
            printers.Remove("Photo");
            settings.OnPrintersChanged();
            settings.CommitSettings();
        }
        return true;
    };
    host.message_box_answers = {platform::IDOK, platform::IDNO, platform::IDYES, platform::IDNO};
    EXPECT_FALSE(album.printing().Print());
    EXPECT_THAT(host.message_boxes.at(0).text,
                AllOf(HasSubstr("“Photo”"), testing::EndsWith("Print again: Summer - 2–5")));

    program.before_step = [](int) { return true; };
    EXPECT_FALSE(album.printing().Print());
    EXPECT_FALSE(program.offered_printers);
    EXPECT_FALSE(album.printing().Print());
    EXPECT_TRUE(program.offered_printers);
    EXPECT_THAT(host.message_boxes.at(2).text, HasSubstr("choose another"));
    GetAlbumShell().GetPrinter().SelectPrinter("", true);
    EXPECT_FALSE(album.printing().Print());
    EXPECT_THAT(host.message_boxes.at(3).text, HasSubstr("has no printer"));

    Scripting().run_text("noted = \"\";");
    ChoosePrinter("Lab 10");
    settings.CommitSettings();
    EXPECT_EQ(PrintAndWait(), "1 | 2 | 3 | 4 | 5 | ");
    EXPECT_EQ(printers.Printed().size(), 6u);
}

TEST_F(PrintCommand, PagesThatTheServerLosesAreToldOfInOneMessage) {
    ChoosePrinter("Photo");
    settings.CommitSettings();
    Scripting().run_text(R"--(extern G2RX_booklet_print_script(sides, width, height, mx, path) {
        auto file, number;
        file = fopen(path, "wb");
        number = sides[0][0].igob.number;
        printf(file, "#[document 0 0 10 10\n#[page\n%s;\n#]page\n#]document\n",
               number % 2 ? sprintf("image(\"/gone/%d.jpg\")", number) : "page := d(p())");
        close(file);
    })--");
    host.message_box_answers = {platform::IDOK};
    EXPECT_TRUE(album.printing().Print());
    platform::Await(host, [&] { return !host.message_boxes.empty(); });
    EXPECT_THAT(host.message_boxes.at(0).text,
                AllOf(HasSubstr("/gone/1.jpg not found\nFile /gone/3.jpg not found\n"),
                      testing::EndsWith("Print again: Summer - 1, 3, 5")));

    // By these numbers they are chosen, and lost again they have the same.
    Scripting().run_text(R"--(extern G2RX_booklet_print_script(sides, width, height, mx, path) {
        AD_write_file(path, "#[document 0 0 1 1\n#[page\nimage(\"/x\");\n#]page\n#]document\n", 0);
    })--");
    const auto lose = [&](std::vector<int> sheets) {
        host.message_boxes.clear();
        host.message_box_answers = {platform::IDOK};
        printer.SetPrintRange(PP_PrintRange::page_list);
        printer.SetSelectedPages(std::move(sheets));
        album.SetPathName(folders.home() + "Summer.album", false);
        EXPECT_TRUE(album.printing().Print());
        album.SetPathName(folders.home() + "Saved.album", false); // While it is printed.
        platform::Await(host, [&] { return !host.message_boxes.empty(); });
        const std::string text = host.message_boxes.at(0).text;
        return text.substr(text.rfind(": ") + 2);
    };
    EXPECT_EQ(lose({2, 4}), "Summer - 3, 5");
    settings.SetDuplex(true);
    settings.CommitSettings();
    EXPECT_EQ(lose({1, 2}), "Summer - 3–5");
    Scripting().run_text("noted_pages = 12;");
    settings.SetPagesPerSideIndex(1);
    settings.SetFrontCover(true);
    settings.SetBackCover(true);
    settings.CommitSettings();
    EXPECT_EQ(lose({0, 2}), "Summer - Front cover, 2–4, 9–11, Back cover");
}

TEST_F(PrintCommand, WhatKeepsItFromPrintingIsToldAndTheNextPrintWorks) {
    settings.CommitSettings();
    Scripting().run_text(R"(extern ALB_get_list_of_pz_photos(album) { return array("a.jpg"); })");
    EXPECT_FALSE(album.printing().Print()); // The person cancels the corrections.
    EXPECT_THAT(program.corrected, ElementsAre("a.jpg"));
    Scripting().run_text("extern ALB_get_list_of_pz_photos(album) { return array(); }");

    host.message_box_answers = {platform::IDOK, platform::IDOK, platform::IDNO};
    Scripting().run_text(R"(extern G2RX_booklet_print_script(sides, width, height, matrix, path) {
        AD_write_file(path, "#[document", 0);
    })");
    std::optional<platform::FullDisk> disk;
    program.before_step = [&](int step) {
        if (step == 1) // The server has started with a disk that has room.
            disk.emplace(1);
        return true;
    };
    EXPECT_FALSE(album.printing().Print());
    program.before_step = [](int) { return true; };
    disk.reset();
    EXPECT_THAT(host.message_boxes.at(0).text,
                testing::AllOf(HasSubstr("Could not print"), HasSubstr("File too large."),
                               HasSubstr("print again")));
    Scripting().run_text(R"(extern G2RX_booklet_print_script() { fail("It has no frame"); })");
    EXPECT_FALSE(album.printing().Print());
    EXPECT_THAT(host.message_boxes.at(1).text,
                testing::AllOf(HasSubstr("Could not print"), HasSubstr("It has no frame"),
                               Not(HasSubstr("room"))));

    Scripting().run_text(noting_scripts);
    printers.Remove("Lab 10");
    EXPECT_FALSE(album.printing().Print());
    EXPECT_THAT(host.message_boxes.at(2).text, HasSubstr("“Lab 10”"));

    ChoosePrinter("Photo");
    settings.CommitSettings();
    EXPECT_EQ(PrintAndWait(), "1 | 2 | 3 | 4 | 5 | ");
    EXPECT_EQ(printers.Printed().size(), 5u);
}

} // namespace

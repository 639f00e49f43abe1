#include <csignal>
#include <filesystem>
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "albumist/language/files.h"
#include "albumist/language/panel.h"
#include "albumist/language/photo_editor.h"
#include "albumist/language/settings.h"
#include "platform/base/path.h"
#include "platform/dialogs/message_box.h"
#include "platform/print/testing/printed_pdf.h"
#include "trials/journeys/steps.h"

using namespace platform;
using testing::HasSubstr;
namespace fs = std::filesystem;

namespace {

int CountOf(std::string_view text, std::string_view part) {
    int count = 0;
    for (size_t at = 0; (at = text.find(part, at)) != text.npos; at++)
        count++;
    return count;
}

// In levels of 255, on average, when both are made small. The arguments are those of `convert`.
double Difference(const std::string& one, const std::string& other) {
    const std::string small = " -resize '30x42!' -depth 8 rgb:-";
    const std::string first = OutputOf("convert " + one + small);
    const std::string second = OutputOf("convert " + other + small);
    double sum = 0;
    for (size_t i = 0; i < first.size(); i++)
        sum += std::abs(static_cast<uint8_t>(first[i]) - static_cast<uint8_t>(second.at(i)));
    return sum / static_cast<double>(first.size());
}

class Journey : public testing::Test {
protected:
    void StartWith(const std::vector<std::string>& arguments) {
        desk.Start(arguments);
        ShowThreeColumns(desk);
        WaitForPhotos(desk);
    }
    void Quit() {
        desk.Press("ctrl+q");
        ASSERT_EQ(desk.WaitForExitCode(), 0);
    }
    std::string AlbumText() const { return OutputOf("cat " + album); }

    // Of the first row, one file each.
    std::vector<std::string> PicturesOfPages(const std::string& name) {
        std::vector<std::string> files;
        for (const Rect& page : FirstRowOfPages(desk)) {
            files.push_back(desk.home() + "/" + name + std::to_string(files.size()) + ".png");
            desk.TakePicture(files.back(), page);
        }
        EXPECT_FALSE(files.empty());
        return files;
    }
    void ExpectThePagesAsIn(const std::vector<std::string>& before) {
        const std::vector<std::string> now = PicturesOfPages("now");
        ASSERT_EQ(now.size(), before.size());
        for (size_t page = 0; page < now.size(); page++)
            EXPECT_LT(Difference(before[page], now[page]), 1) << "page " << page;
    }

    Desk desk;
    const std::string folder = desk.home() + "/Holiday";
    const std::string album = desk.home() + "/Summer.album";
};

TEST_F(Journey, FromTheFirstStartToPaper) {
    FillFolder(folder, 30);
    desk.Start();
    ShowThreeColumns(desk);
    desk.Click(IDC_DO_NOT_ENHANCE); // The correction shows on paper only.
    SelectAllPhotosOf(desk, folder);
    desk.Click(unsigned{IDOK});
    WaitForPhotos(desk);
    ChoosePrinter(desk, "PDF file");
    ChooseTheme(desk, "Seaside");
    WriteOn(desk, OnPage(desk, 0, 0.5, 0.1), "Summer 2026");
    WriteOn(desk, OnPage(desk, 0, 0.5, 0.45), "Über den Wolken");
    OpenEditorAndCrop(desk, OnPage(desk, 0, 0.5, 0.45));
    desk.Click(ID_PHOTO_DONE);
    desk.WaitUntilGone(ID_PHOTO_DONE);
    desk.Drag(OnPage(desk, 0, 0.5, 0.45), OnPage(desk, 2, 0.5, 0.5));
    const std::vector<std::string> shown = PicturesOfPages("shown");
    SaveAs(desk, album);
    Quit();

    const std::string text = AlbumText();
    EXPECT_EQ(CountOf(text, "photo_path="), 30);
    EXPECT_THAT(text, HasSubstr("current_theme=\"Seaside\""));
    EXPECT_THAT(text, HasSubstr("Summer 2026"));
    EXPECT_THAT(text, testing::Not(HasSubstr("My album")));
    EXPECT_THAT(text, HasSubstr("ber den Wolken"));
    ASSERT_EQ(CountOf(text, "crop_bounds="), 1);
    EXPECT_EQ(CountOf(text.substr(0, text.find("crop_bounds=")), "type=\"page\""), 2);

    StartWith({album});
    ExpectThePagesAsIn(shown);
    Print(desk);
    const std::string pdf = desk.Opened().back();
    EXPECT_EQ(PrintedPdf(ProgramPath(pdf)).PageCount(), CountOf(text, "type=\"page\""));
    for (size_t page = 0; page < shown.size(); page++) {
        const std::string number = std::to_string(page + 1), printed = desk.home() + "/printed";
        OutputOf("pdftoppm -r 40 -singlefile -f " + number + " " + Quoted(pdf) + " " + printed);
        EXPECT_LT(Difference(shown[page], printed + ".ppm"), 4) << "page " << number;
    }
    Quit();
}

// ---- Other kinds of album

class OtherKind : public Journey {
protected:
    void SetUp() override { StartWith(FillFolder(folder, 12)); }

    // The number of pages.
    int SaveAndExport() {
        SaveAs(desk, album);
        const int pages = CountOf(AlbumText(), "type=\"page\"");
        ExportPictures(desk, desk.home() + "/exported");
        EXPECT_EQ(CountOf(OutputOf("identify " + desk.home() + "/exported/*"), " JPEG "), pages);
        return pages;
    }
};

TEST_F(OtherKind, AContactSheet) {
    ChoosePrinter(desk, "PDF file");
    desk.Choose(IDC_ALBUM_TYPE, "Contact sheet");
    desk.Enter(IDC_CONTACT_COLUMNS, "2\n");
    desk.Enter(IDC_CONTACT_ROWS, "4\n");
    Print(desk);
    EXPECT_EQ(PrintedPdf(ProgramPath(desk.Opened().back())).PageCount(), 2);
    EXPECT_EQ(SaveAndExport(), 2);
}

TEST_F(OtherKind, PrintsOfOneSize) {
    ChoosePrinter(desk, "PDF file");
    desk.Choose(IDC_ALBUM_TYPE, "Prints of one size");
    Print(desk);
    const int printed = PrintedPdf(ProgramPath(desk.Opened().back())).PageCount();
    EXPECT_GT(printed, 1);
    EXPECT_EQ(SaveAndExport(), printed);
}

TEST_F(OtherKind, ABookletOnBothSides) {
    ChoosePrinter(desk, "Photo");
    desk.Click(IDC_PAPER_TAB);
    desk.Click(IDC_DUPLEX);
    desk.Click(IDC_ALBUM_TAB);
    desk.Click(IDC_BINDING_OPTIONS);
    desk.Click(IDC_BINDING_LEFT);
    desk.Click(IDC_TWO_PAGES_A_SIDE);
    desk.Click(unsigned{IDOK});
    Print(desk);
    const std::vector<std::string> sheets = desk.printers().Printed(); // Each is a job.
    for (const std::string& sheet : sheets)
        EXPECT_EQ(PrintedPdf(sheet).PageCount(), 2);
    EXPECT_EQ(SaveAndExport(), 4 * std::ssize(sheets));
}

// ---- Photos that are not where they were

TEST_F(Journey, MovedPhotosAreFoundAgain) {
    StartWith(FillFolder(folder, 6));
    const std::vector<std::string> shown = PicturesOfPages("shown");
    SaveAs(desk, album);
    Quit();
    fs::rename(folder, desk.home() + "/Archive");

    desk.Start({album});
    desk.Click(unsigned{IDYES}); // Look for it.
    desk.Enter(IDC_FILES_NAME, desk.home() + "/Archive/01.jpg\n");
    desk.WaitUntilGone(IDC_FILES_NAME);
    desk.Click(unsigned{IDOK});
    ShowThreeColumns(desk);
    ExpectThePagesAsIn(shown);
    desk.Press("ctrl+s");
    Quit();
    EXPECT_EQ(CountOf(AlbumText(), "Archive"), 6);
}

TEST_F(Journey, ADriveIsUnpluggedAndComesBack) {
    StartWith(FillFolder(folder, 6));
    const std::vector<std::string> shown = PicturesOfPages("shown");

    fs::rename(folder, folder + "-unplugged");
    desk.LookAwayAndBack();
    desk.Click(unsigned{IDOK});
    desk.WaitUntilGone(unsigned{IDOK});
    EXPECT_GT(Difference(shown[0], PicturesOfPages("grey")[0]), 5);

    fs::rename(folder + "-unplugged", folder);
    desk.LookAwayAndBack();
    ExpectThePagesAsIn(shown);
}

// ---- Closing with unsaved work

struct WayOut {
    const char* name;
    void (*take)(Desk&);
};

class Closing : public Journey, public testing::WithParamInterface<WayOut> {};

TEST_P(Closing, AsksAndSaves) {
    StartWith(FillFolder(folder, 2));
    GetParam().take(desk);
    desk.Click(unsigned{IDCANCEL});
    desk.WaitUntilGone(unsigned{IDCANCEL});

    GetParam().take(desk);
    desk.Click(unsigned{IDYES});
    desk.Enter(IDC_FILES_NAME, album + "\n");
    EXPECT_EQ(desk.WaitForExitCode(), 0);
    EXPECT_EQ(CountOf(AlbumText(), "photo_path="), 2);
}

constexpr WayOut ways_out[] = {
    {"Button",
     [](Desk& desk) {
         desk.Click(desk.Find(" - Albumist").At(1, 0) + Point{-20, 20});
     }},
    {"Keys", [](Desk& desk) { desk.Find(" - Albumist"), desk.Press("ctrl+q"); }},
    {"Signal", [](Desk& desk) { desk.Signal(SIGTERM); }}};

INSTANTIATE_TEST_SUITE_P(By, Closing, testing::ValuesIn(ways_out),
                         [](const auto& way) { return way.param.name; });

} // namespace

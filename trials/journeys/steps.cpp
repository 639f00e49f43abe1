#include "trials/journeys/steps.h"

#include <filesystem>

#include "albumist/language/commands.h"
#include "albumist/language/export.h"
#include "albumist/language/files.h"
#include "albumist/language/panel.h"
#include "albumist/language/photo_editor.h"
#include "platform/classes/command_ids.h"
#include "platform/testing/source_path.h"

using namespace platform;
namespace fs = std::filesystem;

std::vector<std::string> FillFolder(const std::string& folder, int count) {
    std::vector<fs::path> samples(fs::directory_iterator(SourcePath("data/samples/photos")), {});
    std::ranges::sort(samples);
    fs::create_directories(folder);
    std::vector<std::string> photos;
    for (int number = 1; number <= count; number++) {
        photos.push_back(folder + (number < 10 ? "/0" : "/") + std::to_string(number) + ".jpg");
        fs::copy_file(samples[(photos.size() - 1) % samples.size()], photos.back());
    }
    return photos;
}

// ---- Where the pages are

void ShowThreeColumns(Desk& desk) {
    desk.FillScreen();
    desk.Press("ctrl+3");
}

// Each has a black outline, and a shadow to the right that begins a little lower.
std::vector<Rect> FirstRowOfPages(Desk& desk) {
    constexpr int least_width = 100;
    desk.Press("ctrl+shift+a");
    const Rect view = desk.Find(unsigned{AFX_IDW_PANE_FIRST}).place;
    desk.PointAtNothing();
    desk.WaitForStillness();
    const std::string greys = OutputOf("import -silent -window root -depth 8 gray:-");
    const auto black_run = [&](Point from, Point step) {
        int length = 0;
        for (; view.Contains(from) &&
               greys.at(static_cast<size_t>(from.y * Desk::screen.width + from.x)) == 0;
             from = from + step)
            length++;
        return length;
    };
    std::vector<Rect> pages;
    for (int y = view.top; y < view.bottom && pages.empty(); y++)
        for (int x = view.left; x < view.right; x++)
            if (const int width = black_run({x, y}, {1, 0}); width > least_width) {
                pages.push_back({x + 1, y + 1, x + width - 1, y + black_run({x, y}, {0, 1}) - 1});
                x += width;
            }
    return pages;
}

Point OnPage(Desk& desk, size_t page, double across, double down) {
    Sight sight;
    sight.place = FirstRowOfPages(desk).at(page);
    return sight.At(across, down);
}

// ---- Making an album

void SelectAllPhotosOf(Desk& desk, const std::string& folder) {
    desk.Click(ID_ADD_PHOTOS);
    desk.Enter(IDC_FILES_NAME, folder + "\n");
    desk.WaitFor("the folder", [&] { return folder.ends_with(desk.TextOf(IDC_FILES_FOLDER)); });
    desk.Click(desk.Find(IDC_FILES_LIST).At(0.08, 0.1));
    desk.Press("ctrl+a");
}

void WaitForPhotos(Desk& desk) {
    desk.Find("Drag a photo to move it.");
    desk.WaitForStillness();
}

void ChoosePrinter(Desk& desk, const std::string& name) {
    desk.Click(IDC_ALBUM_TAB);
    desk.Choose(IDC_PRINTER, name);
}

void ChooseTheme(Desk& desk, const std::string& name) {
    desk.Click(IDC_ART_TAB);
    desk.Click(name);
}

void WriteOn(Desk& desk, Point item, const std::string& text) {
    desk.Click(IDC_TEXT_TAB);
    desk.Click(item);
    desk.Enter(IDC_TEXT_EDITOR, text);
    desk.Click(IDC_SELECT_NONE_BUTTON);
}

void OpenEditorAndCrop(Desk& desk, Point photo) {
    desk.Click(photo, 2);
    if (!Soon([&] { return desk.Sees(ID_CROP); })) // Two single clicks, on a busy machine.
        desk.Click(photo, 2);
    desk.Click(ID_CROP);
    desk.WaitForStillness();
    const Sight shown = desk.Find(unsigned{AFX_IDW_PANE_FIRST});
    desk.Drag(shown.At(0.25, 0.25), shown.At(0.7, 0.75));
}

void SaveAs(Desk& desk, const std::string& path) {
    desk.Press("ctrl+shift+s");
    desk.Enter(IDC_FILES_NAME, path + "\n");
    desk.Find(fs::path(path).filename().string() + " - Albumist");
}

// ---- Getting it out

void Print(Desk& desk) {
    const auto results = [&] { return desk.Opened().size() + desk.printers().Printed().size(); };
    const size_t before = results();
    desk.Click(IDC_PRINT_TAB);
    desk.Click(ID_FILE_PRINT);
    desk.WaitFor("the print", [&] { return results() > before; });
    desk.WaitFor("its end", [&] { return !desk.CanUse(ID_STOP_PRINTING); });
}

void ExportPictures(Desk& desk, const std::string& folder) {
    const size_t before = desk.Opened().size();
    desk.Press("ctrl+e");
    desk.Click(IDC_EXPORT_PICTURES);
    desk.Click("Next");
    desk.Enter(IDC_EXPORT_FOLDER, folder);
    desk.Click("Next");
    desk.Find(IDC_EXPORT_QUALITY);
    desk.Press("Return");
    desk.WaitFor("the export", [&] { return desk.Opened().size() > before; });
}

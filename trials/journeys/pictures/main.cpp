// Takes the pictures of the help and of the README anew, from the program as it is now:
//
//     build/tools/take_pictures [FOLDER]
#include <cstdio>

#include "albumist/language/commands.h"
#include "albumist/language/export.h"
#include "albumist/language/files.h"
#include "albumist/language/panel.h"
#include "albumist/language/photo_editor.h"
#include "platform/classes/command_ids.h"
#include "platform/dialogs/message_box.h"
#include "platform/testing/source_path.h"
#include "trials/journeys/steps.h"

using namespace platform;

namespace {

void TakePictures(const std::string& folder) {
    Desk desk;
    const auto take = [&](const char* name, const Wanted& window) {
        desk.PointAtNothing();
        desk.TakePicture(folder + "/" + name + ".jpg", desk.Find(window).place);
    };
    const std::string main_window = " - Albumist", photos = desk.home() + "/Summer";
    FillFolder(photos, 24);
    desk.Start();
    ShowThreeColumns(desk);
    ChoosePrinter(desk, "PDF file");
    desk.Click(IDC_PHOTOS_TAB);
    SelectAllPhotosOf(desk, photos);
    take("picker", "Add photos");
    desk.Click(unsigned{IDOK});
    WaitForPhotos(desk);

    ChooseTheme(desk, "Seaside");
    WriteOn(desk, OnPage(desk, 0, 0.5, 0.1), "By the sea");
    SaveAs(desk, desk.home() + "/Summer.album");
    desk.Click(OnPage(desk, 0, 0.5, 0.1));
    take("text", main_window);
    desk.Click(IDC_SELECT_NONE_BUTTON);
    desk.Click(IDC_PRINT_TAB);
    take("print", main_window);
    desk.Click(IDC_ART_TAB);
    take("window", main_window);

    desk.Click(OnPage(desk, 1, 0.02, 0.5));
    desk.Click(IDC_LAYOUTS_BUTTON);
    take("layouts", "Layout");
    desk.Press("Escape");
    desk.WaitUntilGone(IDC_ASSISTED);

    OpenEditorAndCrop(desk, OnPage(desk, 0, 0.5, 0.45));
    take("editor", unsigned{AFX_IDW_PANE_FIRST});
    desk.Click(ID_PHOTO_DONE);
    desk.WaitUntilGone(ID_PHOTO_DONE);

    desk.Press("ctrl+e");
    desk.Find(IDC_EXPORT_PICTURES);
    take("export", "Export");
}

} // namespace

int main(int argc, char** argv) {
    try {
        TakePictures(argc > 1 ? argv[1] : SourcePath("albumist/shell/help/English"));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

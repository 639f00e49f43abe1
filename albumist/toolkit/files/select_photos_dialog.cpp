#include "albumist/toolkit/files/select_photos_dialog.h"

#include "albumist/foundation/preferences.h"
#include "albumist/toolkit/plain/slow_disk.h"
#include "platform/base/file.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/special_folder.h"

using namespace platform;

namespace {

unsigned StoredPhotoView(const APP_Prefs* preferences) {
    const auto view = static_cast<unsigned>(preferences ? preferences->GetFetchViewStyle() : 0);
    return view >= ID_FILES_DETAILS && view <= ID_FILES_LARGE ? view : ID_FILES_SMALL;
}

} // namespace

FD_SelectPhotosDialog::FD_SelectPhotosDialog(FD_FileDialogParams params, WindowHandle parent)
    : FD_FileDialog(std::move(params), 0, parent) {
    const APP_Prefs* preferences = VQK_GetServices().GetPreferences();
    if (const std::string last = preferences ? preferences->GetPhotoDir() : ""; !last.empty())
        params_.initial_folder = last;
    const auto find = [folder = params_.initial_folder] {
        return PathIsDirectory(folder) ? folder : SHGetSpecialFolderPath(SpecialFolder::pictures);
    };
    params_.initial_folder = DLG_AskDisk(params_.initial_folder, find).value_or("");
    if (params_.view_style == 0)
        params_.view_style = StoredPhotoView(preferences);
    if (params_.help_id == 0) {
        params_.title = LoadText(IDS_PICK_PHOTOS);
        params_.help_id = HID_PICK_PHOTOS;
    }
}

bool FD_SelectPhotosDialog::BuildChildren() {
    const bool built = FD_FileDialog::BuildChildren();
    const unsigned verb = params_.flags & FD_SEVERAL_FILES ? IDS_FILES_ADD : IDS_FILES_CHOOSE;
    SetDlgItemText(window(), IDOK, LoadText(verb));
    return built;
}

bool FD_SelectPhotosDialog::OnFileChosen() {
    if (!FD_FileDialog::OnFileChosen())
        return false;
    if (APP_Prefs* preferences = VQK_GetServices().GetPreferences())
        preferences->SetPhotoDir(GetCurrentFolder());
    return true;
}

void FD_SelectPhotosDialog::SavePlacement() {
    FD_FileDialog::SavePlacement();
    if (APP_Prefs* preferences = VQK_GetServices().GetPreferences())
        preferences->SetFetchViewStyle(static_cast<int>(list_.GetViewStyle()));
}

#include "albumist/toolkit/files/choose.h"

#include "albumist/language/application.h"
#include "albumist/toolkit/files/select_photos_dialog.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

namespace {

// For files that are no documents of the person's.
constexpr uint32_t quietly_existing = FD_RESTORE_DIRECTORY | FD_FILE_MUST_EXIST | FD_NOT_IN_RECENT;

bool RunForOnePath(FD_FileDialog&& dialog, std::string& path) {
    if (dialog.DoModal() != IDOK)
        return false;
    path = dialog.GetPathName();
    return true;
}

} // namespace

bool FD_ChooseAlbum(std::string& path, bool open, std::string_view folder,
                    const CDocTemplate& albums) {
    FD_FileDialogParams params = {
        .open = open, .initial_folder = std::string(folder), .file_name = path};
    params.AddTemplateFilter(albums);
    if (open) {
        params.flags = FD_FILE_MUST_EXIST;
        params.title = LoadText(IDS_OPEN_ALBUM);
        params.help_id = HID_OPEN_ALBUM;
        params.AddAllFilesFilter();
    } else {
        params.flags = FD_FOLDER_MUST_EXIST | FD_ASK_TO_REPLACE;
        params.title = LoadStandardText(text_save_as_title);
        params.help_id = HID_SAVE_ALBUM;
    }
    return RunForOnePath(FD_FileDialog(params), path);
}

bool FD_ChoosePhotos(std::vector<std::string>& paths) {
    FD_SelectPhotosDialog dialog(
        {.flags = quietly_existing | FD_SEVERAL_FILES, .filter = LoadText(IDS_PHOTO_FILE_TYPES)});
    if (dialog.DoModal() != IDOK)
        return false;
    paths = dialog.GetPathNames();
    return true;
}

bool FD_ChooseMissingPhoto(std::string& path) {
    const FD_FileDialogParams params = {.flags = quietly_existing,
                                        .title = LoadText(IDS_PICK_MISSING_PHOTO),
                                        .filter = LoadText(IDS_PHOTO_FILE_TYPES),
                                        .file_name = path,
                                        .help_id = HID_PICK_MISSING_PHOTO};
    return RunForOnePath(FD_SelectPhotosDialog(params), path);
}

bool FD_ChoosePhotoEditor(std::string& path, WindowHandle parent) {
    const FD_FileDialogParams params = {
        .flags = quietly_existing,
        .title = LoadText(IDS_PICK_PHOTO_EDITOR),
        .filter = LoadText(IDS_PROGRAM_FILE_TYPES),
        .file_name = path.empty() ? SHGetSpecialFolderPath(SpecialFolder::program_files) : path};
    return RunForOnePath(FD_FileDialog(params, 0, parent), path);
}

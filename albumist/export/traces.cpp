#include "albumist/export/traces.h"

#include "albumist/export/folder.h"

std::vector<std::string> EW_Traces::TakeBack() {
    std::error_code error; // What cannot go stays.
    for (const auto& [path, identity] : files)
        if (const auto info = platform::GetFileInfo(path); info && info->identity == identity)
            platform::DeleteFile(path, error);
    RemoveEmptyFolders(subfolders);
    std::vector<std::string> stuck = earlier.BringBack();
    RemoveEmptyFolders(created_folders);
    return stuck;
}

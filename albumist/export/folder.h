// Checking and making the folder that an export goes to.
#pragma once

#include <string>
#include <string_view>
#include <vector>

enum class EW_FolderState {
    usable,
    unwritable,
    is_file,
    bad_name,
    unnamed,
    unknown,
    unanswered, // By its disk, for which the person did not want to wait.
};

// What can be said without the disk: anything but `usable` is the whole answer.
EW_FolderState ValidateFolderName(std::string_view path);
// What only the disk knows, for a name that is usable. Tries to write there, and leaves nothing
// behind.
EW_FolderState TryFolder(std::string path);

// Makes the folder and those above it. `created` gets the new ones, the deepest last.
bool CreateFolderPath(std::string path, std::vector<std::string>& created);
void RemoveEmptyFolders(const std::vector<std::string>& created);

// The folder itself or the nearest above it that exists; or what is left when none does.
std::string GetNearestExistingFolder(std::string path);

// The name with whatever no export's folder may have replaced.
std::string EW_SafeFolderName(std::string name);
// Trip_export_1 for Trip_export, and Set_8 for Set_7.
std::string EW_NextFolderName(const std::string& folder);

std::string EW_WithBackslash(const std::string& folder);

// Checking and making the folder that an export goes to.
#pragma once

#include <string>
#include <vector>

enum class EW_FolderState { usable, unwritable, is_file, bad_name, unnamed, unknown };

// Tries to write there, and leaves nothing behind.
EW_FolderState ValidateFolder(std::string path);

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

// What the actions share.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "install/msihooks/msihooks.h"

inline const std::string local_machine = "HKEY_LOCAL_MACHINE\\";

// Empty when it is not set or cannot be read.
std::string GetInstallerProperty(MSIHANDLE installation, const char* name);

std::string CutAtLastBackslash(const std::string& text);
bool FileExists(const std::string& path);          // And can be read.
std::string ReadTextFile(const std::string& path); // With plain line feeds.

// Runs a program to its end. "NAME.exe" is `NAME` here.
void RunAndWait(const std::string& program, const std::string& argument);
// Nothing happens without a working folder.
void RemoveFolderTree(const std::string& working_folder, const std::string& target);

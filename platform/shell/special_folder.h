// The folders that the user's desktop keeps for a purpose, wherever they are and whatever they are
// called in the user's language.
#pragma once

#include <string>
#include <string_view>

namespace platform {

enum class SpecialFolder {
    desktop,       // CSIDL_DESKTOP
    documents,     // CSIDL_PERSONAL
    pictures,      // CSIDL_MYPICTURES
    home,          // The user's own, which usually holds the three above.
    program_files, // Where programs are usually found.
};

// In the program's form. A folder that the user does not have is the home folder instead. What the
// disk has answered holds for some seconds, or until it is forgotten.
std::string SHGetSpecialFolderPath(SpecialFolder folder);
void ForgetSpecialFolders();

std::string GetHomeFolder();
// Where programs keep what the user made with them: `C:\home\me\.local\share`.
std::string GetDataFolder();
// Where they and the desktop keep their settings: `C:\home\me\.config`.
std::string GetSettingsFolder();

// The settings of the desktop are lines such as `XDG_PICTURES_DIR="$HOME/Bilder"`. Answers the
// folder in the system's form, or nothing when the text does not name it.
std::string FindUserFolder(std::string_view settings, std::string_view name, std::string_view home);

} // namespace platform

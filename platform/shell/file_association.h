// Lets the desktop know which of its files this program opens.
//
// A program writes its file types below HKEY_CLASSES_ROOT: the key `.ext` names a type, the key of
// that type has a name for people, and its `shell\open\command` reads `"C:\program\albumist" "%1"`.
#pragma once

#include <string>
#include <system_error>

namespace platform {

// Hands the types in the user's registry to the desktop (SHCNE_ASSOCCHANGED): afterwards a double
// click on such a file starts the program, and types that have left the registry are forgotten.
// Nothing is written when nothing has changed.
bool NotifyAssociationsChanged(std::error_code& error);

// The text of a file "NAME.desktop" that puts a program among the desktop's applications.
struct Application {
    std::string name;
    std::string program; // In the system's form, as the icon.
    std::string comment;
    std::string icon;
};
std::string MenuEntry(const Application& application);

} // namespace platform

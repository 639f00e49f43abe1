// The pictures beside files and folders. They are drawn by the program itself, so they are sharp at
// any size and the same on every desktop.
#pragma once

#include <memory>

#include "platform/draw/picture.h"

namespace platform {

enum SystemIcon {
    icon_file,
    icon_picture, // A picture file.
    icon_folder,
    icon_open_folder,
    icon_documents,
    icon_pictures, // The user's pictures folder.
    icon_home,
    icon_desktop,
    icon_computer,
    icon_drive,
    icon_removable,
    icon_shared_mark, // The next two are drawn over other icons.
    icon_link_mark,
    system_icon_count
};

// The overlays of the system's image lists.
constexpr int shared_overlay = 1;
constexpr int link_overlay = 2;

// Icons by their `SystemIcon` number, 16 or 32 pixels wide. Everybody gets the same two lists.
std::shared_ptr<ImageList> GetSystemImageList(bool large);

IconHandle DrawSystemIcon(SystemIcon icon, int size);

} // namespace platform

// Where the skins' pictures are found. They lie in one container in the program's folder, each
// twice under the same id: for plain screens, and with twice the width and height for dense ones.
#pragma once

#include "platform/base/resource.h"

namespace skins {

constexpr char module_name[] = "Skins.dll";

constexpr int densities[] = {1, 2};

// Of skin pictures, and of the JPEG pictures that dialogs show.
inline platform::ResourceName PictureType(int density) {
    return density > 1 ? platform::ResourceName("DENSE") : platform::resource_type::data;
}

// Of the splash and of the pictures that stand in for artwork.
inline platform::ResourceName JfifType(int density) {
    return density > 1 ? "DENSE_JFIF" : "JFIF";
}

// Of icon files (`platform::ReadIconFile`), which hold all their sizes.
constexpr unsigned icon_type = platform::resource_type::icon;

} // namespace skins

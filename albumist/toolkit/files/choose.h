// The program's choices of files, each in one call. They answer false after Cancel, and leave
// their argument as it was then. Paths are in the program's form.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/types.h"

namespace platform {
class CDocTemplate;
}

// `path` comes in as the album's present one. `folder` is shown when that has none.
bool FD_ChooseAlbum(std::string& path, bool open, std::string_view folder,
                    const platform::CDocTemplate& albums);

bool FD_ChoosePhotos(std::vector<std::string>& paths);
bool FD_ChooseMissingPhoto(std::string& path); // It comes in as where the photo was.

// The program in which photos are edited; `path` comes in as the present one, or empty.
bool FD_ChoosePhotoEditor(std::string& path, platform::WindowHandle parent = 0);

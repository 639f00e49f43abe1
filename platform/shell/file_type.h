// What kind of file a name stands for, as the desktop knows it.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// The type of a file name, such as "image/jpeg"; "application/octet-stream" when it is not known.
std::string FileTypeOf(std::string_view name);

// A type in the user's language: "JPEG image". When the desktop has no name for it, one is made of
// the extension: "JPG file".
std::string TypeNameOf(std::string_view type, std::string_view extension = {});

} // namespace platform

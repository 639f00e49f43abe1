// Older rich text gives its letters as bytes of a code page, which its font's character set picks.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// The bytes as UTF-8. They are read by the code page of the character set if that has one, else by
// the document's own. With 65001, which is UTF-8, the character set changes nothing. What fits no
// code page is read as SoundText does.
std::string DecodeText(std::string_view bytes, int code_page, int character_set);

} // namespace platform

// Which font shows a character that the font of a text lacks.
#pragma once

#include <string>

namespace platform {

// An installed face that has the character, a plain one if there is a choice. Empty when there is
// none. The first call reads the characters of all fonts from the system's index of them.
std::string FaceWithCharacter(char32_t character);

} // namespace platform

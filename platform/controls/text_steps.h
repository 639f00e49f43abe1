// Where the caret can stand in a text and how far it goes at once. Places are bytes of UTF-8.
#pragma once

#include <cstddef>
#include <string_view>
#include <utility>

namespace platform {

// A letter and the marks that belong on it are one stop.
size_t NextStop(std::string_view text, size_t at);
size_t PreviousStop(std::string_view text, size_t at);

// The start of the next word, and that of this or the one before.
size_t NextWord(std::string_view text, size_t at);
size_t PreviousWord(std::string_view text, size_t at);

// The word at a place, or whatever stands there instead, up to its end.
std::pair<size_t, size_t> WordAt(std::string_view text, size_t at);

// A place within a character counts as its start.
size_t CharacterStart(std::string_view text, size_t at);

} // namespace platform

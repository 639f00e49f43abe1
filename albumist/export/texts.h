// The export's words: for the person who exports, and for web pages.
#pragma once

#include <string>
#include <string_view>

#include "platform/base/message.h"

// A text of the language module, with `insert` in the place of its "%s" or "%d".
std::string EW_Text(unsigned id, platform::MessageValue insert);

void EW_Warn(const std::string& text);
// For what deletes something: the Enter key answers "No".
bool EW_Confirm(const std::string& question);

// For HTML text and attributes. What means something there or in a template, and every character
// above 127, becomes a numeric reference.
std::string EW_Escape(std::string_view text);

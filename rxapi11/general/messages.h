// The texts of errors, from the file "rendrix.msg". A line is a number, a language with a country,
// and the text:
//
//     601019 en-US File %s not found
//
// A line for a multiple of 1,000 or 100,000 speaks for the whole group of numbers, so that every
// error has at least a rough text.
#pragma once

#include "rxapi11/general/client.h"

#include <string>
#include <string_view>

// The text of the line that fits the number and the client's language best, or nothing.
std::string_view best_message(std::string_view messages, int32_t number,
                              const ClientSettings& client);
// The text with the error's arguments in it; without a text, the bare facts.
std::string format_message(std::string_view message, const ErrorState& error);

// How scripts name a character: by its code, as a text of one character, or with NULL as what a
// font shows for characters that it lacks.
#pragma once

#include "ici/ici.h"
#include "rxapi11/fh/typeface.h"

// Nothing when the value is none of these.
std::optional<fh_code> rx_char_code(const ici::Value& value);
fh_code rx_char_code_arg(ici::Call& call, size_t index);

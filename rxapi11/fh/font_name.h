// The names of installed fonts, after the prefix "[font]".
#pragma once

#include "platform/fonts/font_list.h"

#include <optional>
#include <string_view>

// Nothing when the name has another prefix or none.
std::optional<platform::FontRequest> fh_font_request(std::string_view name);

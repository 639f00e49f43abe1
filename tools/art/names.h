// The names of the themes and groups in the other languages of the program.
#pragma once

#include <string>
#include <string_view>

namespace art {

// The member `group_lang` with its comma, or nothing for a name that people never see.
std::string Translations(std::string_view name);

} // namespace art

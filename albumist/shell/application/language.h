// Choosing the language module, `Albumist_9` for English.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "platform/base/locale.h"

constexpr platform::LanguageId english_language = 9;

// The one that the person has set for this program, else that of the desktop.
platform::LanguageId PreferredLanguage();
std::string LanguageModuleName(platform::LanguageId language);
// Makes the module of a language the program's, else that of the language without its country, else
// the English one. Answers which it was; none when there is none of them.
std::optional<platform::LanguageId> LoadLanguageModule(platform::LanguageId language,
                                                       std::string_view folder);
// What artwork and data files call a language; empty for English and for unknown ones.
std::string_view KeyOfLanguage(platform::LanguageId language);

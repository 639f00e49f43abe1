// The component and the server have so few texts that one container holds them in all languages. A
// translation has the number of its language in front: 700101 is text 101 in German (7).
#pragma once

#include <string>

#include "platform/base/locale.h"
#include "platform/base/resource.h"

// In the user's language, else in English.
inline std::string TranslatedText(const platform::Resources& texts, unsigned id) {
    const unsigned language = platform::PrimaryLanguage(platform::GetUserDefaultUILanguage());
    const auto translation = texts.FindString(language * 100000 + id);
    return std::string(translation ? *translation : texts.FindString(id).value_or(""));
}

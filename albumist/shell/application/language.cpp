#include "albumist/shell/application/language.h"

#include <cstdio>

#include "platform/base/module.h"
#include "platform/base/number.h"
#include "platform/base/path.h"
#include "platform/base/registry.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

LanguageId PreferredLanguage() {
    constexpr char key[] = "HKEY_CURRENT_USER\\Software\\ORVANE\\Albumist";
    const std::string text = ReadRegistryText(key, "PreferredLanguage").value_or("");
    const auto language = static_cast<LanguageId>(ReadInteger(text, 16).value_or(0));
    return language != 0 ? language : GetUserDefaultUILanguage();
}

std::string LanguageModuleName(LanguageId language) {
    char name[32];
    std::snprintf(name, sizeof name, "Albumist_%X.dll", language);
    return name;
}

std::optional<LanguageId> LoadLanguageModule(LanguageId language, std::string_view folder) {
    for (const LanguageId tried : {language, PrimaryLanguage(language), english_language}) {
        std::error_code error;
        const std::string path = FindModule(PathAppend(folder, LanguageModuleName(tried)));
        if (auto module = Resources::Load(path, error)) {
            SetResourceModule(std::move(module));
            return tried;
        }
    }
    return {};
}

std::string_view KeyOfLanguage(LanguageId language) {
    constexpr LanguageId simplified_chinese = 0x804;
    constexpr std::pair<LanguageId, std::string_view> keys[] = {
        {7, "german"}, {10, "spanish"}, {12, "french"}, {16, "italian"}, {17, "japanese"}};
    for (const auto& [primary, key] : keys)
        if (PrimaryLanguage(language) == primary)
            return key;
    return language == simplified_chinese ? "schinese" : "";
}

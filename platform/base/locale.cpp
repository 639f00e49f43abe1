#include "platform/base/locale.h"

#include <algorithm>
#include <clocale>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <langinfo.h>

#include "platform/base/path.h"
#include "platform/base/text.h"

namespace platform {
namespace {

struct Language {
    std::string_view name;
    LanguageId id;
};

// A language's first line is the one that its name alone means.
constexpr Language languages[] = {
    {"en-US", 0x0409}, {"en-GB", 0x0809}, {"en-AU", 0x0C09}, {"en-CA", 0x1009}, {"en-NZ", 0x1409},
    {"en-IE", 0x1809}, {"en-ZA", 0x1C09}, {"en-IN", 0x4009}, {"de-DE", 0x0407}, {"de-CH", 0x0807},
    {"de-AT", 0x0C07}, {"de-LU", 0x1007}, {"de-LI", 0x1407}, {"fr-FR", 0x040C}, {"fr-BE", 0x080C},
    {"fr-CA", 0x0C0C}, {"fr-CH", 0x100C}, {"fr-LU", 0x140C}, {"es-ES", 0x0C0A}, {"es-MX", 0x080A},
    {"es-AR", 0x2C0A}, {"es-CL", 0x340A}, {"es-CO", 0x240A}, {"es-PE", 0x280A}, {"it-IT", 0x0410},
    {"it-CH", 0x0810}, {"pt-PT", 0x0816}, {"pt-BR", 0x0416}, {"nl-NL", 0x0413}, {"nl-BE", 0x0813},
    {"sv-SE", 0x041D}, {"sv-FI", 0x081D}, {"da-DK", 0x0406}, {"nb-NO", 0x0414}, {"no-NO", 0x0414},
    {"nn-NO", 0x0814}, {"fi-FI", 0x040B}, {"is-IS", 0x040F}, {"pl-PL", 0x0415}, {"cs-CZ", 0x0405},
    {"sk-SK", 0x041B}, {"hu-HU", 0x040E}, {"sl-SI", 0x0424}, {"hr-HR", 0x041A}, {"ro-RO", 0x0418},
    {"bg-BG", 0x0402}, {"ru-RU", 0x0419}, {"uk-UA", 0x0422}, {"et-EE", 0x0425}, {"lv-LV", 0x0426},
    {"lt-LT", 0x0427}, {"el-GR", 0x0408}, {"tr-TR", 0x041F}, {"he-IL", 0x040D}, {"ar-SA", 0x0401},
    {"th-TH", 0x041E}, {"vi-VN", 0x042A}, {"id-ID", 0x0421}, {"ja-JP", 0x0411}, {"ko-KR", 0x0412},
    {"zh-CN", 0x0804}, {"zh-TW", 0x0404}, {"zh-HK", 0x0C04}, {"zh-SG", 0x1004}, {"ca-ES", 0x0403},
    {"eu-ES", 0x042D}, {"af-ZA", 0x0436}, {"gl-ES", 0x0456},
};

// The name of the locale that the user chose for one kind of habit.
std::string_view LocaleName(const char* category) {
    for (const char* variable : {"LC_ALL", category, "LANG"}) {
        const char* value = getenv(variable);
        if (value && *value)
            return value;
    }
    return "C";
}

bool UsesUsMeasures(std::string_view locale) {
    size_t country = locale.find_first_of("_-");
    std::string_view code = country == std::string_view::npos ? "" : locale.substr(country + 1, 2);
    return code == "US" || code == "LR" || code == "MM";
}

// The user's own locale, which is used only where a person's habits count. None when the machine
// does not have it.
locale_t HabitsLocale() {
    static const locale_t locale = newlocale(LC_ALL_MASK, "", nullptr);
    return locale;
}

UserLocale ReadUserLocale() {
    UserLocale result;
    result.us_measures = UsesUsMeasures(LocaleName("LC_MEASUREMENT"));
    locale_t locale = HabitsLocale();
    if (!locale)
        return result;
    locale_t before = uselocale(locale);
    const lconv* habits = localeconv();
    // The "C" locale groups no digits, which is no user's habit.
    std::string_view name = LocaleName("LC_NUMERIC");
    if (name != "C" && name != "POSIX" && !name.starts_with("C.")) {
        result.decimal_point = habits->decimal_point;
        result.thousands_separator = habits->thousands_sep;
        int digits = habits->grouping[0];
        result.digits_in_group = digits > 0 && digits < 10 ? digits : 0;
    }
    uselocale(before);
    return result;
}

std::string FormatMoment(double seconds, const std::string& format) {
    std::time_t moment = static_cast<std::time_t>(seconds);
    std::tm fields = {};
    localtime_r(&moment, &fields);
    char buffer[128];
    locale_t locale = HabitsLocale();
    size_t length = locale ? strftime_l(buffer, sizeof buffer, format.c_str(), &fields, locale)
                           : std::strftime(buffer, sizeof buffer, format.c_str(), &fields);
    return std::string(buffer, length);
}

// Each number has its length before it, in four digits, so that "2" comes before "10". It counts as
// much with noughts in front of it as without.
std::string WithLengthsOfNumbers(std::string_view text) {
    std::string result;
    for (size_t begin = 0, end = 0; begin < text.size(); begin = end) {
        end = std::min(text.find_first_not_of("0123456789", begin), text.size());
        if (begin == end) {
            result += text[end++];
            continue;
        }
        begin = std::min(text.find_first_not_of('0', begin), end - 1);
        result.append(std::to_string(1000 + end - begin)).append(text.substr(begin, end - begin));
    }
    return result;
}

// Also there when the machine does not have the locale of the user's other habits.
std::string WordOrderKey(const std::string& text) {
    static const locale_t locale = newlocale(LC_COLLATE_MASK, "", nullptr);
    if (!locale)
        return text;
    std::string key(strxfrm_l(nullptr, text.c_str(), 0, locale), '\0');
    strxfrm_l(key.data(), text.c_str(), key.size() + 1, locale);
    return key;
}

} // namespace

LanguageId LanguageFromName(std::string_view name) {
    name = name.substr(0, name.find_first_of(".@:"));
    std::string wanted(name);
    std::replace(wanted.begin(), wanted.end(), '_', '-');
    for (const Language& language : languages)
        if (EqualNoCase(language.name, wanted))
            return language.id;
    // A country that is not in the list leaves the language alone.
    std::string_view primary = std::string_view(wanted).substr(0, wanted.find('-'));
    for (const Language& language : languages)
        if (EqualNoCase(language.name.substr(0, 2), primary))
            return wanted.size() == primary.size() ? language.id : PrimaryLanguage(language.id);
    return 0;
}

std::string_view LanguageName(LanguageId id) {
    for (const Language& language : languages)
        if (language.id == id)
            return language.name;
    for (const Language& language : languages)
        if (PrimaryLanguage(language.id) == id)
            return language.name.substr(0, 2);
    return "";
}

LanguageId GetUserDefaultUILanguage() {
    // LANGUAGE lists the user's languages in order of preference and counts unless the locale is
    // "C".
    std::string_view locale = LocaleName("LC_MESSAGES");
    const char* preferred = getenv("LANGUAGE");
    if (preferred && locale != "C" && locale != "POSIX") {
        if (LanguageId language = LanguageFromName(preferred))
            return language;
    }
    LanguageId language = LanguageFromName(locale);
    return language ? language : 0x0409;
}

const UserLocale& GetUserLocale() {
    static const UserLocale locale = ReadUserLocale();
    return locale;
}

std::string FormatWholeNumber(int64_t number) {
    const UserLocale& locale = GetUserLocale();
    std::string digits = std::to_string(number);
    size_t first = number < 0 ? 1 : 0;
    size_t group = static_cast<size_t>(locale.digits_in_group);
    if (group > 0) {
        for (size_t at = digits.size(); at > first + group;) {
            at -= group;
            digits.insert(at, locale.thousands_separator);
        }
    }
    return digits;
}

std::string FormatDate(double seconds) {
    return FormatMoment(seconds, GetUserLocale().date_format);
}

std::string FormatTime(double seconds) {
    return FormatMoment(seconds, GetUserLocale().time_format);
}

std::string NameOrderKey(std::string_view path) {
    const std::string text = WithLengthsOfNumbers(LowerCase(path));
    const std::string_view name = PathStripPath(text);
    const std::string_view ending = PathFindExtension(name);
    std::string key;
    for (const std::string_view part :
         {PathRemoveFileSpec(text), name.substr(0, name.size() - ending.size()), ending})
        key.append(WordOrderKey(std::string(part))).push_back('\0');
    return key.append(path); // No two names are the same.
}

} // namespace platform

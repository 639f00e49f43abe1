// The user's language and the habits of the user's country, for texts that a person reads. Files
// and scripts never follow them (see number.h).
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// The code page of all text: UTF-8.
constexpr unsigned GetACP() {
    return 65001;
}

// A language with its country as the program's modules number them: 0x0409 is English of the United
// States, and the low ten bits alone, 0x0009, are English anywhere.
using LanguageId = uint16_t;
constexpr LanguageId PrimaryLanguage(LanguageId language) {
    return language & 0x3FF;
}

// The language of the user's desktop; English when it has none of its own.
LanguageId GetUserDefaultUILanguage();

// The language of a locale's name such as `de_CH.UTF-8`; 0 when it is not known. And back: `de-CH`.
LanguageId LanguageFromName(std::string_view name);
std::string_view LanguageName(LanguageId language);

struct UserLocale {
    std::string decimal_point = ".";
    std::string thousands_separator = ",";
    int digits_in_group = 3;        // 0 for no groups.
    bool us_measures = false;       // Inches and the Letter paper size.
    std::string date_format = "%x"; // Of strftime.
    std::string time_format = "%X";
};
const UserLocale& GetUserLocale();

// A whole number with the user's groups of digits, and a moment (seconds since 1970) as the user
// writes dates and times.
std::string FormatWholeNumber(int64_t number);
std::string FormatDate(double seconds);
std::string FormatTime(double seconds);

// The keys of names stand in the order in which the user's language has the names, without regard
// to case. A person finds "Ärger" beside "Apfel", and not behind "Zebra". Languages pass over dots
// and spaces, but "Scan.jpg" still comes before "Scan 1.jpg", and the files of a folder stay
// together. Numbers stand as people count: "2.jpg" comes before "10.jpg".
std::string NameOrderKey(std::string_view path);

} // namespace platform

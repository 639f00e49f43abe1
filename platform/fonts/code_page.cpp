#include "platform/fonts/code_page.h"

#include <iconv.h>
#include <optional>

#include "platform/base/text.h"
#include "platform/fonts/font_list.h"

namespace platform {
namespace {

constexpr int utf8_code_page = 65001;
constexpr int western_code_page = 1252;

constexpr std::pair<int, int> code_pages_of_sets[] = {
    {shift_jis_charset, 932},
    {hangul_charset, 949},
    {chinese_simplified_charset, 936},
    {chinese_traditional_charset, 950},
    {greek_charset, 1253},
    {turkish_charset, 1254},
    {vietnamese_charset, 1258},
    {hebrew_charset, 1255},
    {arabic_charset, 1256},
    {baltic_charset, 1257},
    {russian_charset, 1251},
    {thai_charset, 874},
    {east_europe_charset, 1250},
};

// Nothing when the bytes are no text of that code page.
std::optional<std::string> ConvertCodePage(std::string_view bytes, int number) {
    const iconv_t converter = iconv_open("UTF-8", ("CP" + std::to_string(number)).c_str());
    if (converter == reinterpret_cast<iconv_t>(-1))
        return {};
    std::string text(bytes.size() * 4, '\0');
    char* from = const_cast<char*>(bytes.data());
    char* to = text.data();
    size_t from_left = bytes.size(), to_left = text.size();
    const bool failed = iconv(converter, &from, &from_left, &to, &to_left) == SIZE_MAX;
    // Code pages with separate accents hold the last letter back, in case one follows.
    iconv(converter, nullptr, nullptr, &to, &to_left);
    iconv_close(converter);
    if (failed)
        return {};
    text.resize(text.size() - to_left);
    return text;
}

} // namespace

std::string DecodeText(std::string_view bytes, int code_page, int character_set) {
    for (const auto& [set, number] : code_pages_of_sets)
        if (set == character_set && code_page != utf8_code_page)
            code_page = number;
    if (code_page != utf8_code_page && code_page != western_code_page)
        if (std::optional<std::string> text = ConvertCodePage(bytes, code_page))
            return *text;
    return SoundText(std::string(bytes));
}

} // namespace platform

#include "rxapi11/ros/encodings.h"

#include <iterator>

struct Numbered {
    ros_encoding encoding;
    const char* name;
};

static constexpr Numbered encodings[] = {
    {{ros_utf_8, 0}, nullptr},
    {{ros_utf_8, 0}, "Unicode"},
    {{ros_windows, 1250}, "win_1250"},
    {{ros_windows, 1251}, "win_1251"},
    {{ros_windows, 1252}, "win_1252"},
    {{ros_windows, 1253}, "win_1253"},
    {{ros_windows, 1254}, "win_1254"},
    {{ros_windows, 1255}, "win_1255"},
    {{ros_windows, 1256}, "win_1256"},
    {{ros_windows, 1257}, "win_1257"},
    {{ros_shift_jis, 0}, "win_Shift_JIS"},
    {{ros_windows, 950}, "win_Chinese_trad"},
    {{ros_macintosh, 0}, "mac_Arabic"},
    {{ros_macintosh, 1}, "mac_European"},
    {{ros_macintosh, 2}, "mac_Croatian"},
    {{ros_macintosh, 3}, "mac_Cyrillic"},
    {{ros_macintosh, 5}, "mac_Greek"},
    {{ros_macintosh, 6}, "mac_Hebrew"},
    {{ros_macintosh, 7}, "mac_Icelandic"},
    {{ros_macintosh, 8}, "mac_Japanese"},
    {{ros_macintosh, 9}, "mac_Roman"},
    {{ros_macintosh, 10}, "mac_Romanian"},
    {{ros_macintosh, 12}, "mac_Thai"},
    {{ros_macintosh, 13}, "mac_Turkish"},
    {{ros_macintosh, 14}, "mac_Ukrainian"},
    {{ros_postscript, 15}, "ps_Standard"},
    {{ros_postscript, 16}, "ps_Symbol"},
    {{ros_postscript, 17}, "ps_ZapfDingbats"},
    {{ros_macintosh, 4}, "Dingbats"},
    {{ros_macintosh, 11}, "Symbol"},
    {ros_symbol_font, "Wingdings"},
    {{ros_euc, 0}, "Euc"},
    {{ros_windows, 936}, "win_Chinese_simp"},
    {{ros_windows, 949}, "win_Korean"},
    {{ros_windows, 874}, "win_Thai"},
};
static_assert(std::size(encodings) == ros_encoding_count);

ros_encoding ros_numbered_encoding(int32_t number) {
    const bool known = number > 0 && number < ros_encoding_count;
    return encodings[size_t(known ? number : ros_local_encoding)].encoding;
}

const char* ros_encoding_name(int32_t number) {
    return number > 0 && number < ros_encoding_count ? encodings[size_t(number)].name : nullptr;
}

std::optional<ros_encoding> ros_named_encoding(std::string_view name) {
    if (name == "Unicode")
        return ros_encoding{ros_utf_16, 0};
    for (const Numbered& numbered : encodings)
        if (numbered.name && name == numbered.name)
            return numbered.encoding;
    return std::nullopt;
}

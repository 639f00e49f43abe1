#include "rxapi11/ros/tables.h"

struct Entry {
    ros_encoding encoding;
    const ros_charset* table;
};

static constexpr Entry entries[] = {
    {{ros_windows, 874}, &ros_windows_874},
    {{ros_windows, 1250}, &ros_windows_1250},
    {{ros_windows, 1251}, &ros_windows_1251},
    {{ros_windows, 1252}, &ros_windows_1252},
    {{ros_windows, 1253}, &ros_windows_1253},
    {{ros_windows, 1254}, &ros_windows_1254},
    {{ros_windows, 1255}, &ros_windows_1255},
    {{ros_windows, 1256}, &ros_windows_1256},
    {{ros_windows, 1257}, &ros_windows_1257},
    {{ros_macintosh, 0}, &ros_macintosh_arabic},
    {{ros_macintosh, 1}, &ros_macintosh_european},
    {{ros_macintosh, 2}, &ros_macintosh_croatian},
    {{ros_macintosh, 3}, &ros_macintosh_cyrillic},
    {{ros_macintosh, 4}, &ros_macintosh_dingbats},
    {{ros_macintosh, 5}, &ros_macintosh_greek},
    {{ros_macintosh, 6}, &ros_macintosh_hebrew},
    {{ros_macintosh, 7}, &ros_macintosh_icelandic},
    {{ros_macintosh, 9}, &ros_macintosh_roman},
    {{ros_macintosh, 10}, &ros_macintosh_romanian},
    {{ros_macintosh, 11}, &ros_macintosh_symbol},
    {{ros_macintosh, 12}, &ros_macintosh_thai},
    {{ros_macintosh, 13}, &ros_macintosh_turkish},
    {{ros_macintosh, 14}, &ros_macintosh_ukrainian},
    {{ros_postscript, 15}, &ros_postscript_standard},
    {{ros_postscript, 16}, &ros_postscript_symbol},
    {{ros_postscript, 17}, &ros_postscript_dingbats},
};

const ros_charset* ros_single_byte_table(ros_encoding encoding) {
    for (const Entry& entry : entries)
        if (entry.encoding.type == encoding.type && entry.encoding.code == encoding.code)
            return entry.table;
    return nullptr;
}

const ros_charset* ros_double_byte_table(int32_t code_page) {
    switch (code_page) {
    case 936:
        return &ros_chinese_simplified;
    case 949:
        return &ros_korean;
    case 950:
        return &ros_chinese_traditional;
    default:
        return nullptr;
    }
}

#include "tools/resources/control_kinds.h"

#include "platform/base/number.h"
#include "platform/base/text.h"

namespace resources {
namespace {

constexpr uint32_t control = style_child | style_visible;
constexpr uint32_t input = control | style_tab_stop;
constexpr uint32_t sunken_edge = 0x200;

constexpr ControlKind kinds[] = {
    {"label", "Static", control, 0},
    {"icon", "Static", control | 0x03, 0},
    {"picture", "Static", control | 0x0E, 0},
    {"group", "Button", control | 0x07, 0},
    {"button", "Button", input, 0},
    {"checkbox", "Button", input | 0x03, 0},
    {"radio", "Button", control | 0x09, 0},
    {"edit", "Edit", input | 0x80, sunken_edge},
    {"richedit", "RichEdit20A", input | 0x44, sunken_edge},
    {"combo", "ComboBox", input | 0x00200042, 0},
    {"choice", "ComboBox", input | 0x00200003, 0},
    {"list", "ListBox", input | 0x00200101, sunken_edge},
    {"listview", "SysListView32", input, sunken_edge},
    {"tree", "SysTreeView32", input, sunken_edge},
    {"slider", "msctls_trackbar32", input, 0},
    {"spin", "msctls_updown32", control, 0},
    {"progress", "msctls_progress32", control, 0},
};

struct StyleWord {
    std::string_view window_class; // Empty: a dialog. "*": every window.
    std::string_view word;
    uint32_t bits;
};

constexpr StyleWord styles[] = {
    {"*", "disabled", 0x08000000},
    {"*", "border", 0x00800000},
    {"*", "vscroll", 0x00200000},
    {"*", "hscroll", 0x00100000},
    {"*", "group", 0x00020000},
    {"*", "tabstop", style_tab_stop},
    {"", "popup", 0x80000000},
    {"", "child", 0x40000000},
    {"", "visible", style_visible},
    {"", "caption", 0x00C00000},
    {"", "sysmenu", 0x00080000},
    {"", "resizable", 0x00040000},
    {"", "minimizable", 0x00020000},
    {"", "maximizable", 0x00010000},
    {"", "modalframe", 0x00000080},
    {"", "control", 0x00000400},
    {"", "center", 0x00000800},
    {"", "helpbutton", 0x00002000},
    {"Static", "center", 0x01},
    {"Static", "nowrap", 0x0C},
    {"Static", "noprefix", 0x80},
    {"Static", "notify", 0x100},
    {"Static", "centerimage", 0x200},
    {"Button", "default", 0x01},
    {"Button", "multiline", 0x2000},
    {"Edit", "readonly", 0x800},
    {"Edit", "number", 0x2000},
    {"RichEdit20A", "wantreturn", 0x1000},
    {"ListBox", "ownerdraw", 0x10},
    {"ListBox", "hasstrings", 0x40},
    {"ListBox", "extended", 0x800},
    {"SysListView32", "report", 0x01},
    {"SysListView32", "showselection", 0x08},
    {"SysTreeView32", "buttons", 0x01},
    {"SysTreeView32", "showselection", 0x20},
    {"msctls_trackbar32", "vertical", 0x02},
    {"msctls_trackbar32", "both", 0x08},
    {"msctls_trackbar32", "noticks", 0x10},
    {"msctls_updown32", "setbuddy", 0x02},
    {"msctls_updown32", "right", 0x04},
    {"msctls_updown32", "autobuddy", 0x10},
    {"msctls_updown32", "arrowkeys", 0x20},
};

struct KeyWord {
    std::string_view word;
    uint32_t key;
};

constexpr KeyWord keys[] = {
    {"Backspace", 0x08}, {"Tab", 0x09},      {"Enter", 0x0D},    {"Escape", 0x1B}, {"Space", 0x20},
    {"PageUp", 0x21},    {"PageDown", 0x22}, {"End", 0x23},      {"Home", 0x24},   {"Left", 0x25},
    {"Up", 0x26},        {"Right", 0x27},    {"Down", 0x28},     {"Insert", 0x2D}, {"Delete", 0x2E},
    {"Multiply", 0x6A},  {"Add", 0x6B},      {"Subtract", 0x6D}, {"Divide", 0x6F}, {"Plus", 0xBB},
    {"Comma", 0xBC},     {"Minus", 0xBD},    {"Period", 0xBE},
};

} // namespace

const ControlKind* FindControlKind(std::string_view word) {
    for (const ControlKind& kind : kinds) {
        if (kind.word == word)
            return &kind;
    }
    return nullptr;
}

std::optional<uint32_t> FindStyle(std::string_view window_class, std::string_view word) {
    for (const StyleWord& style : styles) {
        bool fits =
            style.window_class == "*" || platform::EqualNoCase(style.window_class, window_class);
        if (fits && style.word == word)
            return style.bits;
    }
    return std::nullopt;
}

std::optional<uint32_t> FindKey(std::string_view word) {
    if (word.size() == 1) {
        std::string letter = platform::UpperCase(word);
        bool plain =
            (letter[0] >= 'A' && letter[0] <= 'Z') || (letter[0] >= '0' && letter[0] <= '9');
        return plain ? std::optional<uint32_t>(letter[0]) : std::nullopt;
    }
    if (word.starts_with('F')) {
        size_t used = 0;
        std::optional<long long> number = platform::ReadInteger(word.substr(1), 10, &used);
        if (number && used == word.size() - 1 && *number >= 1 && *number <= 24)
            return static_cast<uint32_t>(0x6F + *number);
    }
    for (const KeyWord& key : keys) {
        if (key.word == word)
            return key.key;
    }
    return std::nullopt;
}

} // namespace resources

// The words that dialogs are written with, and the window classes and style bits that they stand
// for.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace resources {

struct ControlKind {
    std::string_view word;
    std::string_view window_class;
    uint32_t style;
    uint32_t extended_style;
};

const ControlKind* FindControlKind(std::string_view word);

// The bits of a style word for a window class; an empty class is a dialog.
std::optional<uint32_t> FindStyle(std::string_view window_class, std::string_view word);

// The virtual key of a word such as `F1`, `Delete` or `S`.
std::optional<uint32_t> FindKey(std::string_view word);

constexpr uint32_t style_child = 0x40000000;
constexpr uint32_t style_visible = 0x10000000;
constexpr uint32_t style_tab_stop = 0x00010000;

} // namespace resources

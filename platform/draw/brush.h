// What lines are drawn and areas are filled with. Brushes are handles like fonts: equal ones are
// the same, they never have to be deleted, and a window may return one from a message.
#pragma once

#include <array>
#include <cstdint>

#include "platform/draw/colour.h"

namespace platform {

struct Pen {
    enum Kind {
        solid,
        inside_frame, // A wide line that stays within the rectangle it frames.
        none
    } kind = solid;
    int width = 1;
    Colour colour = black;
};

struct Brush {
    enum Kind {
        solid,
        hollow, // Leaves what is there.
        pattern // Repeats 8 by 8 pixels: bits that are 0 take the text colour, 1 the background's.
    } kind = solid;
    Colour colour = white;
    std::array<uint8_t, 8> rows = {}; // Of a pattern; the leftmost pixel in the highest bit.
    auto operator<=>(const Brush&) const = default;
};

using BrushHandle = const Brush*;

BrushHandle CreateSolidBrush(Colour colour);
BrushHandle CreatePatternBrush(const std::array<uint8_t, 8>& rows);
BrushHandle GetHollowBrush();
BrushHandle GetHalftoneBrush(); // Every other pixel, as splitters show where they are dragged.

} // namespace platform

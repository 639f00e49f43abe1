#include "platform/draw/brush.h"

#include <mutex>
#include <set>

namespace platform {
namespace {

BrushHandle KeepBrush(const Brush& brush) {
    static std::mutex mutex;
    static std::set<Brush> brushes; // Its elements never move.
    const std::lock_guard lock(mutex);
    return &*brushes.insert(brush).first;
}

} // namespace

BrushHandle CreateSolidBrush(Colour colour) {
    return KeepBrush({Brush::solid, colour & 0xFFFFFF, {}});
}

BrushHandle CreatePatternBrush(const std::array<uint8_t, 8>& rows) {
    return KeepBrush({Brush::pattern, white, rows});
}

BrushHandle GetHollowBrush() {
    static const BrushHandle brush = KeepBrush({Brush::hollow, white, {}});
    return brush;
}

BrushHandle GetHalftoneBrush() {
    static const BrushHandle brush =
        CreatePatternBrush({0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55, 0xAA, 0x55});
    return brush;
}

} // namespace platform

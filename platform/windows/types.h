// The few types that everything about windows speaks of.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

#include "platform/draw/geometry.h"

namespace platform {

// Names a window in every thread. The number of a destroyed window is never given out again soon,
// and every function answers it with "no such window"; 0 is no window at all.
using WindowHandle = uintptr_t;

// What a message carries. Pointers and handles travel in them too.
using WParam = uintptr_t;
using LParam = intptr_t;
using LResult = intptr_t;

struct Message {
    WindowHandle window = 0; // 0: for the thread itself.
    uint32_t message = 0;
    WParam wparam = 0;
    LParam lparam = 0;
    uint32_t time = 0; // GetMessageTime and GetMessagePos of this message.
    Point point = {};  // Where the pointer was, on the screen.
};

// Two 16-bit numbers in one parameter: coordinates, or an id and a notice.
constexpr LParam MakeLong(int low, int high) {
    return static_cast<LParam>((static_cast<uint32_t>(low) & 0xFFFF) |
                               (static_cast<uint32_t>(high) & 0xFFFF) << 16);
}
constexpr LParam MakeLong(Point point) {
    return MakeLong(point.x, point.y);
}
constexpr uint16_t LowWord(uintptr_t value) {
    return static_cast<uint16_t>(value);
}
constexpr uint16_t HighWord(uintptr_t value) {
    return static_cast<uint16_t>(value >> 16);
}
constexpr Point PointOf(LParam lparam) {
    return {static_cast<int16_t>(lparam & 0xFFFF), static_cast<int16_t>((lparam >> 16) & 0xFFFF)};
}

// Pointers as parameters and back.
template <typename T>
LParam AsLParam(T* pointer) {
    return reinterpret_cast<LParam>(pointer);
}
template <typename T>
T* FromLParam(LParam lparam) {
    return reinterpret_cast<T*>(lparam);
}

// What a window does with a message. Whatever it does not know it passes on to
// CallNextProcedure, which ends in DefWindowProc.
using WindowProcedure =
    std::function<LResult(WindowHandle window, uint32_t message, WParam wparam, LParam lparam)>;

} // namespace platform

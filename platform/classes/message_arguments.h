// What the parameters of a message mean, as the arguments of its handler.
#pragma once

#include <tuple>
#include <type_traits>

#include "platform/dialogs/menu.h"
#include "platform/windows/windows.h"

namespace platform::message_map {

template <typename T>
T& Record(LParam lparam) {
    return *FromLParam<T>(lparam);
}

constexpr int Signed(uintptr_t word) {
    return static_cast<int16_t>(word);
}

constexpr bool IsMouse(uint32_t m) {
    return m >= WM_MOUSEFIRST && m < WM_MOUSEWHEEL;
}
constexpr bool IsFrameMouse(uint32_t m) {
    return m >= WM_NCMOUSEMOVE && m <= WM_NCMBUTTONDBLCLK;
}
constexpr bool IsKey(uint32_t m) {
    return m >= WM_KEYFIRST && m <= WM_KEYLAST;
}
constexpr bool AsksColour(uint32_t m) {
    return m >= WM_CTLCOLORMSGBOX && m <= WM_CTLCOLORSTATIC;
}
constexpr bool CarriesFlag(uint32_t m) {
    return m == WM_ENABLE || m == WM_SHOWWINDOW || m == WM_NCACTIVATE || m == WM_ACTIVATEAPP;
}
constexpr bool NamesWindow(uint32_t m) {
    return m == WM_SETFOCUS || m == WM_KILLFOCUS;
}

template <uint32_t m>
auto Unpack(WParam w, LParam l) {
    [[maybe_unused]] const auto high = static_cast<uintptr_t>(l) >> 16;
    const auto word = static_cast<uint32_t>(w);
    if constexpr (m == WM_CREATE || m == WM_NCCREATE)
        return std::forward_as_tuple(Record<CreateStruct>(l));
    else if constexpr (m == WM_SIZE) // Kind, width, height.
        return std::tuple(word, Signed(LowWord(static_cast<uintptr_t>(l))), Signed(high));
    else if constexpr (IsMouse(m)) // Keys, place in the window.
        return std::tuple(word, PointOf(l));
    else if constexpr (m == WM_MOUSEWHEEL) // Keys, turn, place on the screen.
        return std::tuple(uint32_t{LowWord(w)}, Signed(w >> 16), PointOf(l));
    else if constexpr (IsFrameMouse(m)) // Hit code, place on the screen.
        return std::tuple(static_cast<int>(w), PointOf(l));
    else if constexpr (m == WM_NCHITTEST || m == WM_HELPHITTEST || m == WM_MOVE)
        return std::tuple(PointOf(l));
    else if constexpr (m == WM_SETCURSOR || m == WM_MOUSEACTIVATE) // Window, hit code, message.
        return std::tuple(WindowHandle{w}, Signed(static_cast<uintptr_t>(l)),
                          uint32_t{LowWord(high)});
    else if constexpr (IsKey(m)) // Key or character, count, bits.
        return std::tuple(word, uint32_t{LowWord(static_cast<uintptr_t>(l))},
                          static_cast<uint32_t>(l));
    else if constexpr (CarriesFlag(m))
        return std::tuple(w != 0);
    else if constexpr (m == WM_ACTIVATE) // Kind, the other window.
        return std::tuple(uint32_t{LowWord(w)}, static_cast<WindowHandle>(l));
    else if constexpr (NamesWindow(m))
        return std::tuple(WindowHandle{w});
    else if constexpr (m == WM_CAPTURECHANGED)
        return std::tuple(static_cast<WindowHandle>(l));
    else if constexpr (m == WM_HSCROLL || m == WM_VSCROLL) // Code, position, bar.
        return std::tuple(uint32_t{LowWord(w)}, Signed(w >> 16), static_cast<WindowHandle>(l));
    else if constexpr (m == WM_ERASEBKGND)
        return std::forward_as_tuple(*reinterpret_cast<DeviceContext*>(w));
    else if constexpr (AsksColour(m)) // And the control.
        return std::tuple<DeviceContext&, WindowHandle>(*reinterpret_cast<DeviceContext*>(w),
                                                        static_cast<WindowHandle>(l));
    else if constexpr (m == WM_INITMENUPOPUP) // Menu, its position.
        return std::tuple(MenuHandle{w}, static_cast<int>(l));
    else if constexpr (m == WM_MENUSELECT || m == WM_MENUCHAR) // Item or character, flags, menu.
        return std::tuple(uint32_t{LowWord(w)}, uint32_t{HighWord(w)}, static_cast<MenuHandle>(l));
    else if constexpr (m == WM_SYSCOMMAND) // Command, place on the screen.
        return std::tuple(word, l);
    else if constexpr (m == WM_CONTEXTMENU) // Window, place on the screen.
        return std::tuple(WindowHandle{w}, PointOf(l));
    else if constexpr (m == WM_NCCALCSIZE)
        return std::forward_as_tuple(Record<NcCalcSizeParams>(l));
    else if constexpr (m == WM_GETMINMAXINFO)
        return std::forward_as_tuple(Record<MinMaxInfo>(l));
    else if constexpr (m == WM_WINDOWPOSCHANGING || m == WM_WINDOWPOSCHANGED)
        return std::forward_as_tuple(Record<WindowPos>(l));
    else if constexpr (m == WM_SIZING) // Edge, rectangle.
        return std::tuple<uint32_t, Rect&>(word, Record<Rect>(l));
    else if constexpr (m == WM_DRAWITEM) // Control id, record, like the next ones.
        return std::tuple<uint32_t, DrawItem&>(word, Record<DrawItem>(l));
    else if constexpr (m == WM_MEASUREITEM)
        return std::tuple<uint32_t, MeasureItem&>(word, Record<MeasureItem>(l));
    else if constexpr (m == WM_TIMER)
        return std::tuple(uintptr_t{w});
    else
        return std::tuple(w, l);
}

template <typename Answer>
LResult AsResult(const Answer& answer) {
    if constexpr (std::is_pointer_v<Answer>)
        return AsLParam(answer);
    else
        return static_cast<LResult>(answer);
}

template <typename Member, typename Object, typename Arguments>
struct Takes;
template <typename Member, typename Object, typename... Arguments>
struct Takes<Member, Object, std::tuple<Arguments...>>
    : std::is_invocable<Member, Object&, Arguments...> {};

template <uint32_t message, auto member, typename Object>
LResult CallWithArguments(Object& object, WParam wparam, LParam lparam) {
    const auto call = [&](auto&&... values) -> LResult {
        using Answer = decltype((object.*member)(std::forward<decltype(values)>(values)...));
        if constexpr (std::is_void_v<Answer>)
            return (object.*member)(std::forward<decltype(values)>(values)...), 0;
        else
            return AsResult((object.*member)(std::forward<decltype(values)>(values)...));
    };
    using Member = decltype(member);
    using Arguments = decltype(Unpack<message>(wparam, lparam));
    if constexpr (std::is_invocable_v<Member, Object&>)
        return call();
    else if constexpr (Takes<Member, Object, Arguments>::value)
        return std::apply(call, Unpack<message>(wparam, lparam));
    else
        return call(wparam, lparam);
}

} // namespace platform::message_map

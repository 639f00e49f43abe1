#include "platform/windows/desktop/desktop_input.h"

#include <atomic>
#include <utility>

#include "platform/windows/input.h"

namespace platform {
namespace {

constexpr std::pair<Qt::MouseButton, host_event::Button> button_names[] = {
    {Qt::LeftButton, host_event::Button::left},
    {Qt::RightButton, host_event::Button::right},
    {Qt::MiddleButton, host_event::Button::middle}};

Qt::MouseButtons buttons_down;
WindowHandle newest_window = 0;
std::atomic<uint64_t> presses = 0;

void SetButtons(Qt::MouseButtons now, Point on_screen) {
    const Qt::MouseButtons changes = std::exchange(buttons_down, now) ^ now;
    for (const auto& [button, name] : button_names)
        if (changes & button)
            host_event::ButtonChanged(newest_window, on_screen, name, now & button);
}

} // namespace

void ReportModifiers(Qt::KeyboardModifiers now) {
    host_event::ModifiersHold(now & Qt::ShiftModifier, now & Qt::ControlModifier,
                              now & Qt::AltModifier);
}

void ReportButtons(WindowHandle window, Point on_screen, const QMouseEvent& event) {
    newest_window = window;
    ReportModifiers(event.modifiers());
    // A release may have gone to the desktop, and any event shows that. A press is only believed
    // when it is seen: Qt goes on listing a button whose release it missed.
    SetButtons(buttons_down & event.buttons() & ~event.button(), on_screen);
    if (event.type() == QEvent::MouseButtonPress) {
        CountPress();
        SetButtons(buttons_down | event.button(), on_screen);
    }
}

void ReleaseAllButtons() {
    SetButtons(Qt::NoButton, GetCursorPos());
}

bool IsLeftButtonDown() {
    return buttons_down & Qt::LeftButton;
}

void CountPress() {
    presses++;
}

uint64_t PressCount() {
    return presses;
}

} // namespace platform

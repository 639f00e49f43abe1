// What a person does with mouse and keyboard, told as a desktop would tell it.
#include "platform/windows/memory_host.h"

#include <algorithm>
#include <utility>

#include "platform/base/text.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"

namespace platform {
namespace {

// What a key types, as a desktop tells it with the key.
std::string TextOfKey(uint32_t key) {
    const bool control = GetAsyncKeyState(VK_CONTROL) < 0;
    const bool shift = GetAsyncKeyState(VK_SHIFT) < 0;
    if (key >= 'A' && key <= 'Z')
        return std::string(1, static_cast<char>(control ? key - 'A' + 1 : shift ? key : key + 32));
    if ((key >= '0' && key <= '9') || key == VK_SPACE || key == VK_BACK || key == VK_TAB ||
        key == VK_RETURN || key == VK_ESCAPE)
        return std::string(1, static_cast<char>(key));
    return {};
}

} // namespace

WindowHandle MemoryHost::WindowAt(Point point) {
    const std::lock_guard lock(mutex_);
    for (const WindowHandle window : order_) {
        const Shown& shown = windows_[window];
        const Point inside = point - shown.window.place.corner();
        if (shown.visible && shown.window.place.Contains(point) &&
            (!shown.has_shape || shown.shape.Contains(inside)))
            return window;
    }
    return 0;
}

void MemoryHost::MovePointer(Point point) {
    const WindowHandle window = WindowAt(point);
    std::optional<OutgoingDrag> drag;
    WindowHandle pressed = 0;
    {
        const std::lock_guard lock(mutex_);
        drag = drag_;
        pressed = pressed_;
    }
    if (drag)
        host_event::DragMoved(window, point, GetMouseKeys(), drag->allowed, drag->data);
    else if (window || pressed)
        host_event::PointerMoved(window ? window : pressed, point);
    else
        host_event::PointerLeft(point);
}

void MemoryHost::SendButton(host_event::Button button, bool pressed) {
    const Point point = GetCursorPos();
    WindowHandle window = WindowAt(point);
    std::optional<OutgoingDrag> drag;
    if (!pressed) {
        const std::lock_guard lock(mutex_);
        drag = std::exchange(drag_, {});
    }
    if (drag)
        drag->done(host_event::Dropped(window, point, GetMouseKeys(), drag->allowed, drag->data));
    {
        // Presses elsewhere belong to other programs, unless a popup has grabbed the pointer;
        // releases come back to whoever saw the press.
        const std::lock_guard lock(mutex_);
        if (window == 0)
            window = pressed ? grabbed_ : pressed_;
        pressed_ = pressed ? window : 0;
    }
    if (window || !pressed)
        host_event::ButtonChanged(window, point, button, pressed);
}

void MemoryHost::Press(host_event::Button button) {
    SendButton(button, true);
}

void MemoryHost::Release(host_event::Button button) {
    SendButton(button, false);
}

void MemoryHost::Click(Point point, host_event::Button button) {
    MovePointer(point);
    Press(button);
    Release(button);
}

void MemoryHost::DoubleClick(Point point) {
    Click(point);
    Press();
    Release();
}

void MemoryHost::Drag(Point from, Point to) {
    MovePointer(from);
    Press();
    MovePointer(to);
    Release();
}

void MemoryHost::Wheel(int notches) {
    host_event::Wheel(WindowAt(GetCursorPos()), GetCursorPos(), notches * 120);
}

void MemoryHost::KeyDown(uint32_t key) {
    host_event::Key(key, true, false, TextOfKey(key));
}

void MemoryHost::KeyUp(uint32_t key) {
    host_event::Key(key, false, false, {});
}

void MemoryHost::Key(uint32_t key) {
    KeyDown(key);
    KeyUp(key);
}

void MemoryHost::Chord(std::vector<uint32_t> modifiers, uint32_t key) {
    for (const uint32_t modifier : modifiers)
        KeyDown(modifier);
    Key(key);
    while (!modifiers.empty()) {
        KeyUp(modifiers.back());
        modifiers.pop_back();
    }
}

void MemoryHost::Type(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const char32_t c = NextCharacter(text, at);
        const bool plain = (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == ' ';
        const uint32_t key = c == '\n' ? VK_RETURN
                             : plain   ? static_cast<uint32_t>(c >= 'a' ? c - 32 : c)
                                       : VK_PACKET;
        const std::string typed(c == '\n' ? "\r" : text.substr(start, at - start));
        host_event::Key(key, true, false, typed);
        host_event::Key(key, false, false, {});
    }
}

void MemoryHost::SwitchAway() {
    host_event::Activated(0);
}

void MemoryHost::SwitchBack() {
    WindowHandle front = 0;
    {
        const std::lock_guard lock(mutex_);
        for (const WindowHandle window : order_)
            if (front == 0 && windows_[window].visible &&
                windows_[window].window.kind != HostWindow::popup)
                front = window;
    }
    host_event::Activated(front);
}

uint32_t MemoryHost::DropFrom(Point point, const DataObject& data, uint32_t allowed) {
    const auto shared = std::make_shared<const DataObject>(data);
    const WindowHandle window = WindowAt(point);
    host_event::DragMoved(window, point, GetMouseKeys(), allowed, shared);
    RunUntilIdle();
    host_event::Dropped(window, point, GetMouseKeys(), allowed, shared);
    RunUntilIdle();
    return NewestDropAnswer();
}

} // namespace platform

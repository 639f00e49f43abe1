// What a window knows: styles, text, font, id, and what others remember with it.

#include "platform/windows/host.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/thread_queue.h"
#include "platform/windows/window_record.h"

namespace platform {

bool EnableWindow(WindowHandle handle, bool enable) {
    bool was_disabled = false;
    {
        const TreeLock tree;
        WindowRecord* window = tree.Find(handle);
        if (!window)
            return false;
        was_disabled = window->style & WS_DISABLED;
        if (was_disabled != enable)
            return was_disabled; // Nothing changes, so nobody hears of it.
        window->style = enable ? window->style & ~WS_DISABLED : window->style | WS_DISABLED;
    }
    if (!enable)
        Notify(handle, WM_CANCELMODE);
    Notify(handle, WM_ENABLE, enable);
    if (enable)
        GiveWantedFocus(handle);
    else
        LeaveWindow(handle, false);
    return was_disabled;
}

bool IsWindowEnabled(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window && !(window->style & WS_DISABLED);
}

uint32_t GetWindowStyle(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->style : 0;
}

uint32_t GetWindowExStyle(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->extended_style : 0;
}

void SetWindowStyle(WindowHandle handle, uint32_t style) {
    const TreeLock tree;
    // A window stays what it was made as: a child or not.
    if (WindowRecord* window = tree.Find(handle))
        window->style = (style & ~(WS_CHILD)) | (window->style & WS_CHILD);
}

void SetWindowExStyle(WindowHandle handle, uint32_t style) {
    const TreeLock tree;
    if (WindowRecord* window = tree.Find(handle))
        window->extended_style = style;
}

bool ModifyStyle(WindowHandle handle, uint32_t remove, uint32_t add) {
    const uint32_t old = GetWindowStyle(handle);
    const uint32_t style = (old & ~remove) | add;
    SetWindowStyle(handle, style);
    return style != old;
}

std::string GetWindowText(WindowHandle window) {
    const auto length = static_cast<size_t>(SendMessage(window, WM_GETTEXTLENGTH));
    std::string text(length + 1, '\0');
    const auto copied =
        static_cast<size_t>(SendMessage(window, WM_GETTEXT, text.size(), AsLParam(text.data())));
    text.resize(std::min(copied, length));
    return text;
}

bool SetWindowText(WindowHandle window, std::string_view text) {
    const std::string closed(text);
    return SendMessage(window, WM_SETTEXT, 0, AsLParam(closed.c_str())) != 0;
}

FontHandle GetWindowFont(WindowHandle window) {
    const FontHandle font = reinterpret_cast<FontHandle>(SendMessage(window, WM_GETFONT));
    return font ? font : GetDefaultGuiFont();
}

void SetWindowIcon(WindowHandle window, const std::vector<IconHandle>& sizes) {
    if (!sizes.empty())
        GetHost().SetIcon(window, sizes);
}

uintptr_t GetDlgCtrlID(WindowHandle handle) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    return window ? window->id : 0;
}

void SetDlgCtrlID(WindowHandle handle, uintptr_t id) {
    const TreeLock tree;
    if (WindowRecord* window = tree.Find(handle))
        window->id = id;
}

// Values may be objects that do something at their end, so they never end under the lock.

void SetProp(WindowHandle handle, std::string_view name, std::any value) {
    const TreeLock tree;
    if (WindowRecord* window = tree.Find(handle))
        std::swap(window->properties[std::string(name)], value);
}

std::any GetProp(WindowHandle handle, std::string_view name) {
    const TreeLock tree;
    const WindowRecord* window = tree.Find(handle);
    if (!window)
        return {};
    const auto found = window->properties.find(name);
    return found != window->properties.end() ? found->second : std::any();
}

std::any RemoveProp(WindowHandle handle, std::string_view name) {
    std::any value;
    const TreeLock tree;
    if (WindowRecord* window = tree.Find(handle)) {
        const auto found = window->properties.find(name);
        if (found != window->properties.end()) {
            value = std::move(found->second);
            window->properties.erase(found);
        }
    }
    return value;
}

} // namespace platform

#include "platform/dialogs/accelerators.h"

#include <algorithm>

#include "platform/dialogs/menu_bar.h"
#include "platform/dialogs/resource_module.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

uint32_t HeldModifiers() {
    return (GetKeyState(VK_SHIFT) < 0 ? Accelerator::shift : 0u) |
           (GetKeyState(VK_CONTROL) < 0 ? Accelerator::control : 0u) |
           (GetKeyState(VK_MENU) < 0 ? Accelerator::alt : 0u);
}

bool Fits(const Accelerator& entry, const Message& message) {
    constexpr uint32_t held_keys = Accelerator::shift | Accelerator::control | Accelerator::alt;
    if (entry.key != message.wparam)
        return false;
    if (entry.modifiers & Accelerator::virtual_key)
        return (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN) &&
               (entry.modifiers & held_keys) == HeldModifiers();
    const bool with_alt = entry.modifiers & Accelerator::alt;
    return message.message == (with_alt ? WM_SYSCHAR : WM_CHAR);
}

// Whether the mouse is in the middle of something. A view holds the capture already while the mouse
// only rests on it.
bool IsMouseBusy(WindowHandle window) {
    const WindowHandle capture = GetCapture();
    return capture != 0 &&
           (GetMouseKeys() & (MK_LBUTTON | MK_RBUTTON | MK_MBUTTON) ||
            GetAncestor(capture, Ancestor::root) != GetAncestor(window, Ancestor::root));
}

// Lets the window enable or disable what the menu shows.
bool IsEnabledInMenu(WindowHandle window, MenuHandle menu, uint32_t command) {
    const auto place = FindMenuCommand(menu, command);
    if (!place)
        return true;
    SendMessage(window, WM_INITMENU, menu);
    if (place->menu != menu)
        SendMessage(window, WM_INITMENUPOPUP, place->menu, MakeLong(place->position_in_bar, 0));
    const auto entry = GetMenuItemInfo(menu, command, MF_BYCOMMAND);
    return entry && entry->CanBeChosen();
}

} // namespace

AcceleratorTable LoadAccelerators(const ResourceName& id) {
    const auto resources = GetResourceModule();
    auto entries = resources ? LoadAccelerators(*resources, id) : std::nullopt;
    return entries ? CreateAcceleratorTable(std::move(*entries)) : nullptr;
}

AcceleratorTable CreateAcceleratorTable(std::vector<Accelerator> entries) {
    return std::make_shared<const std::vector<Accelerator>>(std::move(entries));
}

bool TranslateAccelerator(WindowHandle window, const AcceleratorTable& table,
                          const Message& message) {
    if (!table || message.message < WM_KEYFIRST || message.message > WM_KEYLAST)
        return false;
    const auto found = std::find_if(table->begin(), table->end(),
                                    [&](const Accelerator& entry) { return Fits(entry, message); });
    if (found == table->end())
        return false;
    // While the mouse is busy with something, or a dialog stands before the window, keys rest.
    const bool free = !IsMouseBusy(window) && IsWindowEnabled(GetAncestor(window, Ancestor::root));
    if (free && IsEnabledInMenu(window, GetMenu(window), found->command))
        SendMessage(window, WM_COMMAND, static_cast<WParam>(MakeLong(int(found->command), 1)));
    return true;
}

} // namespace platform

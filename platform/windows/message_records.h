// The records that messages point to. They live as long as the message is handled.
#pragma once

#include <cstdint>
#include <string>

#include "platform/draw/device_context.h"
#include "platform/windows/types.h"

namespace platform {

// WM_NCCREATE and WM_CREATE.
struct CreateStruct {
    void* parameter = nullptr; // The creator's own.
    WindowHandle parent = 0;   // Of a top-level window its owner.
    Rect place;                // As asked for: within the parent, or on the screen.
    uint32_t style = 0;
    uint32_t extended_style = 0;
    uintptr_t id = 0;
    std::string_view text;
    std::string_view class_name;
};

// WM_NCCALCSIZE. On entry `client` is the new window rectangle on the screen (of a child in its
// parent's client coordinates); the handler makes the client area of it.
struct NcCalcSizeParams {
    Rect client;
};

// WM_WINDOWPOSCHANGING and WM_WINDOWPOSCHANGED.
struct WindowPos {
    WindowHandle window = 0;
    WindowHandle insert_after = 0;
    int x = 0;
    int y = 0;
    int width = 0;
    int height = 0;
    uint32_t flags = 0; // SetWindowPosFlags
};

// WM_GETMINMAXINFO.
struct MinMaxInfo {
    Size maximized_size;
    Point maximized_position;
    Size minimum_track_size;
    Size maximum_track_size;
};

// WM_IME_COMPOSITION: text that an input method is still making up.
struct Composition {
    std::string text;
    size_t cursor = 0; // Within the text, in bytes.
};

// WM_NOTIFY. Notices with more to say derive from it.
struct NotifyHeader {
    WindowHandle window = 0;
    uintptr_t id = 0;
    uint32_t code = 0;
};

using OwnerDrawType = uint32_t;
constexpr OwnerDrawType ODT_MENU = 1;
constexpr OwnerDrawType ODT_LISTBOX = 2;
constexpr OwnerDrawType ODT_COMBOBOX = 3;
constexpr OwnerDrawType ODT_BUTTON = 4;

using OwnerDrawAction = uint32_t;
constexpr OwnerDrawAction ODA_DRAWENTIRE = 1;
constexpr OwnerDrawAction ODA_SELECT = 2;
constexpr OwnerDrawAction ODA_FOCUS = 4;

using OwnerDrawState = uint32_t;
constexpr OwnerDrawState ODS_SELECTED = 0x0001;
constexpr OwnerDrawState ODS_GRAYED = 0x0002;
constexpr OwnerDrawState ODS_DISABLED = 0x0004;
constexpr OwnerDrawState ODS_CHECKED = 0x0008;
constexpr OwnerDrawState ODS_FOCUS = 0x0010;
constexpr OwnerDrawState ODS_DEFAULT = 0x0020;
constexpr OwnerDrawState ODS_COMBOBOXEDIT = 0x1000;

// WM_DRAWITEM.
struct DrawItem {
    uint32_t type = 0; // OwnerDrawType
    uintptr_t control_id = 0;
    uint32_t item = 0; // Position in a list, id of a menu item, -1 for none.
    uint32_t action = 0;
    uint32_t state = 0;
    uintptr_t window = 0; // The control or the menu.
    DeviceContext* context = nullptr;
    Rect rect;
    uintptr_t data = 0;
};

// WM_MEASUREITEM.
struct MeasureItem {
    uint32_t type = 0;
    uintptr_t control_id = 0;
    uint32_t item = 0;
    int width = 0;
    int height = 0;
    uintptr_t data = 0;
};

// WM_DELETEITEM.
struct DeleteItem {
    uint32_t type = 0;
    uintptr_t control_id = 0;
    uint32_t item = 0;
    WindowHandle window = 0;
    uintptr_t data = 0;
};

} // namespace platform

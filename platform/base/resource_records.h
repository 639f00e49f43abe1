// What a dialog, a menu and an accelerator table say, as plain data. The resource compiler writes
// these records into a container, and whoever makes windows of them reads them back.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "platform/base/resource.h"

namespace platform {

// Positions and sizes of dialogs are in dialog units: a quarter of the font's average width across,
// an eighth of its height down.
struct DialogRect {
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;
};

struct DialogControl {
    std::string window_class; // "Button", "Edit", "msctls_trackbar32" ...
    uint32_t id = 0;
    uint32_t style = 0;
    uint32_t extended_style = 0;
    std::string text;
    DialogRect place;
};

struct DialogTemplate {
    std::string caption;
    uint32_t style = 0;
    uint32_t extended_style = 0;
    DialogRect place;
    std::string font_face;               // Empty for the system's font.
    int32_t font_size = 0;               // In points.
    std::vector<DialogControl> controls; // In the order of the Tab key.
};

enum MenuState : uint32_t {
    menu_grayed = 0x0001,
    menu_checked = 0x0008,
    menu_popup = 0x0010,
    menu_owner_drawn = 0x0100,
    menu_separator = 0x0800,
};

struct MenuItem {
    std::string text; // "&Open...\tCtrl+O"
    uint32_t id = 0;
    uint32_t state = 0;
    std::vector<MenuItem> items; // Of a popup.
};

struct Accelerator {
    enum Modifiers : uint32_t { virtual_key = 1, shift = 4, control = 8, alt = 16 };
    uint32_t modifiers = 0;
    uint32_t key = 0; // A virtual key code, or a character without `virtual_key`.
    uint32_t command = 0;
};

std::string WriteDialog(const DialogTemplate& dialog);
std::string WriteMenu(const std::vector<MenuItem>& menu);
std::string WriteAccelerators(const std::vector<Accelerator>& table);

// Nothing when the resource is missing or damaged.
std::optional<DialogTemplate> LoadDialog(const Resources& resources, const ResourceName& id);
std::optional<std::vector<MenuItem>> LoadMenu(const Resources& resources, const ResourceName& id);
std::optional<std::vector<Accelerator>> LoadAccelerators(const Resources& resources,
                                                         const ResourceName& id);

} // namespace platform

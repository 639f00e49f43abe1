// What a window tells those who cannot see it: its role, its name, and what it shows now.
//
// A screen reader asks the display's thread, which never waits for a window. So a thread describes
// its windows whenever it has nothing else to do, and only while somebody listens.
//
// A window tells more of itself when WM_GETOBJECT asks for it. Texts that it only draws are labels
// without its help.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/windows/painting.h"

namespace platform {

enum class AccessibleRole {
    window,
    dialog,
    pane, // Holds other things.
    group,
    label,
    picture,
    button,
    check_box,
    radio_button,
    field,
    choice, // A combo box.
    list,
    tree,
    item, // Of a list or a tree.
    slider,
    progress,
    spin_button,
    scroll_bar,
    status_line,
    notice, // Read out as soon as it comes.
    tool_tip,
    menu_bar,
    menu,
    menu_item,
    separator,
};

struct Accessible {
    AccessibleRole role = AccessibleRole::pane;
    std::string name;
    std::string value; // What was typed or chosen.
    std::string key;   // A shortcut, as it is shown.
    WindowHandle window = 0;
    Rect place; // On the screen, as all places here.
    bool enabled = true;
    bool takes_focus = false;
    bool has_focus = false;
    bool checked = false;
    bool selected = false;
    bool read_only = false;
    bool opens = false;           // A menu, or a list.
    std::optional<bool> expanded; // Of an item that others belong to.
    size_t selection_start = 0;   // Of a field's value, in bytes. The caret stands at the end.
    size_t selection_end = 0;
    struct Range {
        int minimum = 0;
        int maximum = 0;
        int position = 0;
        bool operator==(const Range&) const = default;
    };
    std::optional<Range> range;
    std::vector<Accessible> parts; // Child windows, and what has no window of its own.
    // Texts that a window drew by other means than a device context. They become parts.
    std::vector<WrittenText> written;
    bool operator==(const Accessible&) const = default;
};

// "&Open...\tCtrl+O": without the underline, and with the shortcut in its field.
void SetLabel(Accessible& object, std::string_view label);

// The visible top-level windows of this thread with all that is in them.
std::vector<Accessible> DescribeWindows();

// What a screen reader does in a person's place: a click, or giving the focus.
void ClickFor(WindowHandle window, Point on_screen);
void FocusFor(WindowHandle window);

} // namespace platform

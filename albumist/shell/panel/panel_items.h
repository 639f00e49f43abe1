// The controls of a bar, a page or a popup as a constant table: what each looks like and where it
// goes. The template only makes the windows and gives them their texts.
//
//     constexpr PanelItem buttons[] = {Spacer(), {IDC_PROPERTIES, push, below}};
//     constexpr PanelItem page[] = {{IDC_PRINTER, combo, indented}, Row(buttons), Spacer()};
//
// A control that is hidden takes no room, so the layout follows whatever a page chooses to show.
#pragma once

#include <span>

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/layout.h"

class AB_PanelPage;

struct PanelLook {
    enum class Kind {
        own, // Skinned by its page.
        button,
        bold_button,
        label,
        separator,
        hint_icon,
        combo,
        edit,
        spin_edit,
        spin,
    };
    Kind kind = Kind::own;
    VQK_ButtonLook button = {};
};

struct PanelItem {
    unsigned id = 0; // 0 for a spacer, and for what holds other items.
    PanelLook look = {};
    CL_Margins margins = {};
    int weight = 0; // Its share of the room that is left.
    bool keeps_room_when_hidden = false;

    std::optional<CL_Kind> container = {};
    const PanelItem* children = nullptr; // Without any, a container holds the window's parts.
    size_t child_count = 0;
};
using PanelItems = std::span<const PanelItem>;
using PanelParts = std::span<AB_PanelPage* const>; // Dialogs that lie in the window.

void SkinPanelItems(VQK_Root& root, platform::WindowHandle dialog, PanelItems items);
// What a page has made itself is its last window at first. Afterwards Tab and screen readers come
// to it where a person sees it. Answers the last control.
platform::WindowHandle OrderPanelItems(platform::WindowHandle dialog, PanelItems items,
                                       platform::WindowHandle before = 0);
void AddPanelItems(CL_Container& container, platform::WindowHandle dialog, PanelItems items,
                   PanelParts parts = {});

// The words of the tables.
namespace panel {

constexpr PanelLook own = {};
constexpr PanelLook push = {PanelLook::Kind::button, VQK_push_button};
constexpr PanelLook check = {PanelLook::Kind::button, VQK_check_box};
constexpr PanelLook radio = {PanelLook::Kind::button, VQK_radio_button};
constexpr PanelLook label = {PanelLook::Kind::label};
constexpr PanelLook hint_icon = {PanelLook::Kind::hint_icon};
constexpr PanelLook combo = {PanelLook::Kind::combo};
constexpr PanelLook edit = {PanelLook::Kind::edit};
constexpr PanelLook spin_edit = {PanelLook::Kind::spin_edit};
constexpr PanelLook spin = {PanelLook::Kind::spin};

constexpr PanelLook Button(const VQK_ButtonLook& look) {
    return {PanelLook::Kind::button, look};
}
// A picture that gets a blue box when it is chosen.
constexpr PanelLook Choice(const VQK_StateIds& pictures) {
    return Button({.frame = &skins::choice_frame, .pictures = &pictures});
}

constexpr CL_Margins below = {6, 6, 6, 0};
constexpr CL_Margins indented = {24, 6, 6, 0};
constexpr CL_Margins beside = {6, 6, 0, 0}; // In a row, before its last control.
constexpr CL_Margins last = {6, 6, 6, 6};

constexpr PanelItem Spacer() {
    return {.weight = 1};
}
constexpr PanelItem Separator(unsigned id) {
    return {id, {PanelLook::Kind::separator}, {12, 6, 12, 0}};
}
constexpr PanelItem Group(CL_Kind kind, PanelItems children, CL_Margins margins = {},
                          int weight = 0) {
    return {.margins = margins,
            .weight = weight,
            .container = kind,
            .children = children.data(),
            .child_count = children.size()};
}
constexpr PanelItem Row(PanelItems children, CL_Margins margins = {}, int weight = 0) {
    return Group(CL_Kind::row, children, margins, weight);
}
constexpr PanelItem Column(PanelItems children, CL_Margins margins = {}, int weight = 0) {
    return Group(CL_Kind::column, children, margins, weight);
}
// The dialogs in the window, all in one rectangle.
constexpr PanelItem Parts(CL_Margins margins = {}, int weight = 1) {
    return Group(CL_Kind::stack, {}, margins, weight);
}

} // namespace panel

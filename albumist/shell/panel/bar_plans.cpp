#include "albumist/shell/panel/bar_plans.h"

#include "albumist/language/commands.h"
#include "albumist/language/panel.h"
#include "platform/classes/command_ids.h"

using namespace platform;
using namespace panel;

namespace {

constexpr PanelLook Toggle(const VQK_FrameIds& frame, const VQK_StateIds& pictures) {
    return Button({&frame, &pictures, skins::panel_colours, VQK_Align::end});
}

// ---- The tabs

constexpr PanelItem Tab(unsigned id, const VQK_StateIds& pictures,
                        const VQK_FrameIds& frame = skins::tab_frame) {
    return {
        id, {PanelLook::Kind::bold_button, {&frame, &pictures, skins::panel_colours}}, {.top = 6}};
}

constexpr PanelItem NarrowTab(unsigned id, const VQK_StateIds& pictures,
                              const VQK_FrameIds& frame = skins::narrow_tab_frame) {
    return {id, Button({&frame, &pictures}), {.top = 6}};
}

constexpr PanelItem tab_bar_items[] = {
    {IDC_NARROW_TABS, Toggle(skins::tab_bar_toggle_frame, skins::collapse_pictures), {.left = 59}},
    Tab(IDC_PHOTOS_TAB, skins::photos_tab_pictures),
    Tab(IDC_ALBUM_TAB, skins::album_tab_pictures),
    Tab(IDC_PAPER_TAB, skins::paper_tab_pictures),
    Tab(IDC_ART_TAB, skins::art_tab_pictures, skins::second_tab_frame),
    Tab(IDC_TEXT_TAB, skins::text_tab_pictures, skins::second_tab_frame),
    Tab(IDC_PRINT_TAB, skins::print_tab_pictures),
    Spacer(),
    Parts({}, 0),
};

constexpr PanelItem narrow_tab_bar_items[] = {
    {IDC_WIDEN_TABS, Toggle(skins::tab_bar_toggle_frame, skins::expand_pictures)},
    NarrowTab(IDC_PHOTOS_TAB, skins::photos_tab_pictures),
    NarrowTab(IDC_ALBUM_TAB, skins::album_tab_pictures),
    NarrowTab(IDC_PAPER_TAB, skins::paper_tab_pictures),
    NarrowTab(IDC_ART_TAB, skins::art_tab_pictures, skins::second_narrow_tab_frame),
    NarrowTab(IDC_TEXT_TAB, skins::text_tab_pictures, skins::second_narrow_tab_frame),
    NarrowTab(IDC_PRINT_TAB, skins::print_tab_pictures),
    Spacer(),
    Parts({}, 0),
};

// ---- Undo, redo, save and help

constexpr PanelLook Command(const VQK_StateIds& pictures) {
    return Button({&skins::command_frame, &pictures, skins::light_colours});
}

constexpr PanelLook NarrowCommand(const VQK_StateIds& pictures, VQK_Align horizontal,
                                  VQK_Align vertical) {
    return Button({&skins::command_frame, &pictures, skins::panel_colours, horizontal, vertical});
}

constexpr PanelItem upper_commands[] = {
    {ID_EDIT_UNDO, Command(skins::undo_pictures), {6, 6, 0, 0}, 1},
    {ID_EDIT_REDO, Command(skins::redo_pictures), {6, 6, 6, 0}, 1},
};
constexpr PanelItem lower_commands[] = {
    {ID_FILE_SAVE, Command(skins::save_pictures), {6, 6, 0, 6}, 1},
    {ID_HELP_CONTENTS, Command(skins::help_pictures), {6, 6, 6, 6}, 1},
};
constexpr PanelItem command_rows[] = {Row(upper_commands), Row(lower_commands)};
constexpr PanelItem command_items[] = {Group(CL_Kind::grid, command_rows, {}, 1)};

constexpr PanelItem narrow_undo_and_redo[] = {
    {ID_EDIT_UNDO,
     NarrowCommand(skins::undo_pictures, VQK_Align::end, VQK_Align::centre),
     {3, 3, 0, 0},
     1},
    {ID_EDIT_REDO,
     NarrowCommand(skins::redo_pictures, VQK_Align::start, VQK_Align::centre),
     {3, 3, 3, 0},
     1},
};
constexpr PanelItem narrow_command_items[] = {
    Row(narrow_undo_and_redo),
    {ID_FILE_SAVE,
     NarrowCommand(skins::save_pictures, VQK_Align::centre, VQK_Align::start),
     {3, 3, 3, 0},
     1},
    {ID_HELP_CONTENTS,
     NarrowCommand(skins::help_pictures, VQK_Align::centre, VQK_Align::start),
     {3, 3, 3, 3},
     1},
};

// ---- The panel

constexpr PanelItem panel_bar_items[] = {
    {IDC_COLLAPSE_PANEL, Toggle(skins::panel_bar_toggle_frame, skins::collapse_pictures)},
    Parts(),
};

constexpr PanelItem collapsed_panel_bar_items[] = {
    {IDC_EXPAND_PANEL,
     Toggle(skins::panel_bar_toggle_frame, skins::expand_pictures),
     {.bottom = 6}},
    Spacer(),
};

// ---- Above the pages

constexpr PanelLook Action(const VQK_StateIds* pictures = nullptr) {
    return Button({&skins::action_frame, pictures, skins::light_colours, VQK_Align::end});
}

constexpr CL_Margins around_action = {3, 2, 0, 2};
constexpr PanelItem action_bar_items[] = {
    {IDC_LAYOUTS_BUTTON, Action(), around_action},
    {IDC_ADD_PAGE_BUTTON, Action(), around_action},
    {IDC_PHOTO_SIZE_BUTTON, Action(&skins::action_arrow_pictures), around_action},
    Spacer(),
    {IDC_SELECT_ALL_BUTTON, Action(), around_action},
    {IDC_SELECT_NONE_BUTTON, Action(), {3, 2, 3, 2}},
};

constexpr uint32_t at_the_left = CBRS_ALIGN_LEFT | CBRS_BORDER_RIGHT;
constexpr uint32_t at_the_top = CBRS_ALIGN_TOP | CBRS_BORDER_BOTTOM;

} // namespace

constexpr PanelBarPlan tab_bar_plan = {IDD_TAB_BAR, at_the_left, &skins::tab_bar_background,
                                       tab_bar_items, &skins::command_bar_background};
constexpr PanelBarPlan narrow_tab_bar_plan = {IDD_NARROW_TAB_BAR, at_the_left,
                                              &skins::tab_bar_background, narrow_tab_bar_items,
                                              &skins::command_bar_background};
constexpr PanelBarPlan panel_bar_plan = {IDD_PANEL_BAR, at_the_left, &skins::panel_bar_background,
                                         panel_bar_items};
constexpr PanelBarPlan collapsed_panel_bar_plan = {
    IDD_COLLAPSED_PANEL_BAR, at_the_left, &skins::panel_bar_background, collapsed_panel_bar_items};
constexpr PanelBarPlan action_bar_plan = {IDD_ACTION_BAR, at_the_top, &skins::action_bar_background,
                                          action_bar_items};

constexpr PanelItems tab_bar_commands = command_items;
constexpr PanelItems narrow_tab_bar_commands = narrow_command_items;

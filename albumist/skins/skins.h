// What each kind of control looks like: for every one of its states the picture, or the nine
// pictures of a frame. The states are 0 normal, 1 under the mouse, 2 pressed, 3 to 5 the same three
// when checked, and 6 disabled; the number 0 leaves a state or a piece without a picture.
#pragma once

#include <array>
#include <initializer_list>

#include "albumist/skins/colours.h"
#include "albumist/skins/container.h"
#include "albumist/skins/pictures.h"

namespace skins {

constexpr size_t state_count = 7;
constexpr size_t piece_count = 9;

using StatePictureIds = std::array<int, state_count>;
using FrameIds = std::array<int, state_count * piece_count>;

// ---- Making tables

// The given pieces of the frame whose first picture is named for each state.
constexpr FrameIds Frame(const StatePictureIds& firsts,
                         std::initializer_list<size_t> pieces = {0, 1, 2, 3, 4, 5, 6, 7, 8}) {
    FrameIds ids = {};
    for (size_t state = 0; state < state_count; state++)
        for (size_t piece : pieces)
            if (firsts[state])
                ids[state * piece_count + piece] = firsts[state] + static_cast<int>(piece);
    return ids;
}

// The same pieces in each of the given states, added to a frame.
constexpr FrameIds Pieces(const std::array<int, piece_count>& pieces,
                          std::initializer_list<size_t> states = {0}, FrameIds ids = {}) {
    for (size_t state : states)
        for (size_t piece = 0; piece < piece_count; piece++)
            ids[state * piece_count + piece] = pieces[piece];
    return ids;
}

constexpr FrameIds Centre(int picture, std::initializer_list<size_t> states = {0}) {
    return Pieces({0, 0, 0, 0, picture}, states);
}

// For what cannot be checked.
constexpr StatePictureIds Unchecked(int normal, int hover, int pressed, int disabled) {
    return {normal, hover, pressed, 0, 0, 0, disabled};
}
constexpr StatePictureIds RunOfFour(int first) {
    return Unchecked(first, first + 1, first + 2, first + 3);
}
constexpr StatePictureIds RunOfSeven(int first) {
    return {first, first + 1, first + 2, first + 3, first + 4, first + 5, first + 6};
}
constexpr StatePictureIds Always(int picture) {
    return {picture, picture, picture, picture, picture, picture, picture};
}
constexpr StatePictureIds Track(int picture) {
    return Unchecked(picture, picture, picture, picture);
}
constexpr StatePictureIds TabPictures(int normal, int hover, int checked) {
    return {normal, hover, checked, checked, checked, checked, 0};
}
constexpr StatePictureIds Toggle(int normal, int checked, int disabled) {
    return {normal, normal, normal, checked, checked, checked, disabled};
}
// Of a layout or a tool of the photo editor, such as IDB_LAYOUT_RING or IDB_TOOL_UNDO.
constexpr StatePictureIds ToolPictures(int normal) {
    return {normal, normal, normal + to_pressed_tool, normal,
            normal, normal, normal + to_disabled_tool};
}

// ---- Windows, bars and menus

inline constexpr FrameIds window_border =
    Frame({IDB_WINDOW_BORDER, IDB_WINDOW_BORDER, IDB_WINDOW_BORDER});
inline constexpr FrameIds dialog_background = Frame({IDB_DIALOG_BACKGROUND});
inline constexpr FrameIds menu_bar = Frame({IDB_MENU_BAR}, {0, 1, 2, 3, 4, 5});
inline constexpr FrameIds menu_bar_highlight =
    Frame({IDB_MENU_BAR_HIGHLIGHT, IDB_MENU_BAR_HIGHLIGHT, IDB_MENU_BAR_HIGHLIGHT});
inline constexpr FrameIds menu_frame = Frame({IDB_MENU_FRAME});
inline constexpr FrameIds menu_highlight = Centre(IDB_MENU_HIGHLIGHT, {0, 1, 2});

inline constexpr StatePictureIds window_icon_pictures = Track(IDB_WINDOW_ICON);
inline constexpr StatePictureIds minimise_pictures = RunOfFour(IDB_MINIMISE);
inline constexpr StatePictureIds maximise_pictures = RunOfFour(IDB_MAXIMISE);
inline constexpr StatePictureIds restore_pictures = RunOfFour(IDB_RESTORE);
inline constexpr StatePictureIds close_pictures = RunOfFour(IDB_CLOSE);

inline constexpr FrameIds tab_bar_background = Frame({IDB_TAB_BAR});
inline constexpr FrameIds command_bar_background = Frame({IDB_COMMAND_BAR});
inline constexpr FrameIds panel_bar_background = Frame({IDB_PANEL_BAR}, {1, 2, 4, 5, 7, 8});
inline constexpr FrameIds action_bar_background = Frame({IDB_ACTION_BAR}, {4, 5});
inline constexpr FrameIds splitter_background = Frame({IDB_SPLITTER_BACKGROUND}, {4, 5, 7, 8});
inline constexpr StatePictureIds splitter_bar_pictures = {IDB_SPLITTER_BAR};
inline constexpr StatePictureIds size_grip_pictures = {IDB_SIZE_GRIP};

// ---- Frames of controls

inline constexpr FrameIds push_frame =
    Frame(Unchecked(IDB_PUSH, IDB_PUSH_HOVER, IDB_PUSH_PRESSED, IDB_PUSH_DISABLED));
// When a button is "checked", Enter presses it.
inline constexpr FrameIds push_button_frame =
    Frame({IDB_PUSH, IDB_PUSH_HOVER, IDB_PUSH_PRESSED, IDB_COMBO_HOVER, 0, 0, IDB_PUSH_DISABLED});
// Open at the right, where the arrows of a spin control close it.
inline constexpr FrameIds spin_edit_frame = Frame(
    Unchecked(IDB_PUSH, IDB_PUSH_HOVER, IDB_PUSH_PRESSED, IDB_PUSH_DISABLED), {0, 1, 3, 4, 6, 7});
inline constexpr FrameIds combo_frame =
    Frame(Unchecked(IDB_COMBO, IDB_COMBO_HOVER, IDB_COMBO_PRESSED, IDB_COMBO_DISABLED));
inline constexpr FrameIds command_frame =
    Frame(Unchecked(IDB_COMMAND, IDB_COMMAND_HOVER, IDB_COMMAND_PRESSED, IDB_COMMAND_DISABLED));
inline constexpr FrameIds action_frame =
    Frame(Unchecked(IDB_ACTION, IDB_ACTION_HOVER, IDB_ACTION_PRESSED, IDB_ACTION_DISABLED));
inline constexpr FrameIds swatch_frame =
    Frame(Unchecked(IDB_SWATCH, IDB_SWATCH_HOVER, IDB_SWATCH_PRESSED, IDB_SWATCH_DISABLED));
inline constexpr FrameIds tab_frame =
    Frame({IDB_TAB, IDB_TAB_HOVER, IDB_TAB_PRESSED, IDB_TAB_CHECKED, IDB_TAB_CHECKED_HOVER,
           IDB_TAB_CHECKED_PRESSED});
inline constexpr FrameIds second_tab_frame =
    Frame({IDB_SECOND_TAB, IDB_SECOND_TAB_HOVER, IDB_SECOND_TAB_PRESSED, IDB_SECOND_TAB_CHECKED,
           IDB_SECOND_TAB_CHECKED_HOVER, IDB_SECOND_TAB_CHECKED_PRESSED});
inline constexpr FrameIds narrow_tab_frame =
    Frame({IDB_NARROW_TAB, IDB_NARROW_TAB_HOVER, IDB_NARROW_TAB_PRESSED, IDB_NARROW_TAB_CHECKED,
           IDB_NARROW_TAB_CHECKED_HOVER, IDB_NARROW_TAB_CHECKED_PRESSED});
inline constexpr FrameIds second_narrow_tab_frame =
    Frame({IDB_SECOND_NARROW_TAB, IDB_SECOND_NARROW_TAB_HOVER, IDB_SECOND_NARROW_TAB_PRESSED,
           IDB_SECOND_NARROW_TAB_CHECKED, IDB_SECOND_NARROW_TAB_CHECKED_HOVER,
           IDB_SECOND_NARROW_TAB_CHECKED_PRESSED});
inline constexpr FrameIds choice_frame =
    Frame({IDB_CHOICE, IDB_CHOICE_HOVER, IDB_CHOICE_PRESSED, IDB_CHOICE_CHECKED,
           IDB_CHOICE_CHECKED_HOVER, IDB_CHOICE_CHECKED_PRESSED});
inline constexpr FrameIds tab_bar_toggle_frame =
    Frame({IDB_TAB_BAR_TOGGLE, IDB_TAB_BAR_TOGGLE_HOVER, IDB_TAB_BAR_TOGGLE_PRESSED});
inline constexpr FrameIds panel_bar_toggle_frame =
    Frame({IDB_PANEL_BAR_TOGGLE, IDB_PANEL_BAR_TOGGLE_HOVER, IDB_PANEL_BAR_TOGGLE_PRESSED});
inline constexpr FrameIds layout_choice_frame =
    Frame({IDB_LAYOUT_CHOICE, IDB_LAYOUT_CHOICE_HOVER, IDB_LAYOUT_CHOICE_PRESSED,
           IDB_LAYOUT_CHOICE_CHECKED, IDB_LAYOUT_CHOICE_CHECKED, IDB_LAYOUT_CHOICE_CHECKED,
           IDB_LAYOUT_CHOICE_DISABLED});
inline constexpr FrameIds separator_frame = Centre(IDB_SEPARATOR);
inline constexpr FrameIds slider_channel_frame = Pieces(
    {0, IDB_SLIDER_CHANNEL_TOP, 0, 0, IDB_SLIDER_CHANNEL, 0, 0, IDB_SLIDER_CHANNEL_BOTTOM, 0});

// ---- Lists

inline constexpr FrameIds list_frame = Frame(Unchecked(IDB_LIST, 0, 0, IDB_LIST_DISABLED));
inline constexpr FrameIds list_item_frame =
    Pieces({0, 0, 0, 0, IDB_LIST_ITEM_SELECTED, 0, 0, IDB_LIST_ITEM_SELECTED_EDGE, 0}, {3},
           Pieces({0, 0, 0, 0, IDB_LIST_ITEM, 0, 0, IDB_LIST_ITEM_EDGE, 0}));
inline constexpr FrameIds drop_down_frame =
    Pieces({IDB_DROP_DOWN_EDGE, IDB_DROP_DOWN_EDGE, IDB_DROP_DOWN_EDGE, IDB_DROP_DOWN_EDGE,
            IDB_DROP_DOWN_GROUND, IDB_DROP_DOWN_EDGE, IDB_DROP_DOWN_EDGE, IDB_DROP_DOWN_EDGE,
            IDB_DROP_DOWN_EDGE});
inline constexpr FrameIds drop_down_highlight = Centre(IDB_DROP_DOWN_HIGHLIGHT, {0, 1});
inline constexpr FrameIds category_header_frame =
    Frame({IDB_HEADER, IDB_HEADER_HOVER, IDB_HEADER_PRESSED, IDB_HEADER, IDB_HEADER_HOVER,
           IDB_HEADER_PRESSED, IDB_HEADER_DISABLED});
inline constexpr FrameIds category_item_frame =
    Frame({IDB_CELL, IDB_CELL_HOVER, IDB_CELL_PRESSED, IDB_CELL_CHECKED, IDB_CELL_CHECKED,
           IDB_CELL_CHECKED});
inline constexpr StatePictureIds category_arrow_pictures = {
    IDB_CATEGORY_CLOSED, IDB_CATEGORY_CLOSED_HOVER, IDB_CATEGORY_CLOSED_HOVER,
    IDB_CATEGORY_OPEN,   IDB_CATEGORY_OPEN_HOVER,   IDB_CATEGORY_OPEN_HOVER};
inline constexpr StatePictureIds category_badge_pictures = {IDB_EFFECT_BADGE, IDB_EFFECT_BADGE,
                                                            IDB_EFFECT_BADGE};

// ---- Scroll bars: of lists, of the main view, of the row of pages

inline constexpr StatePictureIds list_up_pictures = RunOfFour(IDB_LIST_UP);
inline constexpr StatePictureIds list_down_pictures = RunOfFour(IDB_LIST_DOWN);
inline constexpr StatePictureIds list_track_pictures = Track(IDB_LIST_TRACK);
inline constexpr FrameIds list_thumb_frame = Frame(Unchecked(
    IDB_LIST_THUMB, IDB_LIST_THUMB_HOVER, IDB_LIST_THUMB_PRESSED, IDB_LIST_THUMB_DISABLED));

inline constexpr StatePictureIds view_up_pictures = RunOfFour(IDB_VIEW_UP);
inline constexpr StatePictureIds view_down_pictures = RunOfFour(IDB_VIEW_DOWN);
inline constexpr StatePictureIds view_track_pictures = Track(IDB_VIEW_TRACK);
inline constexpr FrameIds view_thumb_frame = Frame(Unchecked(
    IDB_VIEW_THUMB, IDB_VIEW_THUMB_HOVER, IDB_VIEW_THUMB_PRESSED, IDB_VIEW_THUMB_DISABLED));

inline constexpr StatePictureIds tray_left_pictures = RunOfFour(IDB_TRAY_LEFT);
inline constexpr StatePictureIds tray_right_pictures = RunOfFour(IDB_TRAY_RIGHT);
inline constexpr StatePictureIds tray_track_pictures = Track(IDB_TRAY_TRACK);
inline constexpr FrameIds tray_thumb_frame = Frame(Unchecked(
    IDB_TRAY_THUMB, IDB_TRAY_THUMB_HOVER, IDB_TRAY_THUMB_PRESSED, IDB_TRAY_THUMB_DISABLED));

// ---- Pictures of controls

inline constexpr StatePictureIds check_pictures = RunOfSeven(IDB_CHECK);
inline constexpr StatePictureIds radio_pictures = RunOfSeven(IDB_RADIO);
inline constexpr StatePictureIds portrait_pictures = RunOfSeven(IDB_PORTRAIT);
inline constexpr StatePictureIds landscape_pictures = RunOfSeven(IDB_LANDSCAPE);
inline constexpr StatePictureIds action_arrow_pictures = RunOfFour(IDB_ACTION_ARROW);
inline constexpr StatePictureIds combo_arrow_pictures = RunOfFour(IDB_COMBO_ARROW);
inline constexpr StatePictureIds spin_up_pictures = RunOfFour(IDB_SPIN_UP);
inline constexpr StatePictureIds spin_down_pictures = RunOfFour(IDB_SPIN_DOWN);
inline constexpr StatePictureIds folder_back_pictures = RunOfFour(IDB_FOLDER_BACK);
inline constexpr StatePictureIds folder_up_pictures = RunOfFour(IDB_FOLDER_UP);
inline constexpr StatePictureIds files_details_pictures = RunOfFour(IDB_FILES_DETAILS);
inline constexpr StatePictureIds files_small_pictures = RunOfFour(IDB_FILES_SMALL);
inline constexpr StatePictureIds files_medium_pictures = RunOfFour(IDB_FILES_MEDIUM);
inline constexpr StatePictureIds files_large_pictures = RunOfFour(IDB_FILES_LARGE);
inline constexpr StatePictureIds slider_thumb_pictures = {IDB_SLIDER_THUMB, IDB_SLIDER_THUMB_HOVER,
                                                          IDB_SLIDER_THUMB_PRESSED};
inline constexpr StatePictureIds size_wedge_pictures = {IDB_SIZE_WEDGE};
inline constexpr StatePictureIds select_first_pictures = {IDB_SELECT_FIRST, IDB_SELECT_FIRST,
                                                          IDB_SELECT_FIRST};

inline constexpr StatePictureIds undo_pictures =
    Unchecked(IDB_UNDO, IDB_UNDO, IDB_UNDO_PRESSED, IDB_UNDO_DISABLED);
inline constexpr StatePictureIds redo_pictures =
    Unchecked(IDB_REDO, IDB_REDO, IDB_REDO_PRESSED, IDB_REDO_DISABLED);
inline constexpr StatePictureIds save_pictures =
    Unchecked(IDB_SAVE, IDB_SAVE, IDB_SAVE_PRESSED, IDB_SAVE_DISABLED);
inline constexpr StatePictureIds help_pictures =
    Unchecked(IDB_HELP, IDB_HELP, IDB_HELP_PRESSED, IDB_HELP);
inline constexpr StatePictureIds expand_pictures = {IDB_EXPAND, IDB_EXPAND, IDB_EXPAND_PRESSED};
inline constexpr StatePictureIds collapse_pictures = {IDB_COLLAPSE, IDB_COLLAPSE,
                                                      IDB_COLLAPSE_PRESSED};

inline constexpr StatePictureIds photos_tab_pictures =
    TabPictures(IDB_PHOTOS_TAB, IDB_PHOTOS_TAB_HOVER, IDB_PHOTOS_TAB_CHECKED);
inline constexpr StatePictureIds album_tab_pictures =
    TabPictures(IDB_ALBUM_TAB, IDB_ALBUM_TAB_HOVER, IDB_ALBUM_TAB_CHECKED);
inline constexpr StatePictureIds paper_tab_pictures =
    TabPictures(IDB_PAPER_TAB, IDB_PAPER_TAB_HOVER, IDB_PAPER_TAB_CHECKED);
inline constexpr StatePictureIds art_tab_pictures =
    TabPictures(IDB_ART_TAB, IDB_ART_TAB_HOVER, IDB_ART_TAB_HOVER);
inline constexpr StatePictureIds text_tab_pictures =
    TabPictures(IDB_TEXT_TAB, IDB_TEXT_TAB_HOVER, IDB_TEXT_TAB_HOVER);
inline constexpr StatePictureIds print_tab_pictures =
    TabPictures(IDB_PRINT_TAB, IDB_PRINT_TAB_HOVER, IDB_PRINT_TAB_CHECKED);
inline constexpr StatePictureIds themes_tab_pictures = Always(IDB_THEMES_TAB);
inline constexpr StatePictureIds page_borders_tab_pictures = Always(IDB_PAGE_BORDERS_TAB);
inline constexpr StatePictureIds photo_frames_tab_pictures = Always(IDB_PHOTO_FRAMES_TAB);
inline constexpr StatePictureIds text_frames_tab_pictures = Always(IDB_TEXT_FRAMES_TAB);
inline constexpr StatePictureIds clip_art_tab_pictures = Always(IDB_CLIP_ART_TAB);

inline constexpr StatePictureIds bold_pictures =
    Toggle(IDB_BOLD, IDB_BOLD_CHECKED, IDB_BOLD_DISABLED);
inline constexpr StatePictureIds italic_pictures =
    Toggle(IDB_ITALIC, IDB_ITALIC_CHECKED, IDB_ITALIC_DISABLED);
inline constexpr StatePictureIds underline_pictures =
    Toggle(IDB_UNDERLINE, IDB_UNDERLINE_CHECKED, IDB_UNDERLINE_DISABLED);
inline constexpr StatePictureIds align_left_pictures =
    Toggle(IDB_ALIGN_LEFT, IDB_ALIGN_LEFT_CHECKED, IDB_ALIGN_LEFT_DISABLED);
inline constexpr StatePictureIds align_centre_pictures =
    Toggle(IDB_ALIGN_CENTRE, IDB_ALIGN_CENTRE_CHECKED, IDB_ALIGN_CENTRE_DISABLED);
inline constexpr StatePictureIds align_right_pictures =
    Toggle(IDB_ALIGN_RIGHT, IDB_ALIGN_RIGHT_CHECKED, IDB_ALIGN_RIGHT_DISABLED);
// The only tool that stays checked.
inline constexpr StatePictureIds crop_tool_pictures = {IDB_TOOL_CROP,
                                                       IDB_TOOL_CROP,
                                                       IDB_TOOL_CROP + to_pressed_tool,
                                                       IDB_TOOL_CROP + to_pressed_tool,
                                                       IDB_TOOL_CROP + to_pressed_tool,
                                                       IDB_TOOL_CROP + to_pressed_tool,
                                                       IDB_TOOL_CROP + to_disabled_tool};

} // namespace skins

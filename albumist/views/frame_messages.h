// What the album's views say to their frame.
//
// It gets these commands from a view: those of the artwork tabs (IDC_THEMES_TAB to
// IDC_CLIP_ART_TAB), ID_PAGE_NUMBERS when page numbers are deleted, and whatever is chosen from a
// context menu.
#pragma once

#include "albumist/foundation/geometry.h"
#include "platform/windows/types.h"

// The registered message "WM_USER_EDIT_TEXT", sent to the view's frame.
// l: const ici::Value*, the page or photo that is to get a text; null edits the selected text.
// w: where on the page, packed as below.
extern const uint32_t AV_edit_text_message;

// Whole page units in two signed halves. Both are no_position when no place was chosen.
platform::WParam AV_PackTextPosition(UT_Point position);
UT_Point AV_UnpackTextPosition(platform::WParam packed);

// What open menus look like. As it stands it is the look of the program's frames.
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/states.h"

struct VQK_MenuSkin {
    VQK_FontDesc font = GetUIFontDesc(); // Over the system's font of menus.
    const VQK_FrameIds* frame = &skins::menu_frame;
    const VQK_FrameIds* highlight = &skins::menu_highlight;
    int separator = IDB_MENU_SEPARATOR;
    int check_mark = IDB_MENU_CHECK;
    int submenu_arrow = IDB_MENU_ARROW;
    int corner_size = 8; // Twice the radius.
    platform::Colour text_colour = skins::menu_text;
    platform::Colour disabled_text_colour = skins::disabled_menu_text;
};

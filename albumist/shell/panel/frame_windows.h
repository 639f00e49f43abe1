// The bars, pages and popups of the main window, for the two files of AB_ControlBarFrame.
#pragma once

#include "albumist/language/panel.h"
#include "albumist/shell/panel/album_page.h"
#include "albumist/shell/panel/art_page.h"
#include "albumist/shell/panel/bar_plans.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/shell/panel/layouts_popup.h"
#include "albumist/shell/panel/paper_page.h"
#include "albumist/shell/panel/photo_size_popup.h"
#include "albumist/shell/panel/print_page.h"
#include "albumist/shell/panel/start_page.h"
#include "albumist/shell/panel/text_page.h"

struct AB_ControlBarFrame::Windows {
    AB_StartPage start_page;
    AB_AlbumPage album_page;
    AB_PaperPage paper_page;
    AB_ArtPage art_page;
    AB_TextEditDialog text_page;
    AB_PrintPage print_page;
    AB_PanelPage commands{IDD_TAB_BAR_COMMANDS, tab_bar_commands};
    AB_PanelPage narrow_commands{IDD_NARROW_TAB_BAR_COMMANDS, narrow_tab_bar_commands};

    AB_PanelBar tab_bar{tab_bar_plan, {&commands}};
    AB_PanelBar narrow_tab_bar{narrow_tab_bar_plan, {&narrow_commands}};
    AB_PanelBar panel_bar{
        panel_bar_plan,
        {&start_page, &album_page, &paper_page, &art_page, &text_page, &print_page}};
    AB_PanelBar collapsed_panel_bar{collapsed_panel_bar_plan};
    AB_PanelBar action_bar{action_bar_plan};

    // These have a window only while they are open.
    std::optional<DLG_LayoutsDlg> layouts_popup;
    std::optional<DLG_PhotoSizeDlg> photo_size_popup;
};

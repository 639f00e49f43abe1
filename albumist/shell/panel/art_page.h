// The page "Art": five tabs, for the themes and for each kind of artwork. Only the tab in sight is
// kept up to date, so the art folder is not read before a person looks at it.
#pragma once

#include "albumist/shell/panel/artwork_page.h"
#include "albumist/shell/panel/theme_page.h"

class AB_ArtPage : public AB_PanelPage {
public:
    AB_ArtPage();
    void SelectTab(unsigned tab); // IDC_THEMES_TAB and so on.
    void Refresh();

private:
    AB_ThemePage themes_;
    AB_ArtworkPage page_borders_{ArtKind::page_border};
    AB_ArtworkPage photo_frames_{ArtKind::photo_frame};
    AB_ArtworkPage text_frames_{ArtKind::text_frame};
    AB_ArtworkPage clip_art_{ArtKind::clipart};
    AB_ArtworkPage* shown_artwork_ = nullptr; // Null while the themes are shown.
};

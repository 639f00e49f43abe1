#include "albumist/shell/panel/art_page.h"

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/language/panel.h"
#include "albumist/language/views.h"
#include "albumist/shell/panel/panel_controls.h"

using namespace panel;

namespace {

constexpr CL_Margins around_art_tab = {3, 6, 0, 6};
constexpr PanelItem art_tabs[] = {
    {IDC_THEMES_TAB, Choice(skins::themes_tab_pictures), {6, 6, 0, 6}},
    Spacer(),
    {IDC_PAGE_BORDERS_TAB, Choice(skins::page_borders_tab_pictures), around_art_tab},
    Spacer(),
    {IDC_PHOTO_FRAMES_TAB, Choice(skins::photo_frames_tab_pictures), around_art_tab},
    Spacer(),
    {IDC_TEXT_FRAMES_TAB, Choice(skins::text_frames_tab_pictures), around_art_tab},
    Spacer(),
    {IDC_CLIP_ART_TAB, Choice(skins::clip_art_tab_pictures), {3, 6, 6, 6}},
};
constexpr PanelItem art_page_items[] = {Row(art_tabs), Parts({6, 0, 6, 6})};

} // namespace

AB_ArtPage::AB_ArtPage()
    : AB_PanelPage(IDD_ART_PAGE, art_page_items,
                   {&themes_, &page_borders_, &photo_frames_, &text_frames_, &clip_art_}) {}

void AB_ArtPage::SelectTab(unsigned tab) {
    const std::pair<unsigned, AB_ArtworkPage*> tabs[] = {{IDC_THEMES_TAB, nullptr},
                                                         {IDC_PAGE_BORDERS_TAB, &page_borders_},
                                                         {IDC_PHOTO_FRAMES_TAB, &photo_frames_},
                                                         {IDC_TEXT_FRAMES_TAB, &text_frames_},
                                                         {IDC_CLIP_ART_TAB, &clip_art_}};
    for (const auto& [id, artwork] : tabs) {
        ShowCheck(Item(id), id == tab);
        if (id == tab)
            shown_artwork_ = artwork;
    }
    if (shown_artwork_)
        ShowOnlyPart(shown_artwork_);
    else
        ShowOnlyPart(&themes_);
}

void AB_ArtPage::Refresh() {
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    if (shown_artwork_)
        shown_artwork_->RefreshArtList(art);
    else
        themes_.Refresh(art);
}

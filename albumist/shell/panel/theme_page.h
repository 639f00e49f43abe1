// The first tab of the page "Art": the themes, each with its picture.
#pragma once

#include <deque>

#include "albumist/shell/panel/panel_page.h"
#include "albumist/toolkit/look/picture_loader.h"

class AO_ArtOrchestrator;
class VQK_ListBox;

class AB_ThemePage : public AB_PanelPage {
public:
    AB_ThemePage();
    void Refresh(AO_ArtOrchestrator& art);

protected:
    void OnControlsBuilt() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    struct ThemeChoice {
        std::string name;
        bool affects_layout = false;
        bool keeps_manual_changes = false;

        bool operator==(const ThemeChoice&) const = default;
    };

    void RefreshThemeList(AO_ArtOrchestrator& art);
    void RefreshThemeSelection(const AO_ArtOrchestrator& art);
    void RefreshChecks();
    void OnThemeChosen();
    void OnDestroy();

    VQK_ListBox* list_ = nullptr;
    int listed_edition_ = 0;
    std::deque<VQK_PictureLoader> icon_loaders_;
    ThemeChoice last_choice_; // Choosing it again does nothing.
};

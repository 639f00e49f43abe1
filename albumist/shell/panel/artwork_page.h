// A tab of the page "Art" with the artwork of one kind. It marks what the selection wears, and a
// click dresses the selection. Clip art is also put onto selected pages and photos.
#pragma once

#include "albumist/artwork/dialogs/artwork_list.h"
#include "albumist/shell/panel/panel_page.h"
#include "albumist/shell/panel/selection.h"

class AO_ArtOrchestrator;

class AB_ArtworkPage : public AB_PanelPage {
public:
    explicit AB_ArtworkPage(ArtKind kind);
    void RefreshArtList(AO_ArtOrchestrator& art);

protected:
    void OnControlsBuilt() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    ScriptObjects Selected() const;
    void AddClipart(const AO_Artwork& artwork);

    void OnArtworkActivated();
    void OnEditEffect();

    const ArtKind kind_;
    AO_ArtworkList list_;
};

// A tab of the page "Art" with the artwork of one kind. It marks what the selection wears, and a
// click dresses the selection. Clip art is also put onto selected pages and photos.
#pragma once

#include <map>

#include "albumist/artwork/orchestrator/artwork.h"
#include "albumist/shell/panel/panel_page.h"
#include "albumist/shell/panel/selection.h"
#include "albumist/toolkit/image_category_list.h"
#include "albumist/toolkit/picture_loader.h"

class AO_ArtOrchestrator;

class AB_ArtworkPage : public AB_PanelPage {
public:
    explicit AB_ArtworkPage(ArtKind kind);
    void RefreshArtList(AO_ArtOrchestrator& art);

protected:
    void OnControlsBuilt() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void FillList(AO_ArtOrchestrator& art);
    RC_Ptr<AO_Artwork> ArtworkOf(VQK_CategoryEntry entry) const;
    ScriptObjects Selected() const;
    void AddClipart(const AO_Artwork& artwork);

    void OnArtworkActivated();
    void OnArtworkRightClick();
    void LoadArtListPictures();
    void OnEditEffect();
    void OnDestroy();

    const ArtKind kind_;
    VQK_ImageCategoryList list_;
    int listed_edition_ = 0;
    std::map<const VQK_ImageCategoryItem*, VQK_PictureLoader> thumbnail_loaders_;
};

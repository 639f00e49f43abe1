// The artwork of one kind in its groups. The list fetches its own thumbnails and answers a right
// click itself; its parent only hears VQK_ITEM_CLICKED.
#pragma once

#include <map>

#include "albumist/artwork/orchestrator/artwork.h"
#include "albumist/toolkit/lists/image_category_list.h"
#include "albumist/toolkit/look/picture_loader.h"

class AO_ArtOrchestrator;

// The photo frames of this group are shapes for particles, and no list shows them.
constexpr std::string_view AO_masks_group = "mask";

class AO_ArtworkList : public VQK_ImageCategoryList {
public:
    // The picture is a JPEG picture of the skins for artwork without a thumbnail; 0 for none.
    explicit AO_ArtworkList(ArtKind kind, int default_picture = 0)
        : kind_(kind), default_picture_(default_picture) {}

    void FillList(AO_ArtOrchestrator& art); // Nothing when it has this edition already.
    RC_Ptr<AO_Artwork> GetSelectedArtwork() const { return ArtworkOf(GetSelectedItem()); }

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    RC_Ptr<AO_Artwork> ArtworkOf(VQK_CategoryEntry entry) const;
    void ShowThumbnail(VQK_CategoryEntry entry, RC_Ptr<VWDC_Image> thumbnail);
    void OnImagesMissing();
    void OnRightClick();
    void OnDestroy();

    const ArtKind kind_;
    const int default_picture_;
    int listed_edition_ = 0;
    std::map<const VQK_ImageCategoryItem*, VQK_PictureLoader> loaders_;
};

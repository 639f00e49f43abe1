#include "albumist/artwork/dialogs/artwork_list.h"

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/foundation/text.h"
#include "albumist/language/panel.h"
#include "albumist/toolkit/look/jpeg_pictures.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

const MessageMap& AO_ArtworkList::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_DESTROY, &AO_ArtworkList::OnDestroy>(),
        OnReflectedControl<&AO_ArtworkList::OnImagesMissing>(VQK_IMAGES_MISSING),
        OnReflectedControl<&AO_ArtworkList::OnRightClick>(VQK_ITEM_RIGHT_CLICKED),
    };
    static const MessageMap map = {entries, &VQK_ImageCategoryList::GetMessageMap()};
    return map;
}

void AO_ArtworkList::OnDestroy() {
    loaders_.clear();
    Default();
}

void AO_ArtworkList::FillList(AO_ArtOrchestrator& art) {
    if (std::exchange(listed_edition_, art.edition()) == art.edition())
        return;
    loaders_.clear();
    RemoveAll();
    for (const std::string& group : art.GetArtworkNames(kind_)) {
        if (kind_ == ArtKind::photo_frame && EqualNoCase(group, AO_masks_group))
            continue;
        VQK_ImageCategory* category = AddCategory(group);
        for (const std::string& name : art.FindArtworkEntry(kind_, group))
            if (const RC_Ptr<AO_Artwork> artwork = art.GetArtwork(kind_, group, name))
                AddItem(category, name, artwork->kit_path, !artwork->effect_file.empty());
        // "No border" and "no frame" are choices. There is no such thing as "no clip art".
        const auto& items = category->items;
        category->is_choice = items.size() == 1 && items.front()->data.empty();
        if (kind_ == ArtKind::clipart && category->is_choice)
            RemoveCategory(category);
    }
}

RC_Ptr<AO_Artwork> AO_ArtworkList::ArtworkOf(VQK_CategoryEntry entry) const {
    if (!entry.item)
        return nullptr;
    return AO_ArtOrchestrator::Current()->GetArtwork(kind_, entry.category->name, entry.item->name);
}

// The group opens at once, and its pictures come from the image worker one by one.
void AO_ArtworkList::OnImagesMissing() {
    constexpr Size thumbnail_size = {102, 102};
    for (const VQK_CategoryEntry entry : GetMissingImages()) {
        const RC_Ptr<AO_Artwork> artwork = ArtworkOf(entry);
        if (!artwork || artwork->thumbnail_path.empty())
            ShowThumbnail(entry, nullptr);
        else if (VQK_PictureLoader& loader = loaders_[entry.item]; !loader.IsPending())
            loader.Load({.path = artwork->thumbnail_path, .box = thumbnail_size},
                        std::bind_front(&AO_ArtworkList::ShowThumbnail, this, entry));
    }
}

void AO_ArtworkList::ShowThumbnail(VQK_CategoryEntry entry, RC_Ptr<VWDC_Image> thumbnail) {
    if (!thumbnail && default_picture_)
        thumbnail = VQK_LoadJpegResource(default_picture_, skins::JfifType);
    SetItemImage(entry, std::move(thumbnail));
}

void AO_ArtworkList::OnRightClick() {
    const RC_Ptr<AO_Artwork> artwork = ArtworkOf(GetContextItem());
    if (artwork && !artwork->kit_path.empty())
        SetContextMessage(UT_SubstituteParams(LoadText(IDS_ARTWORK_DETAILS), artwork->name,
                                              DisplayPath(artwork->kit_path)));
}

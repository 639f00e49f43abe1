#include "albumist/artwork/dialogs/window_delegate.h"

#include "albumist/artwork/dialogs/setting_dialog.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/gob/gob.h"

void L4A_LEWndDelegate::SetSelection(std::vector<ici::Root> items, const AO_Artwork& artwork) {
    items_ = std::move(items);
    artwork_ = artwork.Clone();
    const auto wearer = std::ranges::find_if(items_, [&](const ici::Root& item) {
        const RC_Ptr<AO_Artwork> worn = AO_ArtOrchestrator::Current()->MakeArtwork(item);
        return worn && worn->kit_path == artwork.kit_path;
    });
    model_ = wearer == items_.end() ? 0 : size_t(wearer - items_.begin());
    if (!effect_.LoadEffectFile(artwork.effect_file))
        return;
    L4A_EffectInfoArray stored = L4A_ReadEffectInfoArray(GetLustraInfo());
    if (L4A_DescribesEffect(stored, artwork.effect_file)) {
        stored.front().file = artwork.effect_file;
        effect_.ApplyEffectInfos(std::move(stored));
    } else {
        effect_.ReadUserLayers();
    }
}

ici::Value L4A_LEWndDelegate::GetLustraInfo() const {
    return items_.empty() ? ici::Value() : ICI_Fetch(items_[model_], "lustra_info"_key);
}

void L4A_LEWndDelegate::EditParticleEffect() {
    if (items_.empty())
        return;
    AB_AlbumDoc& album = *GetActiveAlbumDoc();
    if (album.HasPendingChange()) // Such as typed text, which Cancel must not take away.
        album.Checkpoint();
    opening_undo_index_ = album.GetUndoIndex();
    platform::ScopedValue modified = album.KeepModifiedFlag();
    const uint32_t opening_colour = artwork_->colour;
    if (PAR_SettingDialog(frame_, *this).DoModal() == platform::IDOK) {
        modified.Keep();
        effect_.SaveSnapshot();
    } else {
        TakeBack(opening_colour);
    }
}

void L4A_LEWndDelegate::TakeBack(uint32_t opening_colour) {
    artwork_->colour = opening_colour;
    if (effect_.GetCurrentInfo())
        effect_.RestoreLayer();
    AB_AlbumDoc& album = *GetActiveAlbumDoc();
    if (album.IsUndoAvailableAfterIndex(opening_undo_index_)) {
        album.Undo();
        album.DiscardUndosAfterIndex(opening_undo_index_); // Or Redo would bring it back.
    }
}

void L4A_LEWndDelegate::ApplyEffect() {
    AB_AlbumDoc& album = *GetActiveAlbumDoc();
    const ici::Root effects = ICI_Hold(L4A_MakeEffectInfoScriptArray(effect_.infos()));
    AO_ArtOrchestrator::Current()->ApplyArtwork(*artwork_, items_, effects, false);
    if (album.IsUndoAvailableAfterIndex(opening_undo_index_))
        album.DiscardUndosAfterIndex(opening_undo_index_);
}

std::optional<L4A_PageText> L4A_LEWndDelegate::GetTargetScript() const {
    AB_AlbumDoc& album = *GetActiveAlbumDoc();
    const ici::Root& item = items_[model_];
    RC_Ptr<O_Gob> gob;
    switch (artwork_->kind) {
    case ArtKind::page_border:
        gob = album.pages().PageGetBackgroundGob(item);
        break;
    case ArtKind::photo_frame:
        gob = album.photos().PhotoGetGob(item);
        break;
    case ArtKind::text_frame:
        gob = album.items().TextArtGetGob(item);
        break;
    case ArtKind::count:
        break;
    case ArtKind::clipart: // Upright, however it lies on the page.
        ArtChoice choice = artwork_->GetChoice();
        choice.recoloured &= artwork_->colour != artwork_->base_colour;
        const ici::Root effects = ICI_Hold(L4A_MakeEffectInfoScriptArray(effect_.infos()));
        const auto page = album.items().GetUnreshapedArtScript(choice, ArtKind::clipart, effects);
        return page ? L4A_PageText::FromScript(*page) : std::nullopt;
    }
    if (!gob)
        return std::nullopt;
    std::string text(gob->GenerateScript()->GetText());
    return L4A_PageText{std::move(text), gob->GetDrawnBounds()};
}

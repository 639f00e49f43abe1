#include "albumist/artwork/dialogs/window_delegate.h"

#include "albumist/LustraEffects/Lfx/document.h"
#include "albumist/artwork/dialogs/setting_dialog.h"
#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_doc.h"
#include "albumist/gob/gob.h"

void L4A_LEWndDelegate::SetSelection(std::vector<ici::Root> items, const AO_Artwork& artwork) {
    items_ = std::move(items);
    artwork_ = artwork.Clone();
    infos_.clear();
    const std::string& file = artwork.effect_file;
    LFX_EffectDocument document;
    if (!file.empty() && L4A_ReadEffectFile(file, document)) {
        infos_ = L4A_ReadEffectInfoArray(ICI_Fetch(items_.front(), "lustra_info"_key));
        if (L4A_DescribesEffect(infos_, file))
            infos_.front().file = file;
        else
            infos_ = L4A_ReadUserLayers(document, file);
    }
    const auto selected =
        std::ranges::find_if(infos_, [](const auto& info) { return info.layer.selected; });
    current_ = selected == infos_.end() ? 0 : size_t(selected - infos_.begin());
}

void L4A_LEWndDelegate::EditParticleEffect() {
    const uint32_t opening_colour = artwork_->colour;
    saved_infos_ = infos_;
    is_applied_ = false;
    PAR_SettingDialog dialog(frame_, *this);
    if (dialog.DoModal() == platform::IDOK || !is_applied_)
        return;
    artwork_->colour = opening_colour;
    infos_ = saved_infos_;
    ApplyEffect();
}

L4A_EffectInfo* L4A_LEWndDelegate::GetCurrentInfo() {
    return infos_.empty() ? nullptr : &infos_[current_];
}

void L4A_LEWndDelegate::RestorePlacement() {
    L4A_EffectInfo& info = infos_[current_];
    const L4A_EffectInfo& saved = saved_infos_[current_];
    info.layer = saved.layer;
    for (size_t i = 0; i < info.particles.size(); i++)
        info.particles[i].size_factor = saved.particles[i].size_factor;
}

void L4A_LEWndDelegate::ApplyEffect() {
    is_applied_ = true;
    const ici::Root effects = ICI_Hold(L4A_MakeEffectInfoScriptArray(infos_));
    AO_ArtOrchestrator::Current()->ApplyArtwork(*artwork_, items_, effects, false);
}

std::optional<L4A_LEWndDelegate::Target> L4A_LEWndDelegate::GetTargetScript() const {
    AB_AlbumDoc& album = *GetActiveAlbumDoc();
    const ici::Root& item = items_.front();
    RC_Ptr<O_Gob> gob;
    if (artwork_->kind == ArtKind::page_border)
        gob = album.PageGetBackgroundGob(item);
    else if (artwork_->kind == ArtKind::photo_frame)
        gob = album.PhotoGetGob(item);
    else
        gob = album.TextArtGetGob(item);
    if (!gob)
        return std::nullopt;
    return Target{std::string(gob->GenerateScript()->GetText()), gob->GetBounds()};
}

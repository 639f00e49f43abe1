#include "albumist/shell/panel/artwork_page.h"

#include "albumist/artwork/dialogs/window_delegate.h"
#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/language/panel.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/views/album_view.h"
#include "platform/base/text.h"

using namespace platform;
using namespace panel;

namespace {

struct ArtworkControls {
    unsigned dialog;
    unsigned hint_icon; // These two say what has to be selected first.
    unsigned hint;
    unsigned heading;
    unsigned list;
    unsigned edit_effect;
    int default_picture; // For artwork without a thumbnail; 0 for none.
};

// By kind.
constexpr ArtworkControls artwork_controls[] = {
    {IDD_PAGE_BORDERS_PAGE, IDC_PAGE_FIRST_ICON, IDC_PAGE_FIRST, IDC_PAGE_BORDERS_HEADING,
     IDC_PAGE_BORDERS, IDC_EDIT_BORDER_EFFECT, IDB_DEFAULT_PAGE_BORDER},
    {IDD_PHOTO_FRAMES_PAGE, IDC_PHOTO_FIRST_ICON, IDC_PHOTO_FIRST, IDC_PHOTO_FRAMES_HEADING,
     IDC_PHOTO_FRAMES, IDC_EDIT_FRAME_EFFECT, IDB_DEFAULT_PHOTO_FRAME},
    {IDD_TEXT_FRAMES_PAGE, IDC_TEXT_FIRST_ICON, IDC_TEXT_FIRST, IDC_TEXT_FRAMES_HEADING,
     IDC_TEXT_FRAMES, IDC_EDIT_TEXT_FRAME_EFFECT, IDB_DEFAULT_TEXT_FRAME},
    {IDD_CLIP_ART_PAGE, IDC_PLACE_FIRST_ICON, IDC_PLACE_FIRST, IDC_CLIP_ART_HEADING, IDC_CLIP_ART,
     IDC_EDIT_CLIP_ART_EFFECT, 0},
};
static_assert(std::size(artwork_controls) == static_cast<size_t>(ArtKind::count));

template <size_t kind>
struct ArtworkItems {
    static constexpr ArtworkControls controls = artwork_controls[kind];
    static constexpr PanelItem hint_row[] = {
        {controls.hint_icon, hint_icon, {.top = 3}},
        {controls.hint, label, {6, 3, 0, 3}, 1},
    };
    static constexpr PanelItem all[] = {
        Row(hint_row),
        {controls.heading, label, {.bottom = 3}},
        {controls.list, own, {0, 3, 0, 3}, 1},
        {controls.edit_effect, push, {.top = 6}},
    };
};
constexpr PanelItems artwork_items[] = {ArtworkItems<0>::all, ArtworkItems<1>::all,
                                        ArtworkItems<2>::all, ArtworkItems<3>::all};
static_assert(std::size(artwork_items) == static_cast<size_t>(ArtKind::count));

const ArtworkControls& ControlsOf(ArtKind kind) {
    return artwork_controls[static_cast<size_t>(kind)];
}

// That of the first item whose artwork is on this computer.
RC_Ptr<AO_Artwork> ArtworkWornBy(const ScriptObjects& items, AO_ArtOrchestrator& art) {
    for (const ici::Root& item : items)
        if (RC_Ptr<AO_Artwork> artwork = art.MakeArtwork(item))
            return artwork;
    return nullptr;
}

} // namespace

AB_ArtworkPage::AB_ArtworkPage(ArtKind kind)
    : AB_PanelPage(ControlsOf(kind).dialog, artwork_items[static_cast<size_t>(kind)]), kind_(kind),
      list_(kind, ControlsOf(kind).default_picture) {}

const MessageMap& AB_ArtworkPage::GetMessageMap() const {
    using Page = AB_ArtworkPage;
    static constexpr MessageEntry entries[] = {
        OnControl<&Page::OnArtworkActivated>(VQK_ITEM_CLICKED, IDC_PAGE_BORDERS, IDC_CLIP_ART),
        OnCommand<&Page::OnEditEffect>(IDC_EDIT_BORDER_EFFECT),
        OnCommand<&Page::OnEditEffect>(IDC_EDIT_FRAME_EFFECT),
        OnCommand<&Page::OnEditEffect>(IDC_EDIT_TEXT_FRAME_EFFECT),
        OnCommand<&Page::OnEditEffect>(IDC_EDIT_CLIP_ART_EFFECT),
    };
    static const MessageMap map = {entries, &AB_PanelPage::GetMessageMap()};
    return map;
}

void AB_ArtworkPage::OnControlsBuilt() {
    list_.Init(*this, GetUIFontDesc());
    constexpr Size until_laid_out = {100, 100};
    list_.Create(MakeRect({}, until_laid_out), window(), ControlsOf(kind_).list);
}

// ---- Showing

ScriptObjects AB_ArtworkPage::Selected() const {
    return GetSelectedObjects(*frame().GetAlbumView(), kind_);
}

void AB_ArtworkPage::RefreshArtList(AO_ArtOrchestrator& art) {
    list_.FillList(art);
    const ScriptObjects selected = Selected();
    const bool can_be_added =
        kind_ == ArtKind::clipart && !GetSelectedParents(*frame().GetAlbumView()).empty();
    const bool usable = !selected.empty() || can_be_added;
    const ArtworkControls& controls = ControlsOf(kind_);
    EnableControl(list_, usable);
    ShowControl(Item(controls.hint_icon), !usable);
    ShowControl(Item(controls.hint), !usable);

    const RC_Ptr<AO_Artwork> worn = ArtworkWornBy(selected, art);
    const VQK_CategoryEntry entry =
        worn ? list_.FindItemByData(worn->kit_path) : VQK_CategoryEntry();
    if (entry != list_.GetSelectedItem())
        list_.SelectItem(entry);
    EnableControl(Item(controls.edit_effect),
                  worn && (worn->IsRecolourable() || !worn->effect_file.empty()));
}

// ---- Clicks

void AB_ArtworkPage::OnArtworkActivated() {
    const RC_Ptr<AO_Artwork> artwork = list_.GetSelectedArtwork();
    if (!artwork)
        return;
    ScriptObjects selected = Selected();
    if (selected.empty() && kind_ == ArtKind::clipart)
        return AddClipart(*artwork);
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    // What wears it already keeps the person's colour and pictures.
    std::erase_if(selected, [&](const ici::Root& item) {
        const RC_Ptr<AO_Artwork> worn = art.MakeArtwork(item);
        return worn && EqualNoCase(worn->kit_path, artwork->kit_path) &&
               (worn->colour != artwork->colour || !ICI_Fetch(item, "lustra_info"_key).is_null());
    });
    if (!selected.empty())
        art.ApplyArtwork(*artwork, selected);
}

void AB_ArtworkPage::AddClipart(const AO_Artwork& artwork) {
    AB_AlbumView& view = *frame().GetAlbumView();
    const ScriptObjects parents = GetSelectedParents(view);
    ScriptObjects added;
    if (parents.size() == 1) {
        const UT_Point place = view.GetKeptPlace().value_or(UT_Point{no_position, no_position});
        added.push_back(view.document().items().CreateClipartObject(parents.front(), place.x,
                                                                    place.y, artwork.GetChoice()));
    } else if (!parents.empty()) {
        const ici::Root all =
            view.document().items().AddClipartToItems(parents, artwork.GetChoice());
        for (int index = 0; index < static_cast<int>(all->size()); index++)
            added.push_back(ICI_Hold(ICI_Fetch(all, index)));
    }
    SelectScriptObjects(view, added);
}

void AB_ArtworkPage::OnEditEffect() {
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    const RC_Ptr<AO_Artwork> worn = ArtworkWornBy(Selected(), art);
    if (!worn)
        return;
    L4A_LEWndDelegate delegate(frame().window());
    delegate.SetSelection(Selected(), *worn);
    delegate.EditParticleEffect();
    art.NotifyControlSets();
}

#include "albumist/artwork/orchestrator/art_orchestrator.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/services.h"
#include "albumist/language/panel.h"
#include "platform/base/text.h"
#include "platform/dialogs/resource_module.h"

namespace {

AO_ArtOrchestrator* current_orchestrator = nullptr;

// What the scripts call the things of one kind.
struct KindWords {
    std::string_view cache_type;
    std::string_view item_type;
    std::string_view path_key;
    std::string_view saved_path_key; // Holds the path while the artwork itself is missing.
    std::string_view colour_prefix;
    unsigned none_text;
};

constexpr KindWords kind_words[] = {
    {"page border", "page", "porder_art_path", "save_mode_porder_art_path", "porder_",
     IDS_NO_PAGE_BORDER},
    {"photo frame", "photo", "phrame_art_path", "save_mode_phrame_art_path", "phrame_",
     IDS_NO_PHOTO_FRAME},
    {"text frame", "text", "tframe_art_path", "save_mode_tframe_art_path", "tframe_",
     IDS_NO_TEXT_FRAME},
    {"clipart", "clipart", "art_path", {}, "clipart_", 0},
};
static_assert(std::size(kind_words) == static_cast<size_t>(ArtKind::count));

constexpr std::string_view group_names_key = "group_lang";

const KindWords& WordsOf(ArtKind kind) {
    return kind_words[static_cast<size_t>(kind)];
}

ici::Value Member(const ici::Value& structure, std::string_view key) {
    return structure.is(ici::Kind::Struct) ? Scripting().fetch(structure, key) : ici::Value();
}

std::string TextOrEmpty(const ici::Value& value) {
    return value.is_null() ? std::string() : std::string(ICI_2string(value));
}

// Groups hold their translated names among their artwork.
template <class Action>
void ForEachMember(const ici::Value& structure, Action action) {
    if (!structure.is(ici::Kind::Struct))
        return;
    ici::Value key;
    ici::Value value;
    for (size_t position = 0; Scripting().next(structure, position, key, value);)
        if (!key.is_null() && ICI_2string(key) != group_names_key)
            action(std::string(key.text()), value);
}

ici::Value CachedGroups(ArtKind kind) {
    const auto cache = script::call<ici::Value>("ART_cache_get");
    return Member(Member(cache, "art_type"), WordsOf(kind).cache_type);
}

std::string LocalisedGroupName(const std::string& key, const ici::Value& group) {
    const std::string& language = O_GetServices().language_key;
    const ici::Value name = Member(Member(group, group_names_key), language);
    const bool translated = !language.empty() && name.is(ici::Kind::String) && name.size() > 0;
    return translated ? std::string(name.text()) : key;
}

uint32_t ColourOf(const ici::Value& record, const std::string& prefix) {
    return UT_LabToRGB(ICI_2float(Member(record, prefix + "L")),
                       ICI_2float(Member(record, prefix + "a")),
                       ICI_2float(Member(record, prefix + "b")));
}

void ReadColours(const ici::Value& entry, AO_Artwork& artwork) {
    if (const ici::Value list = Member(entry, "recolour_recommended"); list.is(ici::Kind::Array))
        for (int index = 0; index < static_cast<int>(list.size()); index++)
            artwork.recommended_colours.push_back(ColourOf(ICI_Fetch(list, index), ""));
    const ici::Value base = Member(entry, "recolour_base_Lab");
    if (base.is(ici::Kind::Array) && base.size() == 3)
        artwork.base_colour =
            UT_LabToRGB(ICI_FetchFloat(base, 0), ICI_FetchFloat(base, 1), ICI_FetchFloat(base, 2));
    artwork.colour = artwork.base_colour;
}

} // namespace

AO_ArtOrchestrator::AO_ArtOrchestrator() {
    current_orchestrator = this;
}

AO_ArtOrchestrator::~AO_ArtOrchestrator() {
    if (current_orchestrator == this)
        current_orchestrator = nullptr;
}

AO_ArtOrchestrator* AO_ArtOrchestrator::Current() {
    return current_orchestrator;
}

void AO_ArtOrchestrator::Reload() {
    theme_names_.clear();
    indices_ = {};
    edition_++;
    NotifyControlSets();
}

// ---- Themes

const AO_ArtOrchestrator::Names& AO_ArtOrchestrator::GetThemeNames() {
    if (!theme_names_.empty())
        return theme_names_;
    const auto names = script::call<ici::Value>("ART_themes_get_theme_names");
    for (int index = 0; names.is(ici::Kind::Array) && index < static_cast<int>(names.size());
         index++)
        theme_names_.emplace_back(ICI_2string(ICI_Fetch(names, index)));
    return theme_names_;
}

std::string AO_ArtOrchestrator::GetThemeIconPath(std::string_view name) const {
    const auto key = script::call<ici::Root>("ART_themes_key_from_localised", name);
    return script::call<std::string>("ART_themes_get_theme_icon_path", key);
}

std::string AO_ArtOrchestrator::ReadThemeFromAlbum() const {
    AB_AlbumDoc* album = GetActiveAlbumDoc();
    return album && !album->album().is_null() ? album->GetCurrentThemeName() : std::string();
}

void AO_ArtOrchestrator::SetTheme(std::string_view name, bool affects_layout,
                                  bool keep_manual_changes) {
    if (AB_AlbumDoc* album = GetActiveAlbumDoc())
        album->SetCurrentTheme(name, affects_layout, keep_manual_changes);
    NotifyControlSets();
}

// ---- The index

void AO_ArtOrchestrator::Index::Add(const Place& place, std::string_view path) {
    if (!names.contains(place.group))
        groups.push_back(place.group);
    if (by_name.try_emplace({place.group, place.name}, place).second)
        names[place.group].push_back(place.name);
    by_path.try_emplace(platform::LowerCase(path), place);
}

const AO_ArtOrchestrator::Index& AO_ArtOrchestrator::EnsureGroups(ArtKind kind) {
    std::optional<Index>& kept = indices_[static_cast<size_t>(kind)];
    if (kept)
        return *kept;
    Index index;
    ForEachMember(CachedGroups(kind), [&](const std::string& key, const ici::Value& group) {
        const std::string shown = LocalisedGroupName(key, group);
        ForEachMember(group, [&](const std::string& name, const ici::Value& entry) {
            index.Add({shown, name, key}, ICI_2string(Member(entry, "kit_file")));
        });
    });
    if (const unsigned none_text = WordsOf(kind).none_text) {
        const std::string none = platform::LoadText(none_text);
        index.Add({none, none, {}}, "");
    }
    return kept.emplace(std::move(index));
}

RC_Ptr<AO_Artwork> AO_ArtOrchestrator::ReadArtwork(ArtKind kind, const Place& place) {
    auto artwork = RC_Make<AO_Artwork>();
    artwork->kind = kind;
    artwork->group = place.group;
    artwork->name = place.name;
    if (!place.group_key)
        return artwork;
    const ici::Value entry = Member(Member(CachedGroups(kind), *place.group_key), place.name);
    if (entry.is_null()) // The cache was rebuilt without it.
        return nullptr;
    artwork->kit_path = ICI_2string(Member(entry, "kit_file"));
    artwork->effect_file = TextOrEmpty(Member(entry, "lustra_file"));
    ReadColours(entry, *artwork);
    artwork->thumbnail_path = script::call<std::string>(
        "ART_cache_get_art_thumbnail", artwork->kit_path, WordsOf(kind).cache_type);
    return artwork;
}

// ---- Artwork

const AO_ArtOrchestrator::Names& AO_ArtOrchestrator::GetArtworkNames(ArtKind kind) {
    return EnsureGroups(kind).groups;
}

const AO_ArtOrchestrator::Names& AO_ArtOrchestrator::FindArtworkEntry(ArtKind kind,
                                                                      std::string_view group) {
    static const Names no_names;
    const Index& index = EnsureGroups(kind);
    const auto found = index.names.find(group);
    return found == index.names.end() ? no_names : found->second;
}

RC_Ptr<AO_Artwork> AO_ArtOrchestrator::GetArtwork(ArtKind kind, std::string_view group,
                                                  std::string_view name) {
    const Index& index = EnsureGroups(kind);
    const auto found = index.by_name.find({std::string(group), std::string(name)});
    return found == index.by_name.end() ? nullptr : ReadArtwork(kind, found->second);
}

RC_Ptr<AO_Artwork> AO_ArtOrchestrator::GetCurrentArtwork(ArtKind kind) {
    const Names& groups = GetArtworkNames(kind);
    if (groups.empty())
        return nullptr;
    return GetArtwork(kind, groups.front(), FindArtworkEntry(kind, groups.front()).front());
}

RC_Ptr<AO_Artwork> AO_ArtOrchestrator::FindArtworkByPath(ArtKind kind, std::string_view path) {
    const Index& index = EnsureGroups(kind);
    const auto found = index.by_path.find(platform::LowerCase(path));
    return found == index.by_path.end() ? nullptr : ReadArtwork(kind, found->second);
}

RC_Ptr<AO_Artwork> AO_ArtOrchestrator::MakeArtwork(const ici::Value& item) {
    const std::string_view type = ICI_2string(Member(item, "type"));
    const KindWords* words = std::ranges::find(kind_words, type, &KindWords::item_type);
    if (words == std::end(kind_words))
        return nullptr;
    ici::Value worn = Member(item, words->path_key);
    if (worn.is_null() && !words->saved_path_key.empty())
        worn = Member(item, words->saved_path_key);
    const std::string path = TextOrEmpty(worn);

    RC_Ptr<AO_Artwork> artwork = FindArtworkByPath(static_cast<ArtKind>(words - kind_words), path);
    if (!artwork)
        return nullptr;
    artwork->kit_path = path;
    if (const std::string prefix(words->colour_prefix); !Member(item, prefix + "L").is_null())
        artwork->colour = ColourOf(item, prefix);
    return artwork;
}

void AO_ArtOrchestrator::ApplyArtwork(const AO_Artwork& artwork, std::span<const ici::Root> items,
                                      const ici::Value& effects, bool notify) {
    AB_AlbumDoc* album = GetActiveAlbumDoc();
    if (!album)
        return;
    switch (artwork.kind) {
    case ArtKind::page_border:
        album->items().SetPageBorders(artwork.GetChoice(), items, effects);
        break;
    case ArtKind::photo_frame:
        album->items().SetPhotoFrames(artwork.GetChoice(), items, effects);
        break;
    case ArtKind::text_frame:
        album->items().SetTextFrames(artwork.GetChoice(), items, effects);
        break;
    case ArtKind::clipart:
        album->items().SetClipartArt(artwork.GetChoice(), items, effects);
        break;
    case ArtKind::count:
        break;
    }
    album->Checkpoint();
    if (notify)
        NotifyControlSets();
}

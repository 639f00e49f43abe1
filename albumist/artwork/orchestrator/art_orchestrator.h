// The themes and the artwork that a person can choose from, and the way of a choice into the album.
// The application has one for all its life. Its control sets are told after each change.
//
//     for (const std::string& group : art.GetArtworkNames(ArtKind::photo_frame))
//         for (const std::string& name : art.FindArtworkEntry(ArtKind::photo_frame, group))
//             art.ApplyArtwork(*art.GetArtwork(ArtKind::photo_frame, group, name), photos);
//
// The art cache is read when a kind is first asked for. Every artwork that is handed out is new and
// the caller's to change. A damaged cache throws.
#pragma once

#include <array>
#include <map>
#include <optional>
#include <span>

#include "albumist/artwork/orchestrator/artwork.h"
#include "albumist/settings/control_set.h"

class AO_ArtOrchestrator : public STG_Orchestrator {
public:
    using Names = std::vector<std::string>;

    AO_ArtOrchestrator();
    ~AO_ArtOrchestrator() override;
    AO_ArtOrchestrator(const AO_ArtOrchestrator&) = delete;
    AO_ArtOrchestrator& operator=(const AO_ArtOrchestrator&) = delete;
    static AO_ArtOrchestrator* Current(); // Null while there is none.

    // After the art cache was rebuilt. Whoever keeps lists sees it by another edition.
    void Reload();
    int edition() const { return edition_; }

    // ---- Themes, by their names in the person's language

    const Names& GetThemeNames();
    std::string GetThemeIconPath(std::string_view name) const; // Empty for none.
    std::string ReadThemeFromAlbum() const;                    // Empty without an album.
    void SetTheme(std::string_view name, bool affects_layout, bool keep_manual_changes);

    // ---- Artwork; null when there is none such

    // The groups of a kind. Except for clip art the last one holds only "no border" or "no frame".
    const Names& GetArtworkNames(ArtKind kind);
    const Names& FindArtworkEntry(ArtKind kind, std::string_view group); // The names in a group.
    RC_Ptr<AO_Artwork> GetArtwork(ArtKind kind, std::string_view group, std::string_view name);
    RC_Ptr<AO_Artwork> GetCurrentArtwork(ArtKind kind); // The first that is listed.
    RC_Ptr<AO_Artwork> FindArtworkByPath(ArtKind kind, std::string_view path); // Without case.
    // What a page, a photo, a text or clip art of the album wears, in the colour it has there.
    RC_Ptr<AO_Artwork> MakeArtwork(const ici::Value& item);

    // One undo step. `effects` are the person's changes to its decorative effect.
    void ApplyArtwork(const AO_Artwork& artwork, std::span<const ici::Root> items,
                      const ici::Value& effects = {}, bool notify = true);

private:
    // Where an artwork stands in the cache.
    struct Place {
        std::string group;
        std::string name;
        std::optional<std::string> group_key; // None for "no border" and "no frame".
    };
    struct Index {
        Names groups;
        std::map<std::string, Names, std::less<>> names; // By group.
        std::map<std::pair<std::string, std::string>, Place> by_name;
        std::map<std::string, Place> by_path; // In small letters.

        void Add(const Place& place, std::string_view path);
    };

    const Index& EnsureGroups(ArtKind kind);
    static RC_Ptr<AO_Artwork> ReadArtwork(ArtKind kind, const Place& place);

    Names theme_names_;
    std::array<std::optional<Index>, 4> indices_; // By kind.
    int edition_ = 1;
};

// Texts, clip art, and the artwork that pages, photos and texts wear.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "albumist/document/album_records.h"
#include "albumist/foundation/geometry.h"
#include "albumist/foundation/reference.h"

class AB_AlbumDoc;
class O_Gob;

class AB_AlbumItems {
public:
    using Item = const ici::Value&;
    using Items = std::span<const ici::Root>;

    explicit AB_AlbumItems(AB_AlbumDoc& document) : document_(document) {}

    // ---- Texts and clip art. Their parent is a page or a photo; none is the first page.

    ici::Root CreateTextObject(Item parent, double x = no_position, double y = no_position);
    // Both checkpoint. The second answers an array.
    ici::Root CreateClipartObject(Item parent, double x, double y, const ArtChoice& art);
    ici::Root AddClipartToItems(Items parents, const ArtChoice& art);

    double TextArtGetRotation(Item item);
    ici::Root TextArtGetScriptGob(Item item);
    RC_Ptr<O_Gob> TextArtGetGob(Item item);
    ici::Root TextArtGetUnitSquareMatrix(Item item);
    ici::Root TextArtGetHotspot(Item item);
    void TextArtRemove(Item item);
    void TextArtUnrotate(Item item);
    void TextArtUserTransform(Item item, const UT_Matrix& matrix, bool translated, bool scaled,
                              bool rotated, Item to_parent = {});
    void ClipartFlipTopBottom(Item item);
    void ClipartFlipLeftRight(Item item);
    AlbumTextInfo TextGetTextInfo(Item text);
    void TextSetText(Item text, const AlbumTextEdit& edit); // Leaves a pending change.
    void RemoveEmptyTexts(Items texts);                     // Those of them that have no words.

    // ---- Artwork. `effects` are the parameters of its decorative effects.

    void SetPageBorders(const ArtChoice& art, Items pages, Item effects = {});
    void SetPhotoFrames(const ArtChoice& art, Items photos, Item effects = {});
    void SetTextFrames(const ArtChoice& art, Items texts, Item effects = {});
    void SetClipartArt(const ArtChoice& art, Items clipart, Item effects = {});
    RC_Ptr<O_Gob> GetTextFrameGob(std::string_view art_path);

    // Page descriptions of artwork for the composition library.
    // [xmin, ymin, xmax, ymax, text]; none after a failure, which has been told.
    std::optional<ici::Root> GetUnreshapedArtScript(const ArtChoice& art, ArtKind kind,
                                                    Item effects = {});
    ici::Root ClipartToImageScript(const ArtChoice& art, std::string_view image_path,
                                   double resolution);

private:
    ici::Value ParentOrFirstPage(Item parent);

    AB_AlbumDoc& document_;
};

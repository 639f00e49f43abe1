// The document's texts, clip art and artwork, and the page descriptions that it writes.
#include "albumist/document/album_items.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/script_arguments.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/reporting.h"

namespace {

uint32_t ColourOfKeys(const ici::Value& record, const ici::Value& L, const ici::Value& a,
                      const ici::Value& b) {
    return UT_LabToRGB(ICI_FetchFloat(record, L), ICI_FetchFloat(record, a),
                       ICI_FetchFloat(record, b));
}

ici::Root MakeClipart(const ici::Value& album, const ici::Value& parent, double x, double y,
                      const ArtChoice& art) {
    const auto [L, a, b] = UT_RGBToLab(art.colour);
    return script::call<ici::Root>("ALB_create_clipart_object_with_Lab", album, parent, art.path, x,
                                   y, art.recoloured, L, a, b);
}

void ApplyArtwork(std::string_view function, const ici::Value& album, const ArtChoice& art,
                  AB_AlbumDoc::Items owners, const ici::Value& effects) {
    constexpr bool user_applied = true;
    const auto [L, a, b] = UT_RGBToLab(art.colour);
    script::call(function, album, art.path, art.recoloured, L, a, b, ScriptArrayOf(owners), effects,
                 user_applied);
}

std::string_view NameOfArtKind(ArtKind kind) {
    constexpr std::string_view names[] = {"page border", "photo frame", "text frame", "clipart"};
    static_assert(std::size(names) == static_cast<size_t>(ArtKind::count));
    return names[static_cast<size_t>(kind)];
}

} // namespace

// ---- New ones

ici::Value AB_AlbumItems::ParentOrFirstPage(Item parent) {
    return parent.is_null() ? ICI_Fetch(ICI_Fetch(document_.album(), "pages"_key), 0) : parent;
}

ici::Root AB_AlbumItems::CreateTextObject(Item parent, double x, double y) {
    constexpr int free_text = 0;
    return script::call<ici::Root>("ALB_create_text_object", document_.album(),
                                   ParentOrFirstPage(parent), x, y, free_text);
}

ici::Root AB_AlbumItems::CreateClipartObject(Item parent, double x, double y,
                                             const ArtChoice& art) {
    ici::Root item = MakeClipart(document_.album(), ParentOrFirstPage(parent), x, y, art);
    document_.Checkpoint();
    return item;
}

ici::Root AB_AlbumItems::AddClipartToItems(Items parents, const ArtChoice& art) {
    ici::Root items = ICI_Hold(Scripting().make_array());
    for (const ici::Root& parent : parents)
        Scripting().push(items,
                         MakeClipart(document_.album(), parent, no_position, no_position, art));
    document_.Checkpoint();
    return items;
}

// ---- What both can do

double AB_AlbumItems::TextArtGetRotation(Item item) {
    if (!HasItemType(item, "text"_key) && !HasItemType(item, "clipart"_key))
        return 0;
    return script::method<double>(item, "TA_get_rotation");
}

ici::Root AB_AlbumItems::TextArtGetScriptGob(Item item) {
    return script::method<ici::Root>(item, "TA_get_igob");
}

RC_Ptr<O_Gob> AB_AlbumItems::TextArtGetGob(Item item) {
    return GobOf(script::method<ici::Value>(item, "TA_get_ogob"));
}

ici::Root AB_AlbumItems::TextArtGetUnitSquareMatrix(Item item) {
    return script::method<ici::Root>(item, "TA_get_usqmx");
}

ici::Root AB_AlbumItems::TextArtGetHotspot(Item item) {
    return script::method<ici::Root>(item, "TA_get_hotspot");
}

void AB_AlbumItems::TextArtRemove(Item item) {
    script::method(item, "TA_remove");
}

void AB_AlbumItems::TextArtUnrotate(Item item) {
    script::method(item, "TA_unrotate");
}

void AB_AlbumItems::TextArtUserTransform(Item item, const UT_Matrix& matrix, bool translated,
                                         bool scaled, bool rotated, Item to_parent) {
    script::method(item, "TA_user_transform", matrix, translated, scaled, rotated, to_parent);
}

// ---- What one of them can

void AB_AlbumItems::ClipartFlipTopBottom(Item item) {
    script::method(item, "CL_flip", "topbottom"_key);
}

void AB_AlbumItems::ClipartFlipLeftRight(Item item) {
    script::method(item, "CL_flip", "leftright"_key);
}

AlbumTextInfo AB_AlbumItems::TextGetTextInfo(Item text) {
    const auto info = script::method<ici::Value>(text, "TX_get_text_info");
    return {.rtf = std::string(ICI_2string(ICI_Fetch(info, "rtf"_key))),
            .colour = ColourOfKeys(info, "L"_key, "a"_key, "b"_key),
            .default_colour = ColourOfKeys(info, "def_L"_key, "def_a"_key, "def_b"_key),
            .width = ICI_FetchFloat(info, "width_mm"_key),
            .user_colour = ICI_FetchInt(info, "user_Lab"_key) != 0,
            .is_empty = ICI_FetchFlag(info, "is_empty"_key),
            .is_placeholder = ICI_FetchFlag(info, "is_placeholder"_key),
            .effect = ICI_Hold(ICI_Fetch(info, "lustra_txt_info"_key))};
}

void AB_AlbumItems::TextSetText(Item text, const AlbumTextEdit& edit) {
    if (!HasItemType(text, "text"_key))
        ThrowAppError("TextSetText: the item is not a text");
    const auto [L, a, b] = UT_RGBToLab(edit.colour);
    const auto font = script::call<ici::Root>("struct", "family", edit.family, "charset",
                                              edit.charset, "face", edit.face, "bold", edit.bold,
                                              "italic", edit.italic, "underline", edit.underline);
    script::method(text, "TX_set_text", edit.rtf, edit.text, edit.width, L, a, b, edit.was_resized,
                   edit.user_colour, font, edit.point_size, edit.effect, edit.is_placeholder);
    document_.SetPendingChange();
}

void AB_AlbumItems::RemoveEmptyTexts(Items texts) {
    if (script::call<bool>("ALB_remove_empty_texts", document_.album(), ScriptArrayOf(texts)))
        document_.RefreshViews();
}

// ---- Artwork

void AB_AlbumItems::SetPageBorders(const ArtChoice& art, Items pages, Item effects) {
    ApplyArtwork("ALB_set_porders", document_.album(), art, pages, effects);
}

void AB_AlbumItems::SetPhotoFrames(const ArtChoice& art, Items photos, Item effects) {
    ApplyArtwork("ALB_set_phrames_with_Lab", document_.album(), art, photos, effects);
}

void AB_AlbumItems::SetTextFrames(const ArtChoice& art, Items texts, Item effects) {
    ApplyArtwork("ALB_set_textframes", document_.album(), art, texts, effects);
}

void AB_AlbumItems::SetClipartArt(const ArtChoice& art, Items clipart, Item effects) {
    const auto [L, a, b] = UT_RGBToLab(art.colour);
    script::call("ALB_set_clipart_with_Lab", document_.album(), art.path, art.recoloured, L, a, b,
                 ScriptArrayOf(clipart), effects);
}

RC_Ptr<O_Gob> AB_AlbumItems::GetTextFrameGob(std::string_view art_path) {
    return GobOf(script::call<ici::Value>("ART_get_art_ogob", document_.album(), art_path,
                                          NameOfArtKind(ArtKind::text_frame)));
}

// ---- Page descriptions

std::optional<ici::Root> AB_AlbumItems::GetUnreshapedArtScript(const ArtChoice& art, ArtKind kind,
                                                               Item effects) {
    const UT_Lab colour = UT_RGBToLab(art.colour);
    std::optional<ici::Root> text;
    ReportFailureOf([&] {
        text = script::call<ici::Root>("ART_get_unreshaped_art_script", document_.album(), art.path,
                                       NameOfArtKind(kind), art.recoloured, colour.L, colour.a,
                                       colour.b, effects);
    });
    return text;
}

ici::Root AB_AlbumItems::ClipartToImageScript(const ArtChoice& art, std::string_view image_path,
                                              double resolution) {
    const auto [L, a, b] = UT_RGBToLab(art.colour);
    return script::call<ici::Root>("PAR_clipart2image_script", document_.album(), art.path,
                                   image_path, resolution, art.recoloured, L, a, b);
}

#include "albumist/gob/description.h"

#include <algorithm>
#include <cmath>

#include "albumist/foundation/script_call.h"
#include "albumist/gob/adjustment_gob.h"
#include "albumist/gob/group_gob.h"
#include "albumist/gob/image_gob.h"
#include "albumist/gob/shape_gob.h"
#include "albumist/gob/text_gob.h"

double description::Finite(double number) {
    if (!std::isfinite(number))
        ThrowGobError("A number of the artwork is not finite.");
    return number;
}

UT_Matrix description::Matrix(const ici::Value& structure) {
    const UT_Matrix matrix = UT_Matrix::FromScript(structure);
    std::ranges::for_each(matrix.GetElements(), Finite);
    return matrix;
}

ici::Value description::Array(const ici::Value& structure, const ici::Value& key,
                              const char* refusal) {
    const ici::Value array = ICI_Fetch(structure, key);
    if (!array.is(ici::Kind::Array))
        ThrowGobError("%s", refusal);
    return array;
}

std::optional<int> description::FindWord(const ici::Value& value,
                                         std::span<const std::string_view> words) {
    if (!value.is(ici::Kind::String))
        return {};
    const auto found = std::ranges::find(words, value.text());
    if (found == words.end())
        return {};
    return static_cast<int>(found - words.begin());
}

// ---- Art settings

namespace {

// A setting whose first value is the one that it has when it is not given.
template <class Enumeration, size_t size>
Enumeration ReadSetting(const ici::Value& value, const std::string_view (&other_values)[size],
                        const char* refusal) {
    return value.is_null() ? Enumeration()
                           : description::Choose<Enumeration, 1>(value, other_values, refusal);
}

int ReadAnchor(const ici::Value& value, O_ReshapeRules rules) {
    static constexpr std::string_view anchors[] = {"top_left",    "top_centre",    "top_right",
                                                   "centre_left", "centre",        "centre_right",
                                                   "bottom_left", "bottom_centre", "bottom_right"};
    if (!value.is_null())
        return description::FindWord(value, anchors).value_or(O_ReshapeSettings::centre);
    const auto third = [](O_ReshapeRule rule) {
        if (rule == O_ReshapeRule::left_or_top)
            return 0;
        return rule == O_ReshapeRule::right_or_bottom ? 2 : 1;
    };
    return third(rules.vertical) * 3 + third(rules.horizontal);
}

O_ReshapeSettings ReadReshapeSettings(const ici::Value& settings) {
    static constexpr std::string_view horizontal[] = {"stretch", "outer", "inner", "left/bottom",
                                                      "right/top"};
    static constexpr std::string_view vertical[] = {"stretch", "outer", "inner", "right/top",
                                                    "left/bottom"};
    static constexpr std::string_view restrictions[] = {"by bounds", "aspect grow", "aspect shrink",
                                                        "aspect average"};
    O_ReshapeSettings reshape;
    reshape.rules.horizontal = ReadSetting<O_ReshapeRule>(
        ICI_Fetch(settings, "hmap"_key), horizontal, "Unknown horizontal reshape rule.\n");
    reshape.rules.vertical = ReadSetting<O_ReshapeRule>(ICI_Fetch(settings, "vmap"_key), vertical,
                                                        "Unknown vertical reshape rule.\n");
    reshape.restriction = ReadSetting<O_ReshapeRestriction>(
        ICI_Fetch(settings, "map_restrict"_key), restrictions, "Unknown reshape restriction.\n");
    reshape.anchor = ReadAnchor(ICI_Fetch(settings, "aspect_anchor"_key), reshape.rules);
    return reshape;
}

} // namespace

O_ArtSettings O_ArtSettings::FromScript(const ici::Value& settings) {
    static constexpr std::string_view recolourings[] = {"recolourable", "exclude"};
    O_ArtSettings read;
    if (settings.is_null())
        return read;
    read.reshape = ReadReshapeSettings(settings);
    read.recolouring = ReadSetting<Recolouring>(ICI_Fetch(settings, "recolouring"_key),
                                                recolourings, "Unknown recolouring setting.\n");
    const auto marked = [&](const ici::Value& key) { return ICI_Fetch(settings, key).is_true(); };
    read.roles[lustra_node] = marked("lustra"_key);
    read.roles[user_text] = marked("user_text"_key);
    read.roles[user_photo] = marked("image_type"_key);
    read.roles[autolayout_area] = marked("autolayout_area"_key);
    read.roles[hotspot] = marked("hotspot"_key);
    read.roles[thumb_region] = marked("thumb_region"_key);
    read.roles[bounding_box] = marked("bounding_box"_key);
    return read;
}

// ---- Trees

namespace {

// Both are far beyond what an artwork needs. The depth also ends a tile that is made of itself.
constexpr int deepest_tree = 200;
constexpr size_t most_things_in_a_kit = 500'000;
constexpr size_t characters_in_a_thing = 16;
constexpr size_t things_in_a_gob = 4;

RC_Ptr<O_Gob> ReadGobOfItsKind(const ici::Value& structure, O_KitReader& reader) {
    using description::IsWord;
    const ici::Value what = ICI_Fetch(structure, "what"_key);
    if (IsWord(what, "group"))
        return O_GroupGob::FromScript(structure, reader);
    if (IsWord(what, "coladj"))
        return O_AdjustmentGob::FromScript(structure, reader);
    if (IsWord(what, "shape"))
        return O_ShapeGob::FromScript(structure, reader);
    if (IsWord(what, "rtf"))
        return O_RTFGob::FromScript(structure, reader);
    if (IsWord(what, "image"))
        return O_ImageGob::FromScript(structure, reader);
    ThrowGobError("Gob is not of known type.\n");
}

} // namespace

RC_Ptr<O_Gob> O_KitReader::ReadGob(const ici::Value& structure, O_CompositeGob* parent) {
    if (depth_ == deepest_tree)
        ThrowGobError("The artwork is nested too deeply.");
    Spend(things_in_a_gob);
    depth_++; // A failure ends the whole reading, so nothing has to put this back.
    RC_Ptr<O_Gob> gob = ReadGobOfItsKind(structure, *this);
    depth_--;
    gob->SetArtSettings(O_ArtSettings::FromScript(ICI_Fetch(structure, "ab_art"_key)));
    gob->SetParent(parent);
    return gob;
}

std::string O_KitReader::MovedPath(const ici::Value& name) {
    const ici::Value written_at = ICI_Fetch(document_, "fname"_key);
    return Text(script::call<ici::Value>("fix_moved_path", written_at, path_, name));
}

std::string O_KitReader::Text(const ici::Value& value) {
    const std::string_view text = ICI_2string(value);
    Spend(text.size() / characters_in_a_thing);
    return std::string(text);
}

void O_KitReader::Spend(size_t things) {
    spent_ += things;
    if (spent_ > most_things_in_a_kit)
        ThrowGobError("The artwork is too large.");
}

RC_Ptr<O_Gob> O_Gob::FromScript(const ici::Value& structure, const ici::Value& document,
                                const ici::Value& path, O_CompositeGob* parent) {
    const ici::Root kept = ICI_Hold(structure); // Scripts run while it is read.
    RC_Ptr<O_Gob> gob = O_KitReader(document, path).ReadGob(structure, nullptr);
    if (parent)
        parent->Watch(*gob);
    return gob;
}

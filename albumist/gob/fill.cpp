#include "albumist/gob/fill.h"

#include "albumist/gob/call_cache.h"
#include "albumist/gob/description.h"
#include "albumist/gob/drawable_gob.h"

namespace {

void EmitFillRule(O_GCCallCache& out, O_Fill::Rule rule) {
    static constexpr std::string_view names[] = {"odd_even", "nonzero_winding", "winding_counting"};
    static_assert(std::size(names) == static_cast<size_t>(O_Fill::Rule::count));
    out.SetDrawStyle(names[static_cast<size_t>(rule)]);
    out.SetFontDrawStyle(true);
}

RC_Ptr<O_Fill> ReadEdgeBlendFill(const ici::Value& structure, bool back_to_the_first) {
    const ici::Value numbers =
        description::Array(structure, "flabo"_key, "Edge blend fill colour array is invalid.");
    std::vector<O_LaboColour> colours;
    for (size_t i = 0; i < O_LaboColour::CountInKit(numbers); i++)
        colours.push_back(O_LaboColour::FromKit(numbers, i));
    if (back_to_the_first && !colours.empty())
        colours.push_back(colours.front());
    return RC_Make<O_EdgeBlendFill>(std::move(colours));
}

// Artwork that several fills use stands once in the kit, under a name.
ici::Value FindMasterObject(const ici::Value& reference, O_KitReader& reader) {
    const ici::Value masters = description::Array(reader.document(), "master_objects"_key,
                                                  "Tiling fill master objects array is invalid.");
    const ici::Value name = ICI_Fetch(reference, "reference_of"_key);
    reader.Spend(masters.size());
    for (size_t i = masters.size(); i-- > 0;)
        if (ici::same(ICI_Fetch(masters.at(i), "referenced_name"_key), name))
            return masters.at(i);
    ThrowGobError("Couldn't find referenced gob");
}

RC_Ptr<O_Fill> ReadTilingFill(const ici::Value& structure, O_KitReader& reader) {
    const ici::Value gobs = ICI_Fetch(ICI_Fetch(structure, "fill_ptn"_key), "gobs"_key);
    if (!gobs.is(ici::Kind::Array) || gobs.size() == 0)
        ThrowGobError("Tiling fill gobs array is invalid.");
    ici::Value artwork = gobs.at(0);
    if (description::IsWord(ICI_Fetch(artwork, "what"_key), "reference"))
        artwork = FindMasterObject(artwork, reader);
    return RC_Make<O_TilingFill>(O_TileGob::FromScript(artwork, reader));
}

RC_Ptr<O_Fill> ReadFillOfItsKind(const ici::Value& structure, O_KitReader& reader) {
    using description::IsWord;
    const ici::Value kind = ICI_Fetch(structure, "fill"_key);
    const ici::Value colours = ICI_Fetch(structure, "flabo"_key);
    reader.Spend(O_LaboColour::CountInKit(colours));
    if (IsWord(kind, "flat"))
        return O_FlatFill::FromColour(O_LaboColour::FromKit(
            description::Array(structure, "flabo"_key, "Flat fill colour array is invalid.")));
    if (IsWord(kind, "ablend"))
        return RC_Make<O_LinearBlendFill>(
            O_ColourBlend::FromScript(colours, ICI_Fetch(structure, "points"_key)));
    if (IsWord(kind, "eblend") || IsWord(kind, "eblend_aba"))
        return ReadEdgeBlendFill(structure, IsWord(kind, "eblend_aba"));
    if (IsWord(kind, "pattern"))
        return ReadTilingFill(structure, reader);
    ThrowGobError("Unknown fill type.\n");
}

} // namespace

RC_Ptr<O_Fill> O_Fill::FromScript(const ici::Value& structure, O_KitReader& reader) {
    static constexpr std::string_view rules[] = {"oe", "nzw", "wc"};
    RC_Ptr<O_Fill> fill = ReadFillOfItsKind(structure, reader);
    fill->SetFillRule(description::FindNamed<Rule>(ICI_Fetch(structure, "fstyle"_key), rules)
                          .value_or(Rule::odd_even));
    return fill;
}

void O_Fill::SetFillRule(Rule rule) {
    rule_ = rule;
    TellOwner();
}

RC_Ptr<O_Fill> O_Fill::CloneFor(O_DrawEffect* owner) const {
    RC_Ptr<O_Fill> copy = Clone();
    copy->SetOwner(owner);
    return copy;
}

void O_Fill::EmitRule(O_GCCallCache& out) const {
    EmitFillRule(out, rule_);
}

void O_Fill::EmitMask(O_GCCallCache& out, O_Slot result, O_Slot path, const O_Fill* fill) {
    EmitFillRule(out, fill ? fill->rule_ : Rule::odd_even);
    out.SetPaint({});
    out.Write(result, " = draw(", path, ");\n");
}

// ---- One colour

RC_Ptr<O_FlatFill> O_FlatFill::FromColour(const O_LaboColour& colour) {
    return RC_Make<O_FlatFill>(colour);
}

void O_FlatFill::ApplyColourDiff(const O_ColourDiff& difference, bool apply) {
    if (apply)
        colour_ = difference.Apply(colour_);
}

void O_FlatFill::EmitStateForPath(O_GCCallCache& out) const {
    EmitRule(out);
    out.SetPaint(colour_);
}

void O_FlatFill::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    EmitStateForPath(out);
    out.Write(painting.result, " = draw(", painting.path, ");\n");
}

// ---- Blends

void O_LinearBlendFill::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    EmitRule(out);
    blend().EmitScript(out, painting);
}

void O_EdgeBlendFill::ApplyColourDiff(const O_ColourDiff& difference, bool apply) {
    if (apply)
        for (O_LaboColour& colour : colours_)
            colour = difference.Apply(colour);
}

void O_EdgeBlendFill::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    EmitRule(out);
    const std::span<const O_Edge> edges = painting.drawable.GetEdgesOrNone();
    if (colours_.empty() || edges.size() < 2)
        return out.Write(painting.result, " = ng;\n");
    const auto set_colours = [&](size_t i) {
        out.SetPaintPair(colours_[i % colours_.size()], colours_[(i + 1) % colours_.size()]);
    };
    if (edges.size() == 2) {
        set_colours(0);
        return out.Write(painting.result, " = draw(", painting.path, ");\n");
    }
    for (size_t i = 0; i + 1 < edges.size(); i++) {
        edges[i].EmitPath(out);
        edges[i + 1].EmitPath(out);
        out.Write(painting.scratch, " = path();\n");
        set_colours(i);
        out.Write(painting.result, i == 0 ? " =" : " plusc=", " draw(", painting.scratch, ");\n");
    }
}

// ---- Tiles

O_TilingFill::O_TilingFill(RC_Ptr<O_TileGob> tile) : tile_(std::move(tile)) {
    tile_->SetOwner(this);
}

O_TilingFill::O_TilingFill(const O_TilingFill& other)
    : O_Fill(other), tile_(other.tile_->CloneForOwner(this)) {}

O_TilingFill::~O_TilingFill() {
    tile_->SetOwner(nullptr);
}

void O_TilingFill::Transform(const UT_Matrix& matrix) {
    const UT_Matrix::Parts parts = matrix.Decompose();
    tile_->TransformForOwner(UT_Matrix::Scale(parts.x_scale, parts.y_scale));
}

void O_TilingFill::ApplyColourDiff(const O_ColourDiff& difference, bool apply) {
    tile_->ApplyColourDiff(difference, apply);
}

void O_TilingFill::ReportSpecialNodes(O_ArtGob& artwork, bool declare) {
    tile_->ReportSpecialNodes(artwork, declare);
}

void O_TilingFill::EmitScript(O_GCCallCache& out, const O_Painting& painting) const {
    const UT_Rect tile = tile_->GetBoundsUnder({});
    const UT_Point centre = painting.drawable.GetBoundsUnder({}).Centre();
    // A tile is drawn with a state of its own, and the page's state comes back after it.
    const auto start_afresh = [&] {
        out.Reset();
        out.SetColourSpace("Lab");
    };
    out.Write("new_tile(", tile.Width(), ", ", tile.Height(), ");\n");
    start_afresh();
    out.Write("translate(", -tile.xmin, ", ", -tile.ymin, ");\n");
    tile_->EmitScript(out, painting.scratch);
    out.Write("auto tile;\ntranslate(", tile.xmin, ", ", tile.ymin, ");\n");
    out.Write("tile = render_tile(", painting.scratch, ");\n");
    start_afresh();
    out.Write(painting.scratch, "=NULL;\n");

    out.SetTileColour("tile", {centre.x - tile.Width() / 2, centre.y - tile.Height() / 2});
    EmitRule(out);
    out.Write(painting.result, " = draw(", painting.path, ");\n");
    out.SetPaint({{100, 0, 0}, 1}); // What comes next must not inherit the tile.
}

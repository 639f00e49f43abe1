#include "albumist/gob/art_gob.h"

#include "albumist/gob/description.h"
#include "albumist/gob/frame_gobs.h"

void O_SpecialNode::Declare(const O_Gob& artwork, O_Gob& node, bool declare, const char* refusal) {
    if (declare && node_ && node_ != &node)
        ThrowGobError("%s", refusal);
    if (!declare && node_ != &node)
        return;
    node_ = declare ? &node : nullptr;
    kept_ = node_ == &artwork ? nullptr : node_;
}

// ---- Reading

namespace {

RC_Ptr<O_ArtGob> MakeArtworkOfType(const ici::Value& type) {
    using description::IsWord;
    if (IsWord(type, "page border"))
        return RC_Make<O_PageBorderGob>();
    if (IsWord(type, "photo frame"))
        return RC_Make<O_PhotoFrameGob>();
    if (IsWord(type, "text frame"))
        return RC_Make<O_TextFrameGob>();
    if (IsWord(type, "clipart"))
        return RC_Make<O_ClipartGob>();
    ThrowGobError("Uknown artwork type\n");
}

ici::Value GroupNameIn(const ici::Value& settings) {
    const std::string& language = O_GetServices().language_key;
    const ici::Value translations = ICI_Fetch(settings, "group_lang"_key);
    if (!language.empty() && translations.is(ici::Kind::Struct)) {
        const ici::Value name = Scripting().fetch(translations, language);
        if (name.is(ici::Kind::String))
            return name;
    }
    return ICI_Fetch(settings, "group"_key);
}

std::vector<O_LabColour> ReadRecommendedColours(const ici::Value& array, O_KitReader& reader) {
    using description::Real;
    std::vector<O_LabColour> colours;
    if (!array.is(ici::Kind::Array))
        return colours;
    reader.Spend(array.size());
    for (size_t i = 0; i < array.size(); i++) {
        const ici::Value& colour = array.at(i);
        colours.push_back({Real(colour, "L"_key), Real(colour, "a"_key), Real(colour, "b"_key)});
    }
    return colours;
}

bool IsInvisible(const O_Gob& gob) {
    const auto* drawable = dynamic_cast<const O_DrawableGob*>(&gob);
    return drawable && !drawable->GetDrawEffect();
}

} // namespace

RC_Ptr<O_GroupGob> O_ArtGob::FromScript(const ici::Value& settings, O_KitReader& reader) {
    const RC_Ptr<O_ArtGob> artwork = MakeArtworkOfType(ICI_Fetch(settings, "type"_key));
    artwork->ReadArtSettings(settings, reader);
    return artwork;
}

void O_ArtGob::ReadArtSettings(const ici::Value& settings, O_KitReader& reader) {
    using description::Real;
    const auto text = [&](const ici::Value& value) {
        return value.is_null() ? std::string() : reader.Text(value);
    };
    Facts facts;
    facts.name = text(ICI_Fetch(settings, "name"_key));
    facts.group = text(GroupNameIn(settings));
    facts.recolourable = ICI_Fetch(settings, "recolourable_overall"_key).is_true();
    if (facts.recolourable) {
        const ici::Value base = ICI_Fetch(settings, "recolour_base_Lab"_key);
        if (base.is(ici::Kind::Array))
            base_colour_ = O_LabColour::FromScript(base);
        facts.recommended =
            ReadRecommendedColours(ICI_Fetch(settings, "recolour_recommended"_key), reader);
    }
    if (const ici::Value file = ICI_Fetch(settings, "lustra_file"_key); !file.is_null())
        facts.lustra_file = reader.MovedPath(file);
    if (!ICI_Fetch(settings, "xmin"_key).is_null())
        facts.default_rect = {.xmin = Real(settings, "xmin"_key),
                              .xmax = Real(settings, "xmax"_key),
                              .ymin = Real(settings, "ymin"_key),
                              .ymax = Real(settings, "ymax"_key)};
    facts_ = std::make_shared<Facts>(std::move(facts));
}

void O_ArtGob::PrepareForUse() {
    CollectSpecialNodes();
    const RC_Ptr<O_Gob> region = thumb_region_.get();
    if (!region)
        return;
    thumb_rect_ = region->GetBoundsUnder({});
    // A mere marker has done its work, and would only widen the bounds.
    if (IsInvisible(*region) && region->settings().roles.count() == 1) {
        DeclareThumbRegion(*region, false);
        region->RemoveFromParent();
    }
}

// ---- Colours and effects

bool O_ArtGob::RecolourToBase(const O_LabColour& colour) {
    if (!IsRecolourable())
        return false;
    const O_ColourDiff difference(base_colour_, colour);
    if (!difference.IsZero()) {
        ApplyColourDiff(difference, /*apply=*/true);
        base_colour_ = colour;
    }
    return true;
}

void O_ArtGob::SetLustraParameters(RC_Ptr<const O_EffectLayers> layers) {
    lustra_parameters_ = std::move(layers);
    for (const RC_Ptr<O_DrawableGob>& node : lustra_nodes_)
        node->SetLustraParameters(lustra_parameters_);
}

// ---- Geometry

void O_ArtGob::Transform(const UT_Matrix& matrix) {
    matrix_ *= matrix;
    O_GroupGob::Transform(matrix);
}

UT_Rect O_ArtGob::GetArtworkBounds(const UT_Matrix& matrix) const {
    return bounding_box_.Or(*this).GetBoundsUnder(matrix);
}

O_ReshapeMapFuncBounds O_ArtGob::GetArtworkReshapeBounds() const {
    return bounding_box_.Or(*this).GetReshapeMapBounds();
}

UT_Rect O_ArtGob::GetHotspotBounds(const UT_Matrix& matrix) const {
    return hotspot_.Or(*this).GetBoundsUnder(matrix);
}

UT_Rect O_ArtGob::GetThumbRect() const {
    return thumb_rect_ ? *thumb_rect_ : GetBoundsUnder({});
}

UT_Rect O_ArtGob::GetDefaultRect() const {
    return facts_->default_rect ? *facts_->default_rect : GetBoundsUnder({});
}

UT_Matrix O_ArtGob::GetArtworkUsqmx(const UT_Matrix& matrix) const {
    // Bounds under a turning matrix are too wide by the corners of strokes and blurs, so a copy is
    // really turned back.
    const RC_Ptr<O_Gob> upright = bounding_box_.Or(*this).Clone();
    upright->TransformAndNotify(matrix_.Inverse());
    return UT_Matrix::UnitSquareTo(upright->GetBoundsUnder({})).Multiply(matrix_).Multiply(matrix);
}

UT_Matrix O_ArtGob::GetDrawnUsqmx() const {
    const RC_Ptr<O_Gob> copy = Clone();
    auto& upright = static_cast<O_ArtGob&>(*copy);
    upright.TransformAndNotify(matrix_.Inverse());
    UT_Rect bounds = upright.GetArtworkBounds({});
    const RC_Ptr<O_Gob> box = upright.bounding_box_.get();
    if (box && IsInvisible(*box)) {
        box->RemoveFromParent();
        bounds = bounds.Intersection(upright.GetBoundsUnder({}));
    }
    return UT_Matrix::UnitSquareTo(bounds).Multiply(matrix_);
}

// ---- Special nodes

void O_ArtGob::RedeclareSpecialNodes() {
    lustra_nodes_.clear();
    ReportSpecialNodes(*this, true);
}

void O_ArtGob::CollectSpecialNodes() {
    RedeclareSpecialNodes();
    CheckSpecialNodes();
}

void O_ArtGob::ReplaceSpecialNode(RC_Ptr<O_Gob> old_node, RC_Ptr<O_Gob> new_node) {
    // The artwork itself is no place in the artwork.
    ReplaceInParent(old_node.get() == this ? nullptr : old_node.get(), new_node.get());
    old_node->ReportSpecialNodes(*this, false);
    new_node->ReportSpecialNodes(*this, true);
    CheckSpecialNodes();
}

void O_ArtGob::DeclareBoundingBox(O_Gob& node, bool declare) {
    bounding_box_.Declare(*this, node, declare, "Invalid bounding box node declared. \n");
}

void O_ArtGob::DeclareThumbRegion(O_Gob& node, bool declare) {
    thumb_region_.Declare(*this, node, declare, "Invalid thumb region node declared. \n");
}

void O_ArtGob::DeclareHotspot(O_Gob& node, bool declare) {
    hotspot_.Declare(*this, node, declare, "Invalid hotspot node declared.\n");
}

void O_ArtGob::DeclareAutolayoutArea(O_Gob&, bool) {
    ThrowGobError("Invalid autolayout area declared.\n");
}

void O_ArtGob::DeclareUserPhoto(O_Gob&, bool) {
    ThrowGobError("Invalid user photo declared.\n");
}

void O_ArtGob::DeclareUserText(O_Gob&, bool) {
    ThrowGobError("Invalid user text declared declared. \n");
}

void O_ArtGob::DeclareLustraNode(O_Gob& node, bool declare) {
    if (!facts_->lustra_file)
        ThrowGobError("Lustra node in non-lustra artwork.\n");
    const RC_Ptr<O_DrawableGob> drawable = dynamic_cast<O_DrawableGob*>(&node);
    if (!declare) {
        std::erase(lustra_nodes_, drawable);
        return;
    }
    if (!drawable)
        ThrowGobError("Lustra node is not drawable.");
    lustra_nodes_.push_back(drawable);
    drawable->SetLustraEffect(*facts_->lustra_file);
    drawable->SetLustraParameters(lustra_parameters_);
}

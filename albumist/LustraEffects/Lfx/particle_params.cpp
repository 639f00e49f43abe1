#include "albumist/LustraEffects/Lfx/particle_params.h"

#include "albumist/LustraEffects/Lfx/library.h"
#include "albumist/LustraEffects/Lfx/xml.h"

namespace {

constexpr std::string_view bias_words[] = {"direction", "face", "to_edge", "from_edge"};
static_assert(std::size(bias_words) == LFX_Placement::bias_count);
constexpr std::string_view order_words[] = {"random",        "direction",  "smallest_first",
                                            "largest_first", "to_edge",    "from_edge",
                                            "to_centre",     "from_centre"};
static_assert(std::size(order_words) == LFX_RenderOrder::order_count);

LFX_Element RangedElement(std::string_view name, LFX_Ranged& ranged) {
    return {name, {{"value", &ranged.value}, {"low", &ranged.low}, {"high", &ranged.high}}};
}

LFX_Element InfluenceElement(std::string_view name, LFX_Influence& influence,
                             std::string_view angle_name = {}) {
    LFX_Element element = {
        name,
        {{"strength", &influence.strength}, {"low", &influence.low}, {"high", &influence.high}}};
    if (!angle_name.empty())
        element.attributes.push_back({angle_name, &influence.angle});
    return element;
}

struct GraphicTag {
    int index = 0;
    std::string file;
    int x = 0;
    int y = 0;

    LFX_Element Element() {
        return {"graphic", {{"index", &index}, {"file", &file}, {"x", &x}, {"y", &y}}};
    }
};

void ReadChildren(LFX_XmlReader& reader, const std::vector<LFX_Element>& children) {
    for (const int depth = reader.tag_depth(); reader.NextIn(depth);)
        for (const LFX_Element& child : children)
            reader.Read(child);
}

template <class Parameters>
void WriteWithChildren(LFX_XmlWriter& writer, const LFX_Element& element, Parameters parameters) {
    writer.Open(element);
    for (const LFX_Element& child : parameters.Children())
        writer.Empty(child);
    writer.Close();
}

} // namespace

std::vector<LFX_Element> LFX_Packing::Children() {
    return {
        {"size",
         {{"min", &min_size}, {"max", &max_size}, {"low", &size_low}, {"high", &size_high}}},
        RangedElement("spacing", spacing),
        RangedElement("eccentricity", eccentricity),
        {"randomiser", {{"value", &randomiser}}},
    };
}

LFX_Element LFX_Placement::Element() {
    return {"placement",
            {{"strength", &strength},
             {"low", &low},
             {"high", &high},
             {.name = "bias", .member = &bias, .words = bias_words},
             {"directionangle", &direction_angle},
             {"trim", &trim},
             {"trimsize", &trim_size},
             {"separatebysize", &separate_by_size}}};
}

LFX_Element LFX_RenderOrder::Element() {
    return {"render-order",
            {{.name = "order", .member = &order, .words = order_words},
             {"directionangle", &direction_angle},
             {"inturn", &in_turn}}};
}

std::vector<LFX_Element> LFX_ParticleGraphic::Children() {
    return {
        {"instances", {{"max", &max}, {"unlimited", &limited}}},
        InfluenceElement("towards", towards, "towardsangle"),
        InfluenceElement("toedge", to_edge),
        InfluenceElement("tilt", tilt, "tiltangle"),
        InfluenceElement("centre", centre),
        InfluenceElement("random", random, "randomangle"),
        InfluenceElement("swirl", swirl),
        {"anchor", {{"anchorx", &anchor.x}, {"anchory", &anchor.y}, {"scale", &scale}}},
    };
}

bool LFX_ParticleGraphic::Read(LFX_XmlReader& reader, std::string_view folder) {
    *this = {};
    GraphicTag tag;
    reader.Read(tag.Element());
    if (tag.file.starts_with('\\') && folder.empty())
        tag.file.insert(0, LFX_Library::Instance()->folders().graphics);
    image.Load(tag.file, tag.x, tag.y, folder);
    ReadChildren(reader, Children());
    return !reader.failed();
}

void LFX_ParticleGraphic::Write(LFX_XmlWriter& writer, int index) const {
    GraphicTag tag;
    if (const LFX_ImageData* picture = image.GetPicture())
        tag = {0, picture->stored_name(), picture->x(), picture->y()};
    tag.index = index;
    const std::string& graphics = LFX_Library::Instance()->folders().graphics;
    if (tag.file.starts_with(graphics + "\\"))
        tag.file.erase(0, graphics.size());
    WriteWithChildren(writer, tag.Element(), *this);
}

bool LFX_ParticleParams::Read(LFX_XmlReader& reader, std::string_view folder) {
    bool in_collection = false;
    const auto read_child = [&] {
        reader.ReadAnew(placement);
        reader.ReadAnew(render_order);
        in_collection |= reader.Is("graphic-collection");
        if (reader.Is("packing")) {
            packing = {};
            ReadChildren(reader, packing.Children());
        } else if (in_collection && reader.Is("graphic")) {
            if (LFX_ParticleGraphic graphic; graphic.Read(reader, folder))
                graphics.push_back(std::move(graphic));
        }
    };
    return reader.ReadEffect("particle-effect",
                             {"packing", "placement", "render-order", "graphic-collection"},
                             read_child);
}

void LFX_ParticleParams::Write(LFX_XmlWriter& writer, int index) const {
    writer.OpenParameters(index, "particle", "fill");
    writer.Open({"particle-effect"});
    WriteWithChildren(writer, {"packing"}, packing);
    writer.Write(placement);
    writer.Write(render_order);
    writer.Open({"graphic-collection"});
    for (size_t position = 0; position < graphics.size(); position++)
        graphics[position].Write(writer, static_cast<int>(position));
    writer.Close(3);
}

void LFX_ParticleParams::Restore() {
    if (saved_)
        static_cast<LFX_ParticleValues&>(*this) = *saved_;
}

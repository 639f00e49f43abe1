#include "tools/art/effects.h"

#include "tools/art/drawing.h"

namespace art {

namespace {

// The reader takes one start tag a line.
using Attributes = std::vector<std::pair<std::string, double>>;
std::string Tag(const std::string& name, const Attributes& attributes) {
    std::string text = "<" + name;
    for (const auto& [key, value] : attributes)
        text += " " + key + "=\"" +
                (value == int(value) ? std::to_string(int(value)) : Real(value)) + "\"";
    return text + "/>\n";
}

std::string Element(const std::string& name, const std::string& attributes,
                    const std::string& content) {
    return "<" + name + (attributes.empty() ? "" : " ") + attributes + ">\n" + content + "</" +
           name + ">\n";
}

// A step of a layer: first those that change the outline, then the one that paints it.
struct Step {
    std::string module, type, content;
};
struct Layer {
    std::string name;
    std::vector<Step> steps;
};

Step Module(const std::string& module, const std::string& type, const std::string& content) {
    return {module, type, Element(module + "-effect", "", content)};
}

Step Painted(int style, double width, Colour colour) {
    const auto channel = [&](int shift) { return double(colour.rgb >> shift & 0xFF); };
    return Module("fill", "fill",
                  Tag("fill-style", {{"style", style}, {"strokewidth", width}}) +
                      Tag("colour", {{"style", 0},
                                     {"a1", channel(16)},
                                     {"b1", channel(8)},
                                     {"c1", channel(0)},
                                     {"cs1", 2}}) +
                      Tag("opacity", {{"style", 0}, {"opacity1", 100 * colour.opacity}}));
}

Step Filled(Colour colour) {
    constexpr int nonzero_winding = 1;
    return Painted(nonzero_winding, 0, colour);
}

// The width is in percent of the outline's length; the file holds the place of a slider.
Step Stroked(Colour colour, double width) {
    constexpr int stroked = 3;
    return Painted(stroked, 100 * std::pow(width / 75, 1 / 2.25), colour);
}

// Down and to the right, in percent of the outline's height.
Step Shifted(double distance) {
    return Module("transform", "outline", Tag("settings", {{"tx", distance}, {"ty", -distance}}));
}

Step Rippled(double length, double height, double disorder) {
    return Module("ripple", "outline",
                  Tag("placement", {{"freq", length}, {"amp", height}}) +
                      Tag("shape", {{"type", 0}, {"stock", 0}}) +
                      Tag("modulation", {{"freq", disorder}, {"amp", disorder}, {"seed", 7}}));
}

Step Pictured(const std::string& file) {
    return {"Image", "fill",
            "<image-path path=\"\\particles\\" + file + "\"/>\n" +
                Tag("image-placement", {{"top", 0}, {"left", 0}, {"bottom", 0}, {"right", 0}})};
}

// The pictures are those of clip-art, and have its file names.
Step Strewn(const std::vector<std::string>& pictures, double least, double most, double turn,
            double scale = 0.8) {
    std::string graphics;
    for (size_t i = 0; i < pictures.size(); i++)
        graphics += Element("graphic",
                            "index=\"" + std::to_string(i) + "\" file=\"\\particles\\" +
                                pictures[i] + ".png\"",
                            Tag("random", {{"strength", 100}, {"randomangle", turn}}) +
                                Tag("anchor", {{"scale", scale}}));
    return Module(
        "particle", "fill",
        Element("packing", "",
                Tag("size", {{"min", least}, {"max", most}}) + Tag("spacing", {{"value", 48}})) +
            Tag("placement", {{"strength", 0}}) + "<render-order order=\"random\"/>\n" +
            Element("graphic-collection", "", graphics));
}

EffectFile Effect(const std::string& path, const std::vector<Layer>& layers) {
    std::string content;
    for (size_t position = 0; position < layers.size(); position++) {
        std::string steps;
        int index = 0;
        for (const auto& [module, type, parameters] : layers[position].steps)
            steps += Element("effectparams",
                             "index=\"" + std::to_string(index++) + "\" effect=" + Quoted(module) +
                                 " type=" + Quoted(type),
                             parameters);
        content += Element("layer",
                           "name=" + Quoted(layers[position].name) +
                               " position=" + Quoted(std::to_string(position)),
                           steps);
    }
    const size_t start = path.find('\\') + 1;
    const std::string name = path.substr(start, path.find('.') - start);
    return {path, Element("lustra-effect", "ver=\"1.0\" name=" + Quoted(name), content)};
}

EffectFile Particles(const std::string& path, Step strewn) {
    return Effect(path, {{"user layer", {std::move(strewn)}}});
}

} // namespace

std::vector<EffectFile> EffectFiles() {
    constexpr Colour ink = 0x2A2C30, red = 0xEF6351, navy = 0x24425F, neon = 0xFF4FA3;
    return {
        Effect("text\\Sticker.xml", {{"shadow", {Shifted(3), Stroked(black.Faded(0.2), 2.8)}},
                                     {"rim", {Stroked(white, 2.6)}},
                                     {"letters", {Filled(red)}}}),
        Effect("text\\Retro.xml", {{"far", {Shifted(9), Filled(red)}},
                                   {"near", {Shifted(4.5), Filled(0xF7B32B)}},
                                   {"letters", {Filled(navy)}}}),
        Effect("text\\Neon.xml", {{"haze", {Stroked(neon.Faded(0.12), 2.6)}},
                                  {"glow", {Stroked(neon.Faded(0.25), 1.5)}},
                                  {"tube", {Stroked(neon, 0.7)}},
                                  {"core", {Stroked(0xFFE3F1, 0.25)}}}),
        Effect("text\\Outline.xml", {{"line", {Stroked(navy, 0.9)}}, {"letters", {Filled(white)}}}),
        Effect("text\\Shadow.xml",
               {{"shadow", {Shifted(4), Filled(black.Faded(0.22))}}, {"letters", {Filled(ink)}}}),
        Effect("text\\Gold.xml", {{"depth", {Shifted(2), Filled(0x7A5A24)}},
                                  {"light", {Shifted(-1), Filled(0xF3E2B0)}},
                                  {"letters", {Filled(0xC9A24E)}}}),
        Effect("text\\Wobble.xml", {{"letters", {Rippled(22, 12, 30), Filled(0x1E968B)}}}),
        Effect("text\\Paper.xml",
               {{"paper", {Pictured("torn_paper.png")}}, {"letters", {Filled(0x4A3A2C)}}}),
        Effect("text\\Dots.xml",
               {{"letters", {Filled({0x2EB5A8, 0.2})}},
                {"user layer", {Strewn({"dot", "red_dot", "yellow_dot"}, 18, 28, 0, 0.85)}}}),
        Effect("text\\Blossom.xml",
               {{"letters", {Stroked(0x6F9A62, 0.7)}},
                {"user layer", {Strewn({"blossom", "daisy"}, 20, 32, 180, 0.62)}}}),
        Effect("frames\\deckle.eff", {{"paper", {Rippled(4, 26, 70), Filled(0xF7EFDD)}}}),
        Particles("frames\\leaves.eff",
                  Strewn({"autumn_leaf", "red_leaf", "yellow_leaf"}, 16, 28, 180, 0.52)),
        Particles("frames\\hearts.eff", Strewn({"heart", "pink_heart"}, 12, 26, 35)),
        Particles("frames\\daisies.eff", Strewn({"daisy", "blossom", "sunflower"}, 14, 28, 180)),
        Particles("frames\\snow.eff", Strewn({"snowflake", "ice_star"}, 14, 30, 180)),
    };
}

} // namespace art

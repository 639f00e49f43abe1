#include "tools/art/effects.h"

#include <zlib.h>

#include <numbers>
#include <stdexcept>

#include "albumist/artwork/effects/effect_file.h"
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

// In percent of the outline's height.
Step Moved(Point by) {
    return Module("transform", "outline", Tag("settings", {{"tx", by.real()}, {"ty", by.imag()}}));
}

// Down and to the right.
Step Shifted(double distance) {
    return Moved({distance, -distance});
}

using Layers = std::vector<Layer>;

Layers operator+(Layers lower, const Layers& upper) {
    lower.insert(lower.end(), upper.begin(), upper.end());
    return lower;
}

// The letters made fatter, by copies all round. A stroke would do that too, but its width goes
// with the length of the text: on a short word it is next to nothing. The copies stand so close
// that the thin ends of letters make no comb. Only a glow, in which they add up, has few.
Layers Fattened(Colour colour, double by, Point offset = 0, double stretch = 1) {
    constexpr double distance = 1.3;
    const int count =
        colour.opacity < 1 ? 12 : int(std::ceil(2 * std::numbers::pi * by * stretch / distance));
    Layers copies;
    for (int i = 0; i < count; i++) {
        const Point place = Turn(360. * i / count, by);
        copies.push_back(
            {"rim", {Moved(offset + Point(place.real() * stretch, place.imag())), Filled(colour)}});
    }
    return copies;
}

// The side of solid letters, from far behind them to nearer.
Layers Extruded(Colour colour, int far, int near) {
    Layers copies;
    for (int depth = far; depth > near; depth--)
        copies.push_back({"side", {Shifted(depth), Filled(colour)}});
    return copies;
}

Step Rippled(double length, double height, double disorder) {
    return Module("ripple", "outline",
                  Tag("placement", {{"freq", length}, {"amp", height}}) +
                      Tag("shape", {{"type", 0}, {"stock", 0}}) +
                      Tag("modulation", {{"freq", disorder}, {"amp", disorder}, {"seed", 7}}));
}

// The pictures are those of clip-art, and have its file names. They lean a little, which people
// can switch off, and by up to `turn` either way. As the two share the strength, each angle counts
// half.
Step Strewn(const std::vector<std::string>& pictures, double least, double most, double turn,
            double scale = 0.8) {
    constexpr double lean = 14;
    std::string graphics;
    for (size_t i = 0; i < pictures.size(); i++)
        graphics += Element("graphic",
                            "index=\"" + std::to_string(i) + "\" file=\"\\particles\\" +
                                pictures[i] + ".png\"",
                            Tag("tilt", {{"strength", 100}, {"tiltangle", 2 * lean}}) +
                                Tag("random", {{"strength", 100}, {"randomangle", 2 * turn}}) +
                                Tag("anchor", {{"scale", scale}}));
    return Module(
        "particle", "fill",
        Element("packing", "",
                Tag("size", {{"min", least}, {"max", most}}) + Tag("spacing", {{"value", 48}})) +
            Tag("placement", {{"strength", 0}}) + "<render-order order=\"random\"/>\n" +
            Element("graphic-collection", "", graphics));
}

std::string Stored(const std::string& text) {
    uLongf length = compressBound(text.size());
    std::string packed(length, '\0');
    if (compress(reinterpret_cast<Bytef*>(packed.data()), &length,
                 reinterpret_cast<const Bytef*>(text.data()), text.size()) != Z_OK)
        throw std::runtime_error("cannot pack an effect");
    return std::string(L4A_stored_effect_head) + packed.substr(0, length);
}

EffectFile Effect(const std::string& path, const Layers& layers) {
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
    const std::string text = Element("lustra-effect", "ver=\"1.0\" name=" + Quoted(name), content);
    return {path, path.ends_with(".eff") ? Stored(text) : text};
}

EffectFile Particles(const std::string& path, Step strewn) {
    return Effect(path, {{"user layer", {std::move(strewn)}}});
}

} // namespace

std::vector<EffectFile> EffectFiles() {
    constexpr Colour ink = 0x2A2C30, red = 0xEF6351, navy = 0x24425F, neon = 0xFF4FA3,
                     teal = 0x1E968B, kraft = 0xA5703F, rose = 0xC9527F;
    return {
        Effect("text\\Sticker.xml",
               Fattened(0xC9C6C2, 9, {2, -3}) + Fattened(white, 9) +
                   Layers{{"gaps", {Stroked(white, 0.9)}}, {"letters", {Filled(red)}}}),
        Effect("text\\Retro.xml", Extruded(red, 8, 4) + Extruded(0xF7B32B, 4, 0) +
                                      Layers{{"letters", {Filled(navy)}}}),
        Effect("text\\Neon.xml", Fattened(neon.Faded(0.03), 13) + Fattened(neon.Faded(0.06), 7) +
                                     Fattened(neon, 2.8) + Layers{{"core", {Filled(0xFFE3F1)}}}),
        Effect("text\\Outline.xml", Fattened(navy, 3.2) + Layers{{"letters", {Filled(white)}}}),
        Effect("text\\Shadow.xml",
               {{"shadow", {Shifted(4), Filled(black.Faded(0.22))}}, {"letters", {Filled(ink)}}}),
        Effect("text\\Gold.xml", {{"depth", {Shifted(2), Filled(0x7A5A24)}},
                                  {"light", {Shifted(-1), Filled(0xF3E2B0)}},
                                  {"letters", {Filled(0xC9A24E)}}}),
        Effect("text\\Wobble.xml",
               {{"letters", {Filled(teal)}}, {"waves", {Rippled(22, 20, 30), Filled(teal)}}}),
        Effect("text\\Paper.xml", {{"shadow", {Shifted(6), Filled(black.Faded(0.1))}},
                                   {"shadow", {Shifted(4), Filled(black.Faded(0.16))}},
                                   {"core", {Shifted(1.2), Filled(0xF1E2C4)}},
                                   {"letters", {Filled(kraft)}}}),
        Effect("text\\Dots.xml",
               Fattened(0xE3F3F0, 4) +
                   Layers{{"user layer",
                           {Strewn({"dot", "red_dot", "yellow_dot"}, 26, 36, 0, 0.55)}}}),
        Effect("text\\Blossom.xml",
               Fattened(rose, 2.5) +
                   Layers{{"user layer", {Strewn({"blossom"}, 30, 42, 20, 0.3)}}}),
        Effect("frames\\deckle.eff", {{"paper", {Rippled(4, 26, 70), Filled(0xF7EFDD)}}}),
        Particles("frames\\leaves.eff",
                  Strewn({"autumn_leaf", "red_leaf", "yellow_leaf"}, 16, 28, 130, 0.52)),
        Particles("frames\\hearts.eff", Strewn({"heart", "pink_heart"}, 12, 26, 30)),
        Particles("frames\\daisies.eff", Strewn({"daisy", "blossom", "sunflower"}, 14, 28, 20)),
        Particles("frames\\snow.eff", Strewn({"snowflake", "ice_star"}, 14, 30, 30)),
    };
}

} // namespace art

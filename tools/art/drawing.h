// A drawing is a value: the tree of shapes, groups and filters that a kit spells out. Short makers
// build it, and moving a drawing moves its points, so a kit needs no matrices.
//
//     Drawing moon = Outside(Fill(Circle({5, 3}, 8), black), Fill(Circle(0, 10), 0xF6D98A));
//     page += Pin(Rule::low, Rule::high, At({30, 180}, Turn(10), moon));
#pragma once

#include <string>

#include "tools/art/path.h"

namespace art {

struct Colour {
    constexpr Colour(uint32_t hex = 0, double share = 1) : rgb(hex), opacity(share) {}
    constexpr Colour Faded(double share) const { return {rgb, opacity * share}; }

    uint32_t rgb; // 0xRRGGBB
    double opacity;
};
using Colours = std::vector<Colour>;
constexpr Colour black = 0x000000, white = 0xFFFFFF;

Colour Mix(Colour from, Colour to, double share);

// What a coordinate keeps when the artwork takes another shape: its share of the whole, or its
// distance from the nearer edge, from the middle, from the left or bottom, from the right or top.
enum class Rule { inherit, stretch, outer, inner, low, high };

struct Drawing {
    Drawing& operator+=(Drawing child) {
        children.push_back(std::move(child));
        return *this;
    }

    std::string what = "group";
    std::string members = {}; // As the kit spells them, like `settings`, which go into `ab_art`.
    std::string settings = {};
    Rule across = Rule::inherit, upwards = Rule::inherit;
    Path path = {};
    Points blend = {};
    double width = 0; // Of a stroke, or the radius of a filter.
    std::vector<double> dashes = {};
    std::vector<Drawing> children = {}; // Bottom first. The child of a shape is its tile.
};

Drawing Group(std::vector<Drawing> children);
Drawing Combined(std::string_view operation, Drawing first, Drawing second);
Drawing Inside(const Path& mask, Drawing content);
Drawing Outside(Drawing mask, Drawing content);
Drawing Atop(Drawing ground, Drawing print); // The print shows only where the ground is.

Drawing Invisible(Path path);
Drawing Fill(Path path, Colour colour);
Drawing Glaze(Path path, Colour colour); // Deeper wherever its outlines overlap.
Drawing Blend(Path path, const Colours& colours, Points points);
Drawing EdgeBlend(Path ring, Colour outer, Colour inner, std::string_view kind = "eblend");
Drawing Stroke(Path path, Colour colour, double width); // With round ends and corners.
Drawing Ruled(Path path, Colour colour, double width);  // With sharp ones.
Drawing Dashed(Path path, Colour colour, double width, double dash, double gap);
Drawing BlendStroke(Path path, const Colours& colours, Points points, double width);
Drawing EdgeStroke(Path path, Colour middle, Colour sides, double width);
// How the line round a shape meets its fill: over it, under it, outside it, or in its place.
enum class Rim { over, under, outside, instead };
Drawing Outlined(Drawing filled, Colour colour, double width, Rim rim = Rim::over);
Drawing Tile(Point size, Drawing content);
Drawing Tiled(Path path, Drawing tile);
Drawing Filter(std::string members, double radius, Drawing content);
Drawing Blur(double radius, Drawing content, std::string_view kind = "simple_blur", int angle = 0);

Drawing At(Point at, Point factor, Drawing drawing);
Drawing Mirrored(Drawing drawing, double width);

Drawing Marked(std::string_view settings, Drawing drawing);
Drawing Follow(Rule across, Rule upwards, Drawing drawing);
Drawing Pin(Rule across, Rule upwards, Drawing drawing); // It moves as one and keeps its shape.
Drawing Afloat(Drawing drawing); // Keeps its shape, and its place as a share of the whole.
Drawing KeepsColour(Drawing drawing);

// ---- As the text of a kit

std::string Real(double value);
std::string Quoted(std::string_view text);
std::string LabText(Colour colour, bool named = false);
std::string KitText(const Drawing& drawing);

} // namespace art

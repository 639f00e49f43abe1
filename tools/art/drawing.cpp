#include "tools/art/drawing.h"

#include <charconv>

#include "albumist/foundation/colour.h"

namespace art {

namespace {

std::string Paint(std::string_view key, std::string_view kind, const Colours& colours) {
    std::string text = std::string(key) + "=" + Quoted(kind) + "," + key[0] + "labo=[array ";
    for (const Colour colour : colours)
        text += LabText(colour) + "," + Real(100 * colour.opacity) + ",";
    return text + "],";
}

Drawing Shape(Path path, std::string members, Points blend = {}, double width = 0) {
    return {.what = "shape",
            .members = std::move(members),
            .path = std::move(path),
            .blend = std::move(blend),
            .width = width};
}

constexpr const char* nonzero = R"(fstyle="nzw",)";
constexpr const char* round_pen = R"(scap="round",sjoin="round",)";
constexpr const char* sharp_pen = R"(scap="butt",sjoin="miter",smiter_limit=4.0,)";

void MapDrawing(Drawing& drawing, const std::function<Point(Point)>& map, double scale) {
    drawing.path = Mapped(std::move(drawing.path), map);
    for (Point& point : drawing.blend)
        point = map(point);
    drawing.width *= scale;
    for (double& dash : drawing.dashes)
        dash *= scale;
    for (Drawing& child : drawing.children)
        MapDrawing(child, map, scale);
}

void SwapSides(Drawing& drawing) {
    if (drawing.across == Rule::low || drawing.across == Rule::high)
        drawing.across = drawing.across == Rule::low ? Rule::high : Rule::low;
    for (Drawing& child : drawing.children)
        SwapSides(child);
}

std::string PointText(const std::string& prefix, Point point) {
    return prefix + "x=" + Real(point.real()) + "," + prefix + "y=" + Real(point.imag());
}

std::string EdgesText(const Path& path) {
    std::string text = "edges=[array ";
    for (const Edge& edge : path) {
        text += edge.closed ? "[struct points=[array " : "[struct open=1,points=[array ";
        for (const auto& [in, at, out] : edge.vertices) {
            text += "[struct " + PointText("m", at);
            if (in != at || out != at)
                text += "," + PointText("i", in) + "," + PointText("o", out);
            text += "],";
        }
        text += "]],";
    }
    return text + "],";
}

std::string RuleText(const std::string& key, Rule rule) {
    constexpr const char* words[] = {"", "stretch", "outer", "inner", "left/bottom", "right/top"};
    return rule == Rule::inherit ? "" : key + "=" + Quoted(words[int(rule)]) + ",";
}

} // namespace

Colour Mix(Colour from, Colour to, double share) {
    uint32_t rgb = 0;
    for (const int shift : {0, 8, 16}) {
        const double a = from.rgb >> shift & 0xFF, b = to.rgb >> shift & 0xFF;
        rgb |= uint32_t(std::lround(a + (b - a) * share)) << shift;
    }
    return {rgb, from.opacity};
}

Drawing Group(std::vector<Drawing> children) {
    return {.children = std::move(children)};
}

Drawing Combined(std::string_view operation, Drawing first, Drawing second) {
    return Group({{.members = "op=" + Quoted(operation) + ",",
                   .children = {std::move(first), std::move(second)}}});
}

Drawing Inside(const Path& mask, Drawing content) {
    return Combined("in", Fill(mask, black), std::move(content));
}

Drawing Outside(Drawing mask, Drawing content) {
    return Combined("out", std::move(mask), std::move(content));
}

Drawing Atop(Drawing ground, Drawing print) {
    return Combined("atop", std::move(ground), std::move(print));
}

Drawing Invisible(Path path) {
    return Shape(std::move(path), "");
}

Drawing Fill(Path path, Colour colour) {
    return Shape(std::move(path), Paint("fill", "flat", {colour}) + nonzero);
}

Drawing Glaze(Path path, Colour colour) {
    return Shape(std::move(path), Paint("fill", "flat", {colour}) + R"(fstyle="wc",)");
}

Drawing Blend(Path path, const Colours& colours, Points points) {
    return Shape(std::move(path), Paint("fill", "ablend", colours) + nonzero, std::move(points));
}

Drawing EdgeBlend(Path ring, Colour outer, Colour inner, std::string_view kind) {
    return Shape(std::move(ring), Paint("fill", kind, {outer, inner}));
}

Drawing Stroke(Path path, Colour colour, double width) {
    return Shape(std::move(path), Paint("stroke", "flat", {colour}) + round_pen, {}, width);
}

Drawing Ruled(Path path, Colour colour, double width) {
    return Shape(std::move(path), Paint("stroke", "flat", {colour}) + sharp_pen, {}, width);
}

Drawing Dashed(Path path, Colour colour, double width, double dash, double gap) {
    Drawing line = Stroke(std::move(path), colour, width);
    line.dashes = {0, dash, gap};
    return line;
}

Drawing BlendStroke(Path path, const Colours& colours, Points points, double width) {
    return Shape(std::move(path), Paint("stroke", "ablend", colours) + sharp_pen, std::move(points),
                 width);
}

Drawing EdgeStroke(Path path, Colour middle, Colour sides, double width) {
    return Shape(std::move(path), Paint("stroke", "eblend", {middle, sides}) + round_pen, {},
                 width);
}

Drawing Outlined(Drawing filled, Colour colour, double width, Rim rim) {
    constexpr const char* words[] = {"strokeover", "fillover", "clipstroke", "clipfill"};
    filled.members +=
        Paint("stroke", "flat", {colour}) + round_pen + "sfill=" + Quoted(words[int(rim)]) + ",";
    filled.width = width;
    return filled;
}

// The bounds of a tile are its period, so they are made exactly its rectangle.
Drawing Tile(Point size, Drawing content) {
    const Path cell = Rectangle(0, size);
    return Inside(cell, Group({Fill(cell, white.Faded(0)), std::move(content)}));
}

Drawing Tiled(Path path, Drawing tile) {
    Drawing shape = Shape(std::move(path), R"(fill="pattern",)");
    return shape += Pin(Rule::low, Rule::low, std::move(tile));
}

Drawing Filter(std::string members, double radius, Drawing content) {
    return {.what = "coladj",
            .members = std::move(members),
            .width = radius,
            .children = {std::move(content)}};
}

Drawing Blur(double radius, Drawing content, std::string_view kind, int angle) {
    return Filter("type=\"blur\",blur_type=" + Quoted(kind) + ",angle=" + std::to_string(angle) +
                      ",",
                  radius, std::move(content));
}

Drawing At(Point at, Point factor, Drawing drawing) {
    MapDrawing(
        drawing, [&](Point p) { return at + p * factor; }, std::abs(factor));
    return drawing;
}

Drawing Mirrored(Drawing drawing, double width) {
    MapDrawing(
        drawing, [&](Point p) { return width - std::conj(p); }, 1);
    SwapSides(drawing);
    return drawing;
}

Drawing Marked(std::string_view settings, Drawing drawing) {
    drawing.settings += std::string(settings) + ",";
    return drawing;
}

Drawing Follow(Rule across, Rule upwards, Drawing drawing) {
    drawing.across = across;
    drawing.upwards = upwards;
    return drawing;
}

Drawing Pin(Rule across, Rule upwards, Drawing drawing) {
    return Marked(R"(map_restrict="aspect shrink")", Follow(across, upwards, std::move(drawing)));
}

Drawing Afloat(Drawing drawing) {
    return Marked(R"(map_restrict="aspect average")",
                  Follow(Rule::stretch, Rule::stretch, std::move(drawing)));
}

Drawing KeepsColour(Drawing drawing) {
    return Marked(R"(recolouring="exclude")", std::move(drawing));
}

std::string Real(double value) {
    char digits[32];
    char* end = std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, 2).ptr;
    return {digits, end[-1] == '0' ? end - 1 : end};
}

std::string Quoted(std::string_view text) {
    std::string quoted = "\"";
    for (const char letter : text)
        quoted.append(letter == '\\' ? 2 : 1, letter);
    return quoted + '"';
}

std::string LabText(Colour colour, bool named) {
    const uint32_t rgb = colour.rgb;
    const auto [L, a, b] = UT_RGBToLab(rgb >> 16 | (rgb & 0xFF00) | (rgb & 0xFF) << 16);
    if (named)
        return "L=" + Real(L) + ",a=" + Real(a) + ",b=" + Real(b);
    return Real(L) + "," + Real(a) + "," + Real(b);
}

std::string KitText(const Drawing& drawing) {
    const bool is_shape = drawing.what == "shape";
    std::string text = "[struct what=" + Quoted(drawing.what) + "," + drawing.members;
    const std::string settings =
        drawing.settings + RuleText("hmap", drawing.across) + RuleText("vmap", drawing.upwards);
    if (!settings.empty())
        text += "ab_art=[struct " + settings + "],";
    if (drawing.width > 0)
        text += (is_shape ? "swidth=" : "radius=") + Real(drawing.width) + ",";
    if (!drawing.dashes.empty()) {
        text += "sdash=[array ";
        for (const double dash : drawing.dashes)
            text += Real(dash) + ",";
        text += "],";
    }
    if (!drawing.blend.empty()) {
        text += "points=[array ";
        for (const Point point : drawing.blend)
            text += "[struct " + PointText("m", point) + "],";
        text += "],";
    }
    if (is_shape)
        text += EdgesText(drawing.path);
    if (!drawing.children.empty()) {
        text += is_shape ? "fill_ptn=[struct gobs=[array\n" : "gobs=[array\n";
        for (const Drawing& child : drawing.children)
            text += KitText(child) + ",\n";
        text += is_shape ? "]]" : "]";
    }
    return text + "]";
}

} // namespace art

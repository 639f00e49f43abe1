#include "albumist/gob/call_cache.h"

#include <algorithm>
#include <numbers>

#include "albumist/gob/description.h"

namespace {

// Notes a value and answers whether it is a new one.
template <class Known, class Value>
bool NoteChange(std::optional<Known>& known, const Value& value) {
    if (known && *known == value)
        return false;
    known = Known(value);
    return true;
}

} // namespace

// ---- Pieces of text

void O_GCCallCache::Put(double number) {
    text_.AppendFloat(description::Finite(number));
}

void O_GCCallCache::Put(const UT_Matrix& matrix) {
    std::ranges::for_each(matrix.GetElements(), description::Finite);
    text_.Append(matrix.ToText());
}

void O_GCCallCache::Put(O_Slot slot) {
    Write("s[", slot.index, "]");
    if (slot.part != O_Slot::whole)
        Write("[", slot.part, "]");
}

void O_GCCallCache::Put(O_Quoted quoted) {
    UT_StringBuffer plain;
    plain.AppendBytes(quoted.text.data(), quoted.text.size());
    Write("\"", plain.EscapeControlChars(), "\"");
}

// ---- Colour and opacity

bool O_GCCallCache::Arguments::Change(std::initializer_list<double> wanted) {
    if (std::ranges::equal(wanted, std::span(numbers).first(count), IsNearlyEqual))
        return false;
    std::ranges::copy(wanted, numbers.begin());
    count = wanted.size();
    return true;
}

void O_GCCallCache::SetColour(const O_LabColour& colour) {
    if (state_.colour.Change({colour.L, colour.a, colour.b}))
        Write("gc_color(", colour, ");\n");
}

void O_GCCallCache::SetColourPair(const O_LabColour& first, const O_LabColour& second) {
    if (state_.colour.Change({first.L, first.a, first.b, second.L, second.a, second.b}))
        Write("gc_color(", first, ",", second, ");\n");
}

void O_GCCallCache::SetLinearColourBlend(const O_LabColour& first, UT_Point from,
                                         const O_LabColour& second, UT_Point to) {
    if (state_.colour.Change(
            {first.L, first.a, first.b, from.x, from.y, second.L, second.a, second.b, to.x, to.y}))
        Write("gc_color(", first, ", ", from, ", ", second, ", ", to, ");\n");
}

void O_GCCallCache::SetTileColour(std::string_view tile, UT_Point origin) {
    Write("gc_color(", tile, ", ", origin, ");\n");
    state_.colour = state_.opacity = {}; // A tile brings its own opacity.
}

void O_GCCallCache::SetOpacity(double opacity) {
    if (state_.opacity.Change({opacity}))
        Write("gc_opacity(", opacity, ");\n");
}

void O_GCCallCache::SetOpacityPair(double first, double second) {
    if (state_.opacity.Change({first, second}))
        Write("gc_opacity(", first, ", ", second, ");\n");
}

void O_GCCallCache::SetLinearOpacityBlend(double first, UT_Point from, double second, UT_Point to) {
    if (state_.opacity.Change({first, from.x, from.y, second, to.x, to.y}))
        Write("gc_opacity(", first, ", ", from, ", ", second, ", ", to, ");\n");
}

void O_GCCallCache::SetPaint(const O_LaboColour& colour) {
    SetColour(colour);
    SetOpacity(colour.opacity);
}

void O_GCCallCache::SetPaintPair(const O_LaboColour& first, const O_LaboColour& second) {
    SetColourPair(first, second);
    SetOpacityPair(first.opacity, second.opacity);
}

// ---- Styles

void O_GCCallCache::SetNamed(std::optional<std::string>& known, std::string_view call,
                             std::string_view name) {
    if (NoteChange(known, name))
        Write(call, "(", O_Quoted{name}, ");\n");
}

void O_GCCallCache::SetDrawStyle(std::string_view name) {
    SetNamed(state_.draw_style, "gc_draw_style", name);
}

void O_GCCallCache::SetLineCapStyle(std::string_view name) {
    SetNamed(state_.cap, "gc_line_cap_style", name);
}

void O_GCCallCache::SetLineJoinStyle(std::string_view name) {
    SetNamed(state_.join, "gc_line_join_style", name);
}

void O_GCCallCache::SetColourSpace(std::string_view name) {
    SetNamed(state_.colour_space, "gc_cspace", name);
}

void O_GCCallCache::SetFontDrawStyle(bool filled) {
    if (NoteChange(state_.font_draw_style, filled))
        Write("gc_font_draw_style(", int{filled}, ");\n");
}

void O_GCCallCache::SetStrokeWidth(double width) {
    if (NoteChange(state_.stroke_width, width))
        Write("gc_stroke_width(", width, ");\n");
}

void O_GCCallCache::SetMiterLimit(double limit) {
    if (NoteChange(state_.miter_limit, limit))
        Write("gc_miter_limit(", limit, ");\n");
}

void O_GCCallCache::SetDashArray(std::span<const double> dash) {
    // Without arguments the call would only ask for the setting.
    if (dash.empty())
        return SetDash(0);
    if (state_.dash && std::ranges::equal(*state_.dash, dash))
        return;
    state_.dash.emplace(dash.begin(), dash.end());
    Write("gc_dash(", dash[0]);
    for (const double length : dash.subspan(1))
        Write(", ", length);
    Write(");\n");
}

void O_GCCallCache::SetImageTransformStyle(std::string_view name, int first, int second,
                                           bool flag) {
    if (NoteChange(state_.image_style, std::tuple(name, first, second, flag)))
        Write("gc_image_transform_style(", O_Quoted{name}, ", ", first, ", ", second, ", ",
              int{flag}, ");\n");
}

// ---- Fonts

void O_GCCallCache::WriteFontAttempt(std::string_view indent, const std::string& font, bool italic,
                                     double size) {
    constexpr double slant = std::numbers::pi / 12; // For a font that has none of its own.
    Write(indent, "f=load_font(", O_Quoted{font}, ");\n");
    Write(indent, "gc_font(f, 0.0);\n");
    Write(indent, "gc_font_matrix([struct]);\n");
    Write(indent, "gc_font_scale(", size, ", ", size, ");\n");
    if (!italic)
        return;
    Write(indent, "rf=raw_font_info(f);\n");
    Write(indent, "if (rf.italic_angle == 0.0)\n");
    Write(indent, "    gc_font_skew(", slant, ", 0.0);\n");
}

void O_GCCallCache::SetFont(std::string_view name, std::string_view family, bool bold, bool italic,
                            double size) {
    if (!NoteChange(state_.font, std::tuple(name, family, bold, italic, size)))
        return;
    Write("auto f,rf;\n");
    if (!family.empty()) {
        std::string by_family = "[font]family=" + std::string(family);
        by_family += bold ? "; weight=700" : "; weight=400";
        by_family += italic ? "; italic=1" : "; italic=0";
        Write("try\n{\n");
        WriteFontAttempt("    ", by_family, italic, size);
        Write("}\nonerror\n{\n");
    }
    Write("    try\n    {\n");
    WriteFontAttempt("        ", "[font]" + std::string(name), italic, size);
    Write("    }\n    onerror\n    {\n        try\n        {\n");
    Write("            gc_font(SanSerif", bold ? "Bold" : "", italic ? "Italic" : "", ", ", size,
          ");\n");
    Write("        }\n        onerror\n        {\n            ;\n        }\n    }\n");
    if (!family.empty())
        Write("}\n");
}

// Fills, strokes and paints of leaves. The back end hears only of real changes.
#include "albumist/screen/style.h"

#include <cmath>

#include "albumist/screen/vwd_int.h"

namespace {

constexpr double style_tolerance = 0.00001;

bool Near(double a, double b) {
    return std::fabs(a - b) <= style_tolerance;
}

bool Near(const vwd_segment& a, const vwd_segment& b) {
    return Near(a.x1, b.x1) && Near(a.y1, b.y1) && Near(a.x2, b.x2) && Near(a.y2, b.y2);
}

} // namespace

vwd_pen vwd_make_pen(const vwd_stroke& stroke) {
    vwd_pen pen = {stroke.width,       stroke.join, stroke.cap, stroke.miter_limit,
                   stroke.dash_offset, {},          stroke.mode};
    if (stroke.dash_count > 0 && stroke.dashes)
        pen.dashes.assign(stroke.dashes, stroke.dashes + stroke.dash_count);
    return pen;
}

bool vwd_same_pen(const vwd_pen& a, const vwd_pen& b) {
    return Near(a.width, b.width) && Near(a.miter_limit, b.miter_limit) &&
           Near(a.dash_offset, b.dash_offset) && a.join == b.join && a.cap == b.cap &&
           a.mode == b.mode &&
           std::equal(a.dashes.begin(), a.dashes.end(), b.dashes.begin(), b.dashes.end(),
                      [](double x, double y) { return Near(x, y); });
}

// ---- Filled or stroked. Each answers whether anything changed.

namespace {

bool Fill(vwd_path& path, int rule) {
    if (!path.pen && path.fill_rule == rule)
        return false;
    path.pen.reset();
    path.fill_rule = rule;
    return true;
}

bool Fill(vwd_text& text, int) {
    bool changed = !text.pens.empty();
    for (vwd_text_font& font : text.fonts) {
        changed |= (font.style & VWD_FONT_STROKED) != 0;
        font.style &= ~VWD_FONT_STROKED;
    }
    for (vwd_text_char& character : text.characters)
        character.pen = -1;
    text.pens.clear();
    return changed;
}

bool Stroke(vwd_path& path, vwd_pen pen) {
    if (path.pen && vwd_same_pen(*path.pen, pen))
        return false;
    path.pen = std::move(pen);
    return true;
}

// All characters get one stroke.
bool Stroke(vwd_text& text, vwd_pen pen) {
    bool changed = text.pens.size() != 1 || !vwd_same_pen(text.pens[0], pen);
    std::vector<vwd_pen> pens(1);
    pens[0] = std::move(pen);
    for (vwd_text_font& font : text.fonts) {
        changed |= (font.style & VWD_FONT_STROKED) == 0;
        font.style |= VWD_FONT_STROKED;
    }
    if (changed) {
        text.pens.swap(pens);
        for (vwd_text_char& character : text.characters)
            character.pen = 0;
    }
    return changed;
}

// Hands a path or text to the action; other leaves have no style.
template <typename Action>
bool ChangeStyle(vwd_context* context, vwd_node* leaf, Action action) {
    return vwd_call(context, [&] {
        bool changed = false;
        if (auto* path = std::get_if<vwd_path>(&leaf->content))
            changed = action(*path);
        else if (auto* text = std::get_if<vwd_text>(&leaf->content))
            changed = action(*text);
        else
            return false;
        if (changed)
            context->backend.style_changed(*context, *leaf);
        return true;
    });
}

} // namespace

bool vwd_set_fill(vwd_context* context, vwd_node* leaf, int rule) {
    return ChangeStyle(context, leaf, [&](auto& content) { return Fill(content, rule); });
}

bool vwd_set_stroke(vwd_context* context, vwd_node* leaf, double width, int join, int cap,
                    double miter_limit, double dash_offset, int dash_count, const double* dashes,
                    int mode) {
    const vwd_stroke stroke = {width,       join,       cap,    miter_limit,
                               dash_offset, dash_count, dashes, mode};
    return ChangeStyle(context, leaf,
                       [&](auto& content) { return Stroke(content, vwd_make_pen(stroke)); });
}

// ---- Paints

namespace {

// Applies the action, which answers whether it changed a paint, to all paints of a leaf.
template <typename Action>
bool ChangePaint(vwd_context* context, vwd_node* leaf, Action action) {
    return vwd_call(context, [&] {
        bool changed = false;
        if (auto* path = std::get_if<vwd_path>(&leaf->content))
            changed = action(path->paint);
        else if (auto* fill = std::get_if<vwd_fill>(&leaf->content))
            changed = action(fill->paint);
        else if (auto* text = std::get_if<vwd_text>(&leaf->content))
            for (vwd_text_paint& each : text->paints)
                changed |= action(each.paint);
        else
            return false;
        if (changed)
            context->backend.paint_changed(*context, *leaf);
        return true;
    });
}

using Colour = std::array<uint8_t, 3>;

Colour MakeColour(int red, int green, int blue) {
    return {static_cast<uint8_t>(red), static_cast<uint8_t>(green), static_cast<uint8_t>(blue)};
}

Colour FirstColour(const vwd_paint& paint) {
    return {paint.red, paint.green, paint.blue};
}

Colour SecondColour(const vwd_paint& paint) {
    return {paint.red2, paint.green2, paint.blue2};
}

} // namespace

bool vwd_set_colour(vwd_context* context, vwd_node* leaf, int red, int green, int blue) {
    const Colour colour = MakeColour(red, green, blue);
    return ChangePaint(context, leaf, [&](vwd_paint& paint) {
        if (FirstColour(paint) == colour && !(paint.flags & VWD_PAINT_COLOUR_GRADIENT))
            return false;
        std::tie(paint.red, paint.green, paint.blue) = std::tuple_cat(colour);
        paint.flags &= ~static_cast<uint32_t>(VWD_PAINT_COLOUR_GRADIENT);
        return true;
    });
}

bool vwd_set_colour_gradient(vwd_context* context, vwd_node* leaf, int red1, int green1, int blue1,
                             double x1, double y1, int red2, int green2, int blue2, double x2,
                             double y2) {
    const Colour first = MakeColour(red1, green1, blue1);
    const Colour second = MakeColour(red2, green2, blue2);
    const vwd_segment segment = {x1, y1, x2, y2};
    return ChangePaint(context, leaf, [&](vwd_paint& paint) {
        if ((paint.flags & VWD_PAINT_COLOUR_GRADIENT) && FirstColour(paint) == first &&
            SecondColour(paint) == second && Near(paint.colour_segment, segment))
            return false;
        std::tie(paint.red, paint.green, paint.blue) = std::tuple_cat(first);
        std::tie(paint.red2, paint.green2, paint.blue2) = std::tuple_cat(second);
        paint.colour_segment = segment;
        paint.flags |= VWD_PAINT_COLOUR_GRADIENT;
        return true;
    });
}

bool vwd_set_alpha(vwd_context* context, vwd_node* leaf, int alpha) {
    return ChangePaint(context, leaf, [&](vwd_paint& paint) {
        if (paint.alpha == alpha && !(paint.flags & VWD_PAINT_ALPHA_GRADIENT))
            return false;
        paint.alpha = static_cast<uint8_t>(alpha);
        paint.flags &= ~static_cast<uint32_t>(VWD_PAINT_ALPHA_GRADIENT);
        return true;
    });
}

bool vwd_set_alpha_gradient(vwd_context* context, vwd_node* leaf, int alpha1, double x1, double y1,
                            int alpha2, double x2, double y2) {
    const vwd_segment segment = {x1, y1, x2, y2};
    return ChangePaint(context, leaf, [&](vwd_paint& paint) {
        if ((paint.flags & VWD_PAINT_ALPHA_GRADIENT) && paint.alpha == alpha1 &&
            paint.alpha2 == alpha2 && Near(paint.alpha_segment, segment))
            return false;
        paint.alpha = static_cast<uint8_t>(alpha1);
        paint.alpha2 = static_cast<uint8_t>(alpha2);
        paint.alpha_segment = segment;
        paint.flags |= VWD_PAINT_ALPHA_GRADIENT;
        return true;
    });
}

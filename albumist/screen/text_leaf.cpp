#include "albumist/screen/node_life.h"
#include "albumist/screen/style.h"
#include "albumist/screen/vwd_int.h"

namespace {

constexpr int letter_styles =
    VWD_FONT_BOLD | VWD_FONT_ITALIC | VWD_FONT_UNDERLINE | VWD_FONT_STRIKE_OUT;

bool Same(const vwd_text_font& a, const vwd_text_font& b) {
    const vwd_matrix first = {a.matrix.a, a.matrix.b, a.matrix.c, a.matrix.d, 0, 0};
    const vwd_matrix second = {b.matrix.a, b.matrix.b, b.matrix.c, b.matrix.d, 0, 0};
    return a.face == b.face && (a.style & letter_styles) == (b.style & letter_styles) &&
           vwd_mx_compare(first, second, vwd_geometry_tolerance, vwd_precise_pixel_tolerance)
                   .change < VWD_MX_SHIFTED;
}

// What a gradient does not use does not count.
bool Same(const vwd_text_paint& a, const vwd_text_paint& b) {
    const vwd_paint& p = a.paint;
    const vwd_paint& q = b.paint;
    if (a.paint_bit != b.paint_bit || p.flags != q.flags || p.red != q.red || p.green != q.green ||
        p.blue != q.blue || p.alpha != q.alpha)
        return false;
    if ((p.flags & VWD_PAINT_COLOUR_GRADIENT) &&
        (p.red2 != q.red2 || p.green2 != q.green2 || p.blue2 != q.blue2 ||
         p.colour_segment != q.colour_segment))
        return false;
    return !(p.flags & VWD_PAINT_ALPHA_GRADIENT) ||
           (p.alpha2 == q.alpha2 && p.alpha_segment == q.alpha_segment);
}

bool Same(const vwd_pen& a, const vwd_pen& b) {
    return vwd_same_pen(a, b);
}

// The place of an equal record, which is added when there is none.
template <typename Record>
int Find(std::vector<Record>& list, Record record) {
    for (size_t i = 0; i < list.size(); ++i)
        if (Same(list[i], record))
            return static_cast<int>(i);
    list.push_back(std::move(record));
    return static_cast<int>(list.size()) - 1;
}

vwd_text Build(int count, const vwd_char* characters) {
    vwd_text text;
    text.characters.reserve(static_cast<size_t>(std::max(count, 0)));
    const vwd_font* font = nullptr;
    vwd_text_char stored;
    for (int i = 0; i < count; ++i) {
        const vwd_char& given = characters[i];
        if (given.font && given.font != font) {
            font = given.font;
            stored.font =
                Find<vwd_text_font>(text.fonts, {font->face, font->matrix,
                                                 font->style & (letter_styles | VWD_FONT_STROKED)});
            stored.paint = Find<vwd_text_paint>(
                text.paints, {(font->style & VWD_FONT_PAINT_BIT) != 0, font->paint});
            stored.pen =
                font->style & VWD_FONT_STROKED ? Find(text.pens, vwd_make_pen(font->stroke)) : -1;
        }
        if (!font)
            throw vwd_failure();
        stored.code = given.code;
        stored.position = given.position;
        text.characters.push_back(stored);
    }
    return text;
}

} // namespace

vwd_node* vwd_create_text_node(vwd_context* context, int count, const vwd_char* characters) {
    return vwd_call(context, [&] { return vwd_make_node(*context, Build(count, characters)); });
}

bool vwd_set_text(vwd_context* context, vwd_node* leaf, int count, const vwd_char* characters) {
    return vwd_call(context, [&] {
        if (!std::holds_alternative<vwd_text>(leaf->content))
            return false;
        leaf->content = Build(count, characters);
        context->backend.text_changed(*context, *leaf);
        return true;
    });
}

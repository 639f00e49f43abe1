#include "rxapi11/rip/text_draw.h"

#include "rxapi11/fh/raster.h"
#include "rxapi11/rip/effects_font.h"
#include "rxapi11/ssc/scanner.h"

#include <algorithm>

// The text with the room that a pen needs around its characters.
static Ref<const rip_text> stroked_text(const rip_text& text, float pen) {
    auto wider = make_counted<rip_text>(text);
    for (auto& [glyph, x, y, box] : wider->characters)
        if (!box.empty())
            box = {box.x0 - pen, box.y0 - pen, box.x1 + pen, box.y1 + pen};
    return wider;
}

// Whether no pixel is painted twice.
static bool is_plain(const rip_text& text, const rip_stroke_style* stroke) {
    if (text.characters.size() > 1)
        return false;
    return text.characters.empty() ||
           fh_char_draw_style(fh_char_of(*text.characters[0].glyph), stroke) !=
               rip_draw_style::winding_counting;
}

rip_node_ref rip_node_new_text(Ref<const rip_text> text, Ref<const rip_paint> paint,
                               Ref<const rip_stroke_style> stroke, bool antialiased) {
    auto node = make_counted<rip_node>();
    node->leaf = sur_leaf::text;
    node->antialiased = antialiased;
    node->opaque = paint->opaque();
    node->plain_coverage = is_plain(*text, stroke.get());
    if (stroke && stroke->draw_style == rip_draw_style::stroked)
        text = stroked_text(*text, float(ssc_stroke_extent(stroke.get())));
    node->text = std::move(text);
    node->paint = std::move(paint);
    node->stroke = std::move(stroke);
    return node;
}

static rip_node_ref nothing(Core& core, bool antialiased) {
    rip_paint invisible;
    invisible.opacity = 0;
    return rip_node_new_page_fill(rip_intern_paint(core, invisible), antialiased);
}

static bool makes_own_node(const rip_character& character) {
    return fh_char_is_effects_font(fh_char_of(*character.glyph));
}

rip_node_ref rip_draw_text(Core& core, Ref<const rip_text> text, Ref<const rip_paint> paint,
                           Ref<const rip_stroke_style> stroke, bool antialiased) {
    const auto& characters = text->characters;
    if (!paint->edge_blended() && std::ranges::none_of(characters, makes_own_node))
        return rip_node_new_text(std::move(text), std::move(paint), std::move(stroke), antialiased);

    rip_node_ref drawn;
    for (size_t first = 0, end = 1; first < characters.size(); first = end++) {
        const auto& [glyph, x, y, box] = characters[first];
        if (box.empty())
            continue;
        rip_node_ref piece;
        if (makes_own_node(characters[first])) {
            piece = fh_char_make_node(core, fh_char_of(*glyph), x, y);
        } else if (paint->edge_blended()) {
            piece = rip_node_new_edge_blend_path(
                fh_cache_char_path(fh_char_of(*glyph), float(x), float(y)), paint, antialiased);
        } else {
            while (end < characters.size() && !makes_own_node(characters[end]))
                end++;
            piece = rip_node_new_text(rip_text_range(*text, first, end - first), paint, stroke,
                                      antialiased);
        }
        if (!piece)
            return nullptr;
        drawn = drawn ? rip_node_new_composite(std::move(piece), sur_over, std::move(drawn))
                      : std::move(piece);
    }
    return drawn ? drawn : nothing(core, antialiased);
}

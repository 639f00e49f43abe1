#include "rxapi11/rip/draw.h"

#include "rxapi11/rip/device.h"
#include "rxapi11/rip/text_draw.h"

namespace {

// Only the colour space of printing inks takes colours of four values, and no others.
bool colour_suits_space(Core& core) {
    const rip_gc& gc = rip_current_gc(core);
    if (gc.colour.kind == rip_paint_kind::tile)
        return true;
    const bool inks = gc.space.space == csc_cmyk_image_setter;
    const int32_t count = inks ? 4 : 3;
    const bool flat = gc.colour.kind == rip_paint_kind::flat;
    if (gc.colour.first.count == count && (flat || gc.colour.last.count == count))
        return true;
    return error_issue(core, inks ? 1301201 : 1301202);
}

rip_node_ref draw(Core& core, const Ref<img_source>& source) {
    return rip_draw_image(core, source, rip_current_matrix(core), rip_current_gc(core).image_style,
                          rip_is_antialiased(core));
}

rip_node_ref draw(Core& core, const Ref<const rip_path>& path) {
    Ref<const rip_paint> paint = rip_current_paint(core);
    if (!paint)
        return nullptr;
    return rip_draw_path(path, std::move(paint), rip_current_stroke_style(core),
                         rip_is_antialiased(core));
}

rip_node_ref draw(Core& core, const Ref<const rip_text>& text) {
    Ref<const rip_paint> paint = rip_current_paint(core);
    if (!paint)
        return nullptr;
    // Letters are filled the way their font wants it, unless they are to be drawn like paths.
    const bool like_paths = rip_current_gc(core).font_draw_style == rip_draw_style::odd_even;
    return rip_draw_text(core, text, std::move(paint),
                         like_paths ? rip_current_stroke_style(core) : nullptr,
                         rip_is_antialiased(core));
}

} // namespace

rip_node_ref rip_draw(Core& core, const rip_material& material) {
    if (const auto* node = std::get_if<rip_node_ref>(&material))
        return *node;
    if (!colour_suits_space(core))
        return nullptr;
    if (const auto* path = std::get_if<Ref<const rip_path>>(&material))
        return draw(core, *path);
    if (const auto* text = std::get_if<Ref<const rip_text>>(&material))
        return draw(core, *text);
    return draw(core, std::get<Ref<img_source>>(material));
}

rip_node_ref rip_draw_page(Core& core) {
    Ref<const rip_paint> paint = rip_current_paint(core);
    return paint ? rip_page_fill(core, std::move(paint), rip_is_antialiased(core)) : nullptr;
}

// Fonts, their characters, and texts.
#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/fh/font.h"
#include "rxapi11/rip/state.h"
#include "rxapi11/rip/text_state.h"
#include "rxapi11/ros/encodings.h"

#include <cstring>

namespace {

fh_font* given(Ref<const fh_font> font) {
    return const_cast<fh_font*>(font.release());
}

Ref<const fh_font> shared(fh_font* font) {
    return Ref<const fh_font>(font);
}

// Points follow each other as pairs of numbers.
Ref<const rip_path> outline_of(int edge_count, const int* segments, const double* const* edges) {
    rip_path_builder builder;
    for (int i = 0; i < edge_count; i++) {
        const double* p = edges[i];
        const auto point = [&p] {
            const rip_point result = {float(p[0]), float(p[1])};
            p += 2;
            return result;
        };
        builder.move_to(point());
        for (int segment = 0; segment < segments[i]; segment++) {
            const rip_point control1 = point(), control2 = point();
            builder.curve_to(control1, control2, point());
        }
        builder.end_edge(false);
    }
    return builder.take();
}

RX_RawFontInfo raw_info(const fh_font_information& font) {
    const platform::FontMetrics& m = font.metrics;
    RX_RawFontInfo info = {};
    std::strncpy(info.type, font.type, sizeof info.type - 1);
    info.ascender = m.ascender;
    info.descender = m.descender;
    info.win_ascent = m.windows_ascent;
    info.win_descent = m.windows_descent;
    info.line_gap = m.line_gap;
    info.units_per_em = m.units_per_em;
    info.italic_angle = m.italic_angle;
    info.underline_position = m.underline_position;
    info.underline_width = m.underline_width;
    info.strikeout_position = m.strikeout_position;
    info.strikeout_width = m.strikeout_width;
    return info;
}

int write_vector(std::optional<rip_point> vector, double* dx, double* dy) {
    if (vector) {
        *dx = vector->x;
        *dy = vector->y;
    }
    return vector.has_value();
}

RX_Gob* new_text(Core& core, std::u16string_view text, const float* advances, bool kerning) {
    const std::vector<fh_code> codes = rip_text_codes(text);
    rip_text_options options;
    if (advances)
        options.widths = {advances, codes.size()};
    options.kerning = kerning;
    Ref<const rip_text> made = rip_make_text(core, codes, options);
    return made ? make_counted<RX_Gob>(std::move(made)).release() : nullptr;
}

} // namespace

fh_font* RX_load_font(const char* name, fh_font* fallback) {
    return exported(
        [&](Core& core) { return fh_load_font(core, name, shared(fallback)).release(); });
}
fh_font* RX_make_font(int fill_rule, fh_font* base) {
    return exported(
        [&](Core&) { return fh_make_font(rip_draw_style(fill_rule), shared(base)).release(); });
}
int RX_close_font(fh_font* font) {
    Ref<fh_font>::adopt(font);
    return 1;
}
fh_font* RX_get_std_font(int number) {
    return exported([&](Core& core) { return given(rip_get_std_font(core, number)); });
}

int RX_gc_font(fh_font* font, double size) {
    return exported([&](Core& core) {
        if (!font)
            return false;
        rip_gc_set_font(core, shared(font));
        if (size != 0)
            rip_gc_set_font_matrix(core, {size, 0, 0, size});
        return true;
    });
}
int RX_gc_std_font(int number, double size) {
    const Ref<fh_font> font = Ref<fh_font>::adopt(RX_get_std_font(number));
    return RX_gc_font(font.get(), size);
}
int RX_gc_load_font_defaults() {
    return exported(rip_gc_load_font_defaults);
}

int RX_add_char_to_font(fh_font* font, int code, int edge_count, const int* segments,
                        const double* const* outlines, const RX_CharacterMetrics* metrics) {
    return exported([&](Core& core) {
        const RX_CharacterMetrics& m = *metrics;
        if (!m.has_horizontal && !m.has_vertical)
            return error_issue(core, 1201019, "char_data");
        const fh_setting horizontal = {{m.x, m.y}, {m.dx, m.dy}};
        const fh_setting vertical = {{m.vertical_x, m.vertical_y}, {m.vertical_dx, m.vertical_dy}};
        return fh_add_char(core, *font, {code, false}, outline_of(edge_count, segments, outlines),
                           m.has_horizontal ? horizontal : vertical,
                           m.has_vertical ? vertical : horizontal);
    });
}
int RX_delete_char_from_font(fh_font* font, int code) {
    return exported([&](Core& core) { return fh_delete_char(core, *font, {code, false}); });
}

int RX_font_fill_rule(fh_font* font) {
    return font ? int(font->typeface->fill_rule) : 0;
}
int RX_font_info(fh_font* font, RX_FontInfo* info) {
    static_assert(sizeof *info == 144);
    return exported([&](Core&) {
        if (!font)
            return false;
        const fh_font_information information = font->typeface->information();
        *info = {};
        std::strncpy(info->type, information.type, sizeof info->type - 1);
        info->ascender = information.ascender();
        info->descender = information.descender();
        info->raw = raw_info(information);
        return true;
    });
}
int RX_raw_font_info(fh_font* font, RX_RawFontInfo* info) {
    static_assert(sizeof *info == 80);
    return exported([&](Core&) {
        if (font)
            *info = raw_info(font->typeface->information());
        return font != nullptr;
    });
}
int RX_next_char(fh_font* font, int code) {
    return exported([&](Core& core) {
        const auto next = font ? fh_next_char(core, *font, code) : std::nullopt;
        return std::max(next.value_or(0), 0);
    });
}

int RX_char_metrics(int code, double* dx, double* dy) {
    return exported([&](Core& core) {
        return write_vector(rip_char_metrics(core, {code, false}), dx, dy);
    });
}
int RX_raw_char_metrics(int code, int* metrics) {
    return exported([&](Core& core) {
        const auto measured = rip_raw_char_metrics(core, {code, false});
        if (measured) {
            const auto& [x_min, y_min, x_max, y_max] = measured->box;
            const int numbers[] = {measured->advance_width,
                                   measured->advance_height,
                                   measured->top_side_bearing,
                                   x_min,
                                   x_max,
                                   y_min,
                                   y_max};
            std::copy(std::begin(numbers), std::end(numbers), metrics);
        }
        return measured.has_value();
    });
}
int RX_kerning_adjustment(int first, int second, double* dx, double* dy) {
    return exported([&](Core& core) {
        return write_vector(rip_kerning_adjustment(core, {first, false}, {second, false}), dx, dy);
    });
}

RX_Gob* RX_text(const char* text, const float* advances, int, int kerning, int encoding) {
    return exported([&](Core& core) {
        return new_text(core, ros_to_utf16(text, rip_text_encoding(core, encoding)), advances,
                        kerning != 0);
    });
}
RX_Gob* RX_wtext(const RX_Unit* text, int count, const float* advances, int, int kerning) {
    return exported([&](Core& core) {
        const auto* units = reinterpret_cast<const char16_t*>(text);
        return new_text(core, {units, size_t(std::max(count, 0))}, advances, kerning != 0);
    });
}
RX_Gob* RX_local_text(const char* text) {
    return RX_text(text, nullptr, 0, 0, 0);
}
RX_Gob* RX_text_path(RX_Gob* text) {
    return exported([&](Core& core) -> RX_Gob* {
        if (!text || !text->text()) {
            error_issue(core, 1201020);
            return nullptr;
        }
        return make_counted<RX_Gob>(rip_text_to_path(**text->text())).release();
    });
}

#include "rxapi11/rip/text_state.h"

#include "rxapi11/fh/character.h"
#include "rxapi11/rip/effects_font.h"
#include "rxapi11/rip/pen.h"
#include "rxapi11/rip/state.h"

#include <array>
#include <string>

namespace {

struct StandardFont {
    const char* name;
    // Where characters come from that the first typeface lacks, in this order.
    std::span<const char* const> others;
};

constexpr const char* with_serifs[] = {"Symbol", "WingDings", "ＭＳ 明朝", "MS Mincho"};
constexpr const char* without_serifs[] = {"Symbol", "WingDings", "ＭＳ ゴシック", "MS Gothic"};
constexpr const char* fixed_width[] = {"ＭＳ ゴシック", "MS Gothic"};

constexpr std::array<StandardFont, 12> standard_fonts = {{
    {"family=Times New Roman", with_serifs},
    {"family=Times New Roman;weight=700", with_serifs},
    {"family=Times New Roman;italic=1", with_serifs},
    {"family=Times New Roman;weight=700;italic=1", with_serifs},
    {"family=Arial", without_serifs},
    {"family=Arial;weight=700", without_serifs},
    {"family=Arial;italic=1", without_serifs},
    {"family=Arial;weight=700;italic=1", without_serifs},
    {"family=Courier New", fixed_width},
    {"family=Courier New;weight=700", fixed_width},
    {"family=Courier New;italic=1", fixed_width},
    {"family=Courier New;weight=700;italic=1", fixed_width},
}};

struct LoadedFonts {
    std::array<Ref<const fh_font>, standard_fonts.size()> fonts;
};

Ref<const fh_font> load(Core& core, const StandardFont& font) {
    const std::string prefix = "[font]";
    Ref<const fh_font> chain;
    for (auto other = font.others.rbegin(); other != font.others.rend(); ++other) {
        ErrorsAside aside(core);
        if (Ref<fh_font> longer = fh_load_font(core, prefix + *other, chain))
            chain = longer;
    }
    return fh_load_font(core, prefix + font.name, chain);
}

bool is_code(Core& core, fh_code code) {
    constexpr int32_t last_code = 0x10FFFF;
    return (code.value >= -1 && code.value <= last_code) || error_issue(core, 1301028, code.value);
}

// The character as large as on the page, not on the device.
Ref<const fh_char> character_of(Core& core, fh_code code) {
    const fh_font* font = is_code(core, code) ? rip_current_font(core) : nullptr;
    const rip_gc& gc = rip_current_gc(core);
    return font ? fh_get_char(core, *font, code, gc.font_matrix, gc.vertical) : nullptr;
}

} // namespace

Ref<const fh_font> rip_get_std_font(Core& core, int32_t number) {
    if (number < 0 || size_t(number) >= standard_fonts.size())
        return nullptr;
    Ref<const fh_font>& font = core.state<LoadedFonts>().fonts[size_t(number)];
    if (!font)
        font = load(core, standard_fonts[size_t(number)]);
    return font;
}

void rip_free_std_fonts(Core& core) {
    core.state<LoadedFonts>() = {};
}

const fh_font* rip_current_font(Core& core) {
    const Counted* font = rip_current_gc(core).font.get();
    return font ? static_cast<const fh_font*>(font) : rip_get_std_font(core, 0).get();
}

bool rip_uses_symbol_font(Core& core) {
    const Counted* font = rip_current_gc(core).font.get();
    return font && static_cast<const fh_font*>(font)->typeface->is_symbol_font();
}

ros_encoding rip_text_encoding(Core& core, int32_t number) {
    return rip_uses_symbol_font(core) ? ros_symbol_font : ros_numbered_encoding(number);
}

bool rip_gc_load_font_defaults(Core& core) {
    const Ref<const fh_font> font(rip_current_font(core));
    if (!font)
        return false;
    const auto defaults = fh_font_load_defaults(*font);
    rip_gc_apply_defaults(core, defaults);
    return !defaults.empty() || error_issue(core, 1302008);
}

Ref<const rip_text> rip_make_text(Core& core, std::span<const fh_code> codes,
                                  const rip_text_options& options) {
    rip_pen& pen = rip_current_pen(core);
    if (!pen.has_point) {
        error_issue(core, 1202009);
        return nullptr;
    }
    if (pen.edge_started)
        pen.builder.end_edge(true);
    pen.edge_started = false;
    const fh_font* font = rip_current_font(core);
    if (!font)
        return nullptr;
    const rip_gc& gc = rip_current_gc(core);
    return rip_text_layout(core, codes, options,
                           {*font, gc.font_matrix, gc.vertical, rip_current_matrix(core)},
                           pen.point);
}

std::optional<rip_point> rip_char_metrics(Core& core, fh_code code) {
    const Ref<const fh_char> character = character_of(core, code);
    return character ? std::optional(character->advance) : std::nullopt;
}

std::optional<platform::GlyphMetrics> rip_raw_char_metrics(Core& core, fh_code code) {
    const Ref<const fh_char> character = character_of(core, code);
    return character ? character->typeface->measure(character->code) : std::nullopt;
}

std::optional<rip_point> rip_kerning_adjustment(Core& core, fh_code first, fh_code second) {
    const Ref<const fh_char> left = character_of(core, first);
    const Ref<const fh_char> right = left ? character_of(core, second) : nullptr;
    return right ? std::optional(fh_char_kerning(*left, *right)) : std::nullopt;
}

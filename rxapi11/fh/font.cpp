#include "rxapi11/fh/font.h"

#include "platform/fonts/font_cache.h"
#include "rxapi11/fh/cache.h"
#include "rxapi11/fh/effects_typeface.h"
#include "rxapi11/fh/font_name.h"
#include "rxapi11/fh/installed.h"
#include "rxapi11/fh/user_typeface.h"
#include "rxapi11/general/file_system.h"

// Makes the names known to those who open fonts as files.
[[maybe_unused]] static const bool knows_font_files = [] {
    set_font_file_finder([](std::string_view name) {
        const auto request = fh_font_request(name);
        const auto choice = request ? platform::ChooseFont(*request) : std::nullopt;
        return choice ? choice->font->path : std::string();
    });
    return true;
}();

static Ref<fh_typeface> read_typeface(std::string contents) {
    if (fh_is_effects_font_file(contents))
        return fh_read_effects_font(contents);
    std::error_code error;
    const auto font = platform::Font::FromMemory(std::move(contents), 0, {}, error);
    return font ? Ref<fh_typeface>(new fh_installed_typeface(font)) : nullptr;
}

static Ref<fh_typeface> open_file(Core& core, std::string_view name) {
    const auto contents = stream_load(core, name);
    if (!contents) {
        error_cannot_open(core, name);
        return nullptr;
    }
    Ref<fh_typeface> typeface = read_typeface({contents->begin(), contents->end()});
    if (!typeface)
        error_issue(core, 1301046, "Font", name);
    return typeface;
}

Ref<fh_font> fh_load_font(Core& core, std::string_view name, Ref<const fh_font> fallback) {
    const auto request = fh_font_request(name);
    Ref<fh_typeface> typeface;
    if (!request)
        typeface = open_file(core, name);
    else if (const auto font = platform::OpenFont(*request))
        typeface = fh_typeface_of(core, font);
    if (!typeface) {
        error_issue(core, 601019, name);
        return nullptr;
    }
    const bool vertical = request && request->face.starts_with('@');
    return make_counted<fh_font>(typeface, std::move(fallback), vertical);
}

Ref<fh_font> fh_make_font(rip_draw_style fill_rule, Ref<const fh_font> base) {
    return make_counted<fh_font>(Ref<fh_typeface>(new fh_user_typeface(fill_rule)), std::move(base),
                                 false);
}

static fh_user_typeface* user_typeface(Core& core, fh_font& font) {
    auto* typeface = dynamic_cast<fh_user_typeface*>(font.typeface.get());
    if (!typeface)
        error_issue(core, 1301083);
    return typeface;
}

bool fh_add_char(Core& core, fh_font& font, fh_code code, Ref<const rip_path> outline,
                 const fh_setting& horizontal, const fh_setting& vertical) {
    fh_user_typeface* typeface = user_typeface(core, font);
    if (!typeface)
        return false;
    typeface->characters.insert_or_assign(
        code, fh_user_character{std::move(outline), horizontal, vertical});
    fh_forget_char(core, *typeface, code);
    return true;
}

bool fh_delete_char(Core& core, fh_font& font, fh_code code) {
    fh_user_typeface* typeface = user_typeface(core, font);
    if (!typeface || typeface->characters.erase(code) == 0)
        return false;
    fh_forget_char(core, *typeface, code);
    return true;
}

constexpr int32_t last_code = 0xFFFF;

std::optional<int32_t> fh_next_char(Core& core, const fh_font& font, int32_t code) {
    if (code < -1 || code > last_code) {
        error_issue(core, 1301028, code);
        return std::nullopt;
    }
    int32_t next = last_code + 1;
    for (const fh_font* link = &font; link; link = link->next.get()) {
        const int32_t candidate = link->typeface->next_code(code);
        if (candidate >= 0)
            next = std::min(next, candidate);
    }
    return next > last_code ? -1 : next;
}

std::optional<int32_t> fh_char_glyph_id(const fh_font& font, int32_t glyph) {
    return font.typeface->code_of_glyph(glyph);
}

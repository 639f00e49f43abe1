#include "rxapi11/fh/cache.h"

#include "platform/fonts/font_cache.h"
#include "rxapi11/fh/installed.h"

#include <algorithm>

namespace {

// Bounds of what is kept; a page seldom needs a tenth of it.
constexpr size_t most_strikes = 256;
constexpr size_t most_characters = 20'000;
constexpr size_t most_typefaces = 64;

struct Cache {
    std::vector<Ref<fh_strike>> strikes; // the last one used is first
    std::vector<Ref<fh_installed_typeface>> typefaces;

    void make_room() {
        std::erase_if(strikes, [](const Ref<fh_strike>& strike) {
            return strike->typeface->fonts == 0 && !strike->typeface->can_return;
        });
        size_t characters = 0, kept = 0;
        while (kept < std::min(strikes.size(), most_strikes) && characters <= most_characters)
            characters += strikes[kept++]->count;
        strikes.resize(kept);
    }
};

} // namespace

Ref<fh_strike> fh_find_strike(Core& core, const Ref<fh_typeface>& typeface,
                              const rip_linear& matrix, bool vertical) {
    auto& strikes = core.state<Cache>().strikes;
    const auto found = std::ranges::find_if(strikes, [&](const Ref<fh_strike>& strike) {
        return strike->typeface.get() == typeface.get() && strike->matrix == matrix &&
               strike->vertical == vertical;
    });
    if (found != strikes.end()) {
        std::rotate(strikes.begin(), found, found + 1);
        return strikes.front();
    }
    core.state<Cache>().make_room();
    auto strike = make_counted<fh_strike>();
    strike->typeface = typeface;
    strike->matrix = matrix;
    strike->vertical = vertical;
    strikes.insert(strikes.begin(), strike);
    return strike;
}

Ref<fh_typeface> fh_typeface_of(Core& core, const std::shared_ptr<const platform::Font>& font) {
    auto& typefaces = core.state<Cache>().typefaces;
    for (const auto& typeface : typefaces)
        if (typeface->font == font)
            return typeface;
    if (typefaces.size() >= most_typefaces)
        std::erase_if(typefaces, [](const auto& typeface) { return typeface->references() == 1; });
    typefaces.push_back(make_counted<fh_installed_typeface>(font));
    typefaces.back()->can_return = true;
    return typefaces.back();
}

void fh_forget_char(Core& core, const fh_typeface& typeface, fh_code code) {
    for (const Ref<fh_strike>& strike : core.state<Cache>().strikes)
        if (strike->typeface.get() == &typeface)
            strike->place(code) = {};
}

void fh_compact(Core& core) {
    core.state<Cache>() = {};
    platform::CompactFonts();
}

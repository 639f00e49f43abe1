#include "platform/draw/font.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <tuple>

#include "platform/base/text.h"

namespace platform {
namespace {

struct LessFont {
    static auto Key(const LogFont& f) {
        return std::tie(f.face, f.height, f.weight, f.italic, f.underline, f.strike_out,
                        f.character_set);
    }
    bool operator()(const LogFont& a, const LogFont& b) const { return Key(a) < Key(b); }
};

} // namespace

FontHandle CreateFontIndirect(const LogFont& font) {
    static std::mutex mutex;
    static std::set<LogFont, LessFont> fonts; // Its elements never move.
    const std::lock_guard lock(mutex);
    return &*fonts.insert(font).first;
}

FontHandle GetDefaultGuiFont() {
    static const FontHandle font = CreateFontIndirect({.face = "Noto Sans", .height = -13});
    return font;
}

std::vector<FontFamily> EnumFontFamilies(int character_set) {
    std::vector<FontFamily> families;
    for (const InstalledFont& font : InstalledFonts()) {
        for (const int set : font.character_sets) {
            const auto same = [&](const FontFamily& family) {
                return family.character_set == set && EqualNoCase(family.face, font.face);
            };
            // The styles of a face stand one after the other.
            const size_t newest = families.size() - std::min<size_t>(families.size(), 64);
            if ((character_set == default_charset || character_set == set) &&
                std::none_of(families.begin() + static_cast<ptrdiff_t>(newest), families.end(),
                             same))
                families.push_back({font.face, set, font.fixed_pitch});
        }
    }
    return families;
}

} // namespace platform

#include "rxapi11/rip/text.h"

#include "rxapi11/fh/raster.h"

#include <algorithm>

Ref<const rip_text> rip_text_range(const rip_text& text, size_t first, size_t count) {
    const auto& all = text.characters;
    first = std::min(first, all.size());
    const auto begin = all.begin() + ptrdiff_t(first);
    auto part = make_counted<rip_text>();
    part->characters.assign(begin, begin + ptrdiff_t(std::min(count, all.size() - first)));
    return part;
}

Ref<const rip_text> rip_text_concat(const rip_text& first, const rip_text& second) {
    auto both = make_counted<rip_text>(first);
    both->characters.insert(both->characters.end(), second.characters.begin(),
                            second.characters.end());
    return both;
}

Ref<const rip_path> rip_text_to_path(const rip_text& text) {
    auto path = make_counted<rip_path>();
    for (const rip_character& character : text.characters) {
        const auto outline = fh_cache_char_path(fh_char_of(*character.glyph), float(character.x),
                                                float(character.y));
        path->edges.insert(path->edges.end(), outline->edges.begin(), outline->edges.end());
    }
    return path;
}

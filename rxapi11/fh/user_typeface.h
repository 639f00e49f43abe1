// Typefaces whose characters a job draws itself, in 2,048 units an em.
#pragma once

#include "rxapi11/fh/typeface.h"

#include <map>

struct fh_user_character {
    Ref<const rip_path> outline;
    fh_setting horizontal;
    fh_setting vertical;
};

class fh_user_typeface final : public fh_typeface {
public:
    explicit fh_user_typeface(rip_draw_style fill_rule) : fh_typeface(2048, fill_rule) {}

    bool has(fh_code code) const override { return characters.contains(code); }
    std::optional<fh_shape> shape(fh_code code, bool vertical) const override;
    std::optional<platform::GlyphMetrics> measure(fh_code code) const override;
    int32_t next_code(int32_t code) const override;
    fh_font_information information() const override;

    std::map<fh_code, fh_user_character> characters;
};

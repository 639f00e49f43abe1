#include "rxapi11/general/stroke.h"

#include "rxapi11/general/core.h"
#include "rxapi11/general/interning.h"

namespace {

struct StrokeTraits {
    static size_t hash(const rip_stroke_style& s) {
        InternHash hash;
        hash.add(uint32_t(s.draw_style)).add(s.width).add(s.miter_limit).add(s.dash_offset);
        hash.add(float(s.matrix.a)).add(float(s.matrix.b));
        return hash.add(float(s.matrix.c)).add(float(s.matrix.d)).value();
    }

    static bool equal(const rip_stroke_style& a, const rip_stroke_style& b) {
        return a.draw_style == b.draw_style && a.width == b.width &&
               a.miter_limit == b.miter_limit && a.join == b.join && a.cap == b.cap &&
               a.dash_offset == b.dash_offset && a.dashes == b.dashes && a.matrix == b.matrix;
    }

    static void normalize(rip_stroke_style& s) {
        if (s.draw_style != rip_draw_style::stroked) {
            const rip_draw_style kept = s.draw_style;
            s = rip_stroke_style();
            s.draw_style = kept;
        }
    }
};

using StrokeTable = InternTable<rip_stroke_style, StrokeTraits>;

} // namespace

Ref<const rip_stroke_style> rip_intern_stroke_style(Core& core, const rip_stroke_style& style) {
    return core.state<StrokeTable>().find_or_add(style);
}

// Equal paints and equal stroke styles are one object each, so that the passes over a page compare
// them by their addresses.
#include "rxapi11/rip/paint.h"
#include "rxapi11/rip/stroke.h"

#include <algorithm>
#include <bit>
#include <unordered_set>

namespace {

class Hash {
public:
    Hash& add(uint32_t value) {
        sum = (sum ^ value) * 0x9E3779B97F4A7C15u;
        sum ^= sum >> 32;
        return *this;
    }
    Hash& add(float value) { return add(std::bit_cast<uint32_t>(value + 0.0f)); } // -0 equals 0
    Hash& add(rip_point p) { return add(p.x).add(p.y); }
    Hash& add(const rip_rgb& c) { return add(c[0]).add(c[1]).add(c[2]); }
    size_t value() const { return size_t(sum); }

private:
    uint64_t sum = 0;
};

struct PaintTraits {
    static size_t hash(const rip_paint& p) {
        Hash hash;
        hash.add(uint32_t(p.colour_kind)).add(uint32_t(p.opacity_kind));
        hash.add(p.colour).add(p.colour_from).add(p.opacity).add(p.opacity_from);
        return hash.add(p.tile_origin).value();
    }

    static bool equal(const rip_paint& a, const rip_paint& b) {
        return a.colour_kind == b.colour_kind && a.opacity_kind == b.opacity_kind &&
               a.colour_space == b.colour_space && a.colour == b.colour &&
               a.end_colour == b.end_colour && a.colour_from == b.colour_from &&
               a.colour_to == b.colour_to && a.opacity == b.opacity &&
               a.end_opacity == b.end_opacity && a.opacity_from == b.opacity_from &&
               a.opacity_to == b.opacity_to && a.tile == b.tile && a.tile_origin == b.tile_origin;
    }

    // Resets what the paint's kinds do not use, so that it cannot tell equal paints apart.
    static void normalize(rip_paint& p) {
        const auto colour = p.colour_kind, opacity = p.opacity_kind;
        if (colour == rip_paint_kind::tile) {
            p.colour_space = 0;
            p.colour = {};
        } else {
            p.tile = nullptr;
            p.tile_origin = {};
        }
        if (colour == rip_paint_kind::flat || colour == rip_paint_kind::tile)
            p.end_colour = {};
        if (colour != rip_paint_kind::blend)
            p.colour_from = p.colour_to = {};
        if (opacity == rip_paint_kind::tile)
            p.opacity = 1;
        if (opacity == rip_paint_kind::flat || opacity == rip_paint_kind::tile)
            p.end_opacity = 1;
        if (opacity != rip_paint_kind::blend)
            p.opacity_from = p.opacity_to = {};
    }
};

struct StrokeTraits {
    static size_t hash(const rip_stroke_style& s) {
        Hash hash;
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

template <typename T, typename Traits>
class InternTable {
public:
    Ref<const T> find_or_add(const T& described) {
        T wanted = described;
        Traits::normalize(wanted);
        if (auto found = records.find(wanted); found != records.end())
            return *found;
        if (records.size() >= limit) {
            purge();
            limit = std::max(smallest_limit, 3 * records.size());
        }
        return *records.insert(Ref<const T>(make_counted<T>(std::move(wanted)))).first;
    }

    void purge() {
        std::erase_if(records,
                      [](const Ref<const T>& record) { return record->references() == 1; });
    }

private:
    struct Hasher {
        using is_transparent = void;
        size_t operator()(const T& record) const { return Traits::hash(record); }
        size_t operator()(const Ref<const T>& record) const { return Traits::hash(*record); }
    };
    struct Equal {
        using is_transparent = void;
        bool operator()(const Ref<const T>& a, const Ref<const T>& b) const { return a == b; }
        bool operator()(const T& a, const Ref<const T>& b) const { return Traits::equal(a, *b); }
        bool operator()(const Ref<const T>& a, const T& b) const { return Traits::equal(*a, b); }
    };

    static constexpr size_t smallest_limit = 45;
    std::unordered_set<Ref<const T>, Hasher, Equal, pool_allocator<Ref<const T>>> records;
    size_t limit = smallest_limit; // how many records to keep before the unused ones go
};

struct InternTables {
    InternTable<rip_paint, PaintTraits> paints;
    InternTable<rip_stroke_style, StrokeTraits> strokes;
};

} // namespace

Ref<const rip_paint> rip_intern_paint(Core& core, const rip_paint& paint) {
    return core.state<InternTables>().paints.find_or_add(paint);
}

Ref<const rip_stroke_style> rip_intern_stroke_style(Core& core, const rip_stroke_style& style) {
    return core.state<InternTables>().strokes.find_or_add(style);
}

void rip_purge_paints(Core& core) {
    core.state<InternTables>().paints.purge();
}

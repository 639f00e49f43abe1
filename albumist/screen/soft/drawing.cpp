// From finished layers to pixels: pictures of cached groups, the output, and memory of the caller.
#include "albumist/screen/soft/area_tools.h"
#include "albumist/screen/soft/soft_node.h"

namespace {

vwd_surface& Transparent() {
    static const auto surface = [] {
        vwd_paint paint;
        paint.alpha = 0;
        return vwd_surface_create_paint(paint);
    }();
    return *surface;
}

vwd_area Complement(vwd_area area) {
    area.complemented = !area.complemented;
    return area;
}

} // namespace

void vwd_draw_layer(vwd_context& context, const vwd_layer& layer, const vwd_area& area, bool clear,
                    int format, int origin_x, int origin_y, void* target) {
    if (area.empty())
        return;
    const vwd_pixel_functions& functions = vwd_get_pixel_functions(context, format);
    const vwd_rect box = vwd_area_get_bounds(area);
    for (const vwd_layer_item& item : layer.items) {
        const vwd_rect own = vwd_area_get_bounds(item.area);
        if (own.x0 >= box.x1 || own.x1 <= box.x0 || own.y0 >= box.y1 || own.y1 <= box.y0)
            continue;
        vwd_put_surface(functions, *item.shown.surface,
                        vwd_area_intersect(context, item.area, area), origin_x, origin_y, target);
    }
    if (clear)
        vwd_put_surface(functions, Transparent(), vwd_area_subtract(context, area, layer.area),
                        origin_x, origin_y, target);
}

// ---- Cached groups

namespace {

// The part of a layer that reaches without end, such as a fill; null when there is none.
const vwd_layer_item* UnboundedItem(const vwd_layer& layer) {
    const auto found =
        std::find_if(layer.items.begin(), layer.items.end(),
                     [](const vwd_layer_item& item) { return item.area.complemented; });
    return found == layer.items.end() ? nullptr : &*found;
}

// `area` is that of all items but the one without end.
vwd_area OpaquePart(vwd_context& context, const vwd_layer& layer, const vwd_area& area,
                    const vwd_layer_item* rest) {
    if (std::ranges::all_of(layer.items, &vwd_layer_item::opaque))
        return area;
    vwd_area_sum opaque(context);
    for (const vwd_layer_item& item : layer.items)
        if (item.opaque && &item != rest)
            opaque.Add(item.area);
    return opaque.Finish();
}

// To copy some more pixels of a finished picture is less work than to follow a ragged edge through
// all the groups above it.
vwd_area Coarse(vwd_area damage) {
    constexpr size_t ragged = 64;
    if (!damage.complemented && damage.bands.size() > ragged)
        vwd_area_set_rect(damage, vwd_area_get_bounds(damage));
    return damage;
}

// The cache's picture is shown in two parts, like a leaf's; a third goes on without end.
void ShowPicture(vwd_context& context, vwd_group_cache& cache, const vwd_layer& shown,
                 const vwd_area& area, const vwd_layer_item* rest) {
    const vwd_area opaque = OpaquePart(context, shown, area, rest);
    vwd_layer& layer = *cache.layer;
    layer.items.clear();
    const auto show = [&](size_t part, vwd_area where, vwd_surface_ref surface, bool is_opaque) {
        if (!where.empty())
            layer.items.push_back(
                {cache.ids[part], {}, std::move(where), {std::move(surface), 0}, is_opaque});
    };
    show(0, opaque, cache.picture, true);
    show(1, vwd_area_subtract(context, area, opaque), cache.picture, false);
    if (rest)
        show(2, rest->area, rest->shown.surface, rest->opaque);
    layer.area = rest ? vwd_area_unite(context, area, rest->area) : area;
}

} // namespace

const vwd_layer_ref& vwd_update_cache(vwd_context& context, vwd_group_cache& cache,
                                      const vwd_layer_ref& shown) {
    if (cache.drawn.IsCurrent(shown))
        return cache.layer;
    const vwd_layer_item* rest = UnboundedItem(*shown);
    const vwd_area area = rest ? Complement(rest->area) : shown->area;
    const vwd_rect box = vwd_area_get_bounds(area);
    // What scrolls behind a frame that stays is drawn into the same picture again.
    bool moved = cache.drawn.Moved(shown) &&
                 vwd_covers(vwd_moved(cache.picture->box(), shown->dx, shown->dy), box);
    if (moved)
        vwd_surface_offset(*cache.picture, shown->dx, shown->dy);
    if (moved && shown->unmoved.empty()) {
        vwd_shift_items(*cache.layer, shown->dx, shown->dy);
        vwd_note_move(*cache.layer, shown->dx, shown->dy, shown->damage, {});
        cache.drawn.See(shown);
        return cache.layer;
    }
    vwd_area damage = moved ? shown->unmoved : Coarse(cache.drawn.DamageOf(shown));
    if (!cache.picture || !vwd_covers(cache.picture->box(), box)) {
        cache.picture =
            vwd_surface_create(context, box.x0, box.y0, box.x1 - box.x0, box.y1 - box.y0, true);
        damage = vwd_area_everything();
        moved = false;
    }
    {
        const vwd_surface_guard lock(*cache.picture);
        vwd_pixel_target target = {reinterpret_cast<uint8_t*>(cache.picture->pixels),
                                   cache.picture->stride};
        vwd_draw_layer(context, *shown, vwd_area_intersect(context, area, damage), true,
                       VWD_FORMAT_BGRA, cache.picture->x, cache.picture->y, &target);
    }
    vwd_layer& layer = *cache.layer;
    const vwd_area before = layer.area;
    ShowPicture(context, cache, *shown, area, rest);
    if (moved)
        vwd_note_move(layer, shown->dx, shown->dy, shown->damage, std::move(damage));
    else
        layer.Change(
            vwd_area_intersect(context, damage, vwd_area_unite(context, before, layer.area)));
    cache.drawn.See(shown);
    return cache.layer;
}

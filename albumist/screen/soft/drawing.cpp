// From finished layers to pixels: pictures of cached groups, the output, and memory of the caller.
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

void ShowOn(vwd_layer_item& item, const vwd_area& area, vwd_surface_ref surface, bool opaque) {
    if (item.id == 0)
        item.id = vwd_new_item_id();
    item.area = area;
    item.shown.surface = std::move(surface);
    item.opaque = opaque;
}

} // namespace

const vwd_layer_ref& vwd_update_cache(vwd_context& context, vwd_group_cache& cache,
                                      const vwd_layer_ref& shown) {
    if (cache.drawn.IsCurrent(shown))
        return cache.layer;
    if (cache.drawn.OnlyMoved(shown)) {
        vwd_surface_offset(*cache.picture, shown->dx, shown->dy);
        vwd_move_layer(context, *cache.layer, shown->dx, shown->dy);
        cache.drawn.See(shown);
        return cache.layer;
    }
    const vwd_layer_item* rest = UnboundedItem(*shown);
    const vwd_area area = rest ? Complement(rest->area) : shown->area;
    const vwd_rect box = vwd_area_get_bounds(area);
    vwd_area damage = cache.drawn.DamageOf(shown);
    if (!cache.picture || !vwd_covers(cache.picture->box(), box)) {
        cache.picture =
            vwd_surface_create(context, box.x0, box.y0, box.x1 - box.x0, box.y1 - box.y0, true);
        damage = vwd_area_everything();
    }
    {
        const vwd_surface_guard lock(*cache.picture);
        vwd_pixel_target target = {reinterpret_cast<uint8_t*>(cache.picture->pixels),
                                   cache.picture->stride};
        vwd_draw_layer(context, *shown, vwd_area_intersect(context, area, damage), true,
                       VWD_FORMAT_BGRA, cache.picture->x, cache.picture->y, &target);
    }
    const bool opaque =
        area == shown->area && std::all_of(shown->items.begin(), shown->items.end(),
                                           [](const vwd_layer_item& item) { return item.opaque; });
    vwd_layer& layer = *cache.layer;
    layer.items.resize(rest ? 2 : 1);
    ShowOn(layer.items[0], area, cache.picture, opaque);
    if (rest)
        ShowOn(layer.items[1], rest->area, rest->shown.surface, rest->opaque);
    const vwd_area before =
        std::exchange(layer.area, rest ? vwd_area_unite(context, area, rest->area) : area);
    layer.Change(vwd_area_intersect(context, damage, vwd_area_unite(context, before, layer.area)));
    cache.drawn.See(shown);
    return cache.layer;
}

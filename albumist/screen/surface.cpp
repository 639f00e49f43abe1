#include "albumist/screen/surface.h"

#include <algorithm>

#include "albumist/screen/rects.h"
#include "albumist/screen/vwd_int.h"

namespace {

std::shared_ptr<vwd_image_surface> Wrap(int x, int y, vwd_image_ref image, bool persistent) {
    auto surface = std::make_shared<vwd_image_surface>();
    surface->x = x;
    surface->y = y;
    surface->persistent = persistent;
    surface->stride = image->stride;
    surface->image = std::move(image);
    return surface;
}

constexpr int16_t row_head_x = INT16_MIN;

vwd_row_head EmptyRow(bool unchanged) {
    vwd_row_head head = {};
    head.x = row_head_x;
    head.kind = VWD_RUN_END;
    head.unchanged = unchanged;
    return head;
}

void Move(vwd_segment& segment, int dx, int dy) {
    segment = {segment.x1 + dx, segment.y1 + dy, segment.x2 + dx, segment.y2 + dy};
}

} // namespace

std::shared_ptr<vwd_image_surface> vwd_surface_create(vwd_context& context, int x, int y, int width,
                                                      int height, bool persistent) {
    return Wrap(x, y, vwd_img_create(context.surface_pack_format, width, height), persistent);
}

std::shared_ptr<vwd_image_surface> vwd_surface_wrap_image(int x, int y, vwd_image& image,
                                                          bool persistent) {
    return Wrap(x, y, vwd_img_share(&image), persistent);
}

std::shared_ptr<vwd_paint_surface> vwd_surface_create_paint(const vwd_paint& paint) {
    auto surface = std::make_shared<vwd_paint_surface>();
    surface->paint = paint;
    return surface;
}

std::shared_ptr<vwd_command_surface> vwd_surface_create_commands(int first_row, int row_count,
                                                                 size_t first_block_words,
                                                                 size_t block_words) {
    auto surface = std::make_shared<vwd_command_surface>();
    surface->first_row = first_row;
    surface->rows.assign(static_cast<size_t>(std::max(row_count, 0)), EmptyRow(true));
    if (!surface->rows.empty())
        surface->rows[0].unchanged = false;
    surface->arena = std::make_shared<vwd_run_arena>();
    surface->arena->first_block_words = first_block_words;
    surface->arena->block_words = block_words;
    return surface;
}

void vwd_surface_set_bounds(vwd_context& context, vwd_image_surface& surface, int x, int y,
                            int width, int height) {
    vwd_img_reshape(*surface.image, context.surface_pack_format, width, height);
    surface.x = x;
    surface.y = y;
    surface.stride = surface.image->stride;
    surface.pixels = nullptr;
    surface.valid = {};
}

void vwd_surface_set_rects(vwd_context& context, vwd_image_surface& surface,
                           std::span<const vwd_rect> rects) {
    surface.valid = vwd_area_from_rects(context, rects);
}

void vwd_surface_offset(vwd_surface& surface, int dx, int dy) {
    if (surface.kind == VWD_SURFACE_IMAGE) {
        vwd_image_surface& image = vwd_as_image(surface);
        image.x += dx;
        image.y += dy;
        vwd_area_offset(image.valid, dx, dy);
    } else if (surface.kind == VWD_SURFACE_PAINT) {
        vwd_paint& paint = static_cast<vwd_paint_surface&>(surface).paint;
        if (paint.flags & VWD_PAINT_COLOUR_GRADIENT)
            Move(paint.colour_segment, dx, dy);
        if (paint.flags & VWD_PAINT_ALPHA_GRADIENT)
            Move(paint.alpha_segment, dx, dy);
    } else {
        vwd_command_surface& commands = vwd_as_commands(surface);
        commands.first_row += dy;
        if (dx == 0)
            return;
        for (vwd_row_head& head : commands.rows)
            for (vwd_run* run = head.next; run; run = run->next)
                run->x = static_cast<int16_t>(run->x + dx);
    }
}

void vwd_surface_extend_rows(vwd_command_surface& surface, int first_row, int row_count) {
    if (row_count <= 0)
        return;
    if (surface.rows.empty())
        surface.first_row = first_row;
    const int last_row = surface.first_row + static_cast<int>(surface.rows.size());
    const int new_last = std::max(last_row, first_row + row_count);
    if (first_row < surface.first_row) {
        surface.rows.insert(surface.rows.begin(),
                            static_cast<size_t>(surface.first_row - first_row), EmptyRow(true));
        surface.first_row = first_row;
        surface.rows[0].unchanged = false;
    }
    surface.rows.resize(static_cast<size_t>(new_last - surface.first_row), EmptyRow(true));
}

void vwd_surface_grow_to(vwd_context& context, std::shared_ptr<vwd_image_surface>& surface,
                         const vwd_rect& box) {
    if (vwd_covers(surface->box(), box))
        return;
    vwd_rect all = box;
    if (!surface->valid.empty()) {
        const vwd_rect valid = vwd_area_get_bounds(surface->valid);
        all = {std::min(box.x0, valid.x0), std::min(box.y0, valid.y0), std::max(box.x1, valid.x1),
               std::max(box.y1, valid.y1)};
    }
    // Room on all sides, so that a surface that grows bit by bit is not copied each time.
    const int room_x = (all.x1 - all.x0) / 16;
    const int room_y = (all.y1 - all.y0) / 16;
    auto grown =
        vwd_surface_create(context, all.x0 - room_x, all.y0 - room_y, all.x1 - all.x0 + 2 * room_x,
                           all.y1 - all.y0 + 2 * room_y, surface->persistent);
    std::vector<vwd_rect> rects;
    if (vwd_area_get_rects(surface->valid, rects) && !rects.empty()) {
        const vwd_surface_guard from(*surface, false, vwd_area_get_bounds(surface->valid));
        const vwd_surface_guard to(*grown);
        for (const vwd_rect& rect : rects)
            for (int y = rect.y0; y < rect.y1; ++y)
                std::copy_n(surface->at(rect.x0, y), rect.x1 - rect.x0, grown->at(rect.x0, y));
    }
    grown->valid = surface->valid;
    surface = std::move(grown);
}

// ---- Locks

void vwd_surface_lock(vwd_surface& surface, bool whole) {
    if (surface.kind == VWD_SURFACE_IMAGE)
        vwd_surface_lock_rect(surface, whole, vwd_as_image(surface).box());
}

void vwd_surface_lock_rect(vwd_surface& surface, bool whole, const vwd_rect& box) {
    if (surface.kind != VWD_SURFACE_IMAGE)
        return;
    vwd_image_surface& image = vwd_as_image(surface);
    vwd_img_lock(*image.image, whole,
                 {box.x0 - image.x, box.y0 - image.y, box.x1 - image.x, box.y1 - image.y});
    image.pixels = image.image->pixels;
    image.stride = image.image->stride;
}

void vwd_surface_unlock(vwd_surface& surface) {
    if (surface.kind != VWD_SURFACE_IMAGE)
        return;
    vwd_image_surface& image = vwd_as_image(surface);
    vwd_unlock_image(image.image.get());
    image.pixels = image.image->pixels;
}

// ---- Sharing

bool vwd_surface_is_shareable(const vwd_surface& surface) {
    if (surface.kind != VWD_SURFACE_IMAGE)
        return true;
    const vwd_image_surface& image = vwd_as_image(surface);
    return image.persistent && image.image->pack_format == VWD_PACK_NONE;
}

void vwd_surface_keep(vwd_command_surface& surface, const vwd_surface& from) {
    std::shared_ptr<const void> memory;
    if (from.kind == VWD_SURFACE_IMAGE)
        memory = {vwd_add_image_ref(vwd_as_image(from).image.get()), vwd_img_release};
    else if (from.kind == VWD_SURFACE_COMMANDS)
        memory = vwd_as_commands(from).arena;
    auto& kept = surface.arena->kept;
    if (memory && memory != surface.arena &&
        std::find(kept.begin(), kept.end(), memory) == kept.end())
        kept.push_back(std::move(memory));
}

void vwd_surface_get_memory_usage(const vwd_surface& surface, vwd_memory_usage& usage,
                                  bool with_record) {
    size_t bytes = 0;
    switch (surface.kind) {
    case VWD_SURFACE_IMAGE:
        bytes = vwd_img_memory_share(*vwd_as_image(surface).image) +
                (with_record ? sizeof(vwd_image_surface) : 0);
        usage.image_surfaces += bytes;
        break;
    case VWD_SURFACE_PAINT:
        bytes = with_record ? sizeof(vwd_paint_surface) : 0;
        usage.paint_surfaces += bytes;
        break;
    case VWD_SURFACE_COMMANDS: {
        const vwd_command_surface& commands = vwd_as_commands(surface);
        bytes = commands.rows.size() * sizeof(vwd_row_head) +
                commands.arena->words * sizeof(uint32_t) +
                (with_record ? sizeof(vwd_command_surface) : 0);
        usage.command_surfaces += bytes;
        break;
    }
    }
    usage.surfaces += bytes;
}

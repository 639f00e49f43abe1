#include "albumist/screen/soft/composite.h"

#include "albumist/screen/soft/parallel.h"
#include "albumist/screen/soft/run_composer.h"

namespace {

// With an image among them, some operators leave so few runs that pixels are better.
vwd_surface_kind ResultKind(vwd_composite_op op, vwd_surface_kind a, vwd_surface_kind b) {
    if (a == VWD_SURFACE_PAINT && b == VWD_SURFACE_PAINT)
        return VWD_SURFACE_PAINT;
    if (a != VWD_SURFACE_COMMANDS && b != VWD_SURFACE_COMMANDS)
        return VWD_SURFACE_IMAGE;
    const bool by_runs = a == VWD_SURFACE_IMAGE ? op == VWD_COMPOSE_IN || op == VWD_COMPOSE_OUT ||
                                                      op == VWD_COMPOSE_ATOP
                                                : b != VWD_SURFACE_IMAGE || op <= VWD_COMPOSE_OUT;
    return by_runs ? VWD_SURFACE_COMMANDS : VWD_SURFACE_IMAGE;
}

// ---- Images

// Gives a surface the image of another one. Runs elsewhere may still point into its old image,
// which lives on for them.
void TakeImage(vwd_image_surface& surface, vwd_image_surface& from) {
    surface.x = from.x;
    surface.y = from.y;
    surface.stride = from.stride;
    surface.image = std::move(from.image);
    surface.pixels = nullptr;
}

// Makes the surface cover the box. What is valid stays.
void Cover(vwd_context& context, vwd_image_surface& surface, const vwd_rect& box) {
    if (surface.valid.empty()) {
        TakeImage(surface, *vwd_surface_create(context, box.x0, box.y0, box.x1 - box.x0,
                                               box.y1 - box.y0, true));
        return;
    }
    std::shared_ptr<vwd_image_surface> grown(std::shared_ptr<void>(), &surface);
    vwd_surface_grow_to(context, grown, box);
    if (grown.get() != &surface)
        TakeImage(surface, *grown);
}

void BlendRows(vwd_composite_op op, const vwd_surface& a, const vwd_surface& b,
               const vwd_rect& rect, vwd_image_surface& out) {
    const int width = rect.x1 - rect.x0;
    constexpr int64_t worth_a_thread = 1 << 18;
    vwd_for_rows(rect.y0, rect.y1, width, worth_a_thread, [&](int y0, int y1) {
        std::vector<uint32_t> scratch_a;
        std::vector<uint32_t> scratch_b;
        for (int y = y0; y < y1; ++y)
            vwd_blend_row(vwd_factors_of(op), vwd_row_pixels(a, rect.x0, y, width, scratch_a),
                          vwd_row_pixels(b, rect.x0, y, width, scratch_b), width,
                          out.at(rect.x0, y));
    });
}

void ComposeImage(vwd_context& context, vwd_composite_op op, vwd_surface& a, vwd_surface& b,
                  const vwd_area& area, const vwd_area& changed, vwd_surface_ref& result) {
    if (!result || result->kind != VWD_SURFACE_IMAGE) {
        auto fresh = std::make_shared<vwd_image_surface>();
        fresh->persistent = true;
        result = std::move(fresh);
    }
    vwd_image_surface& image = vwd_as_image(*result);
    image.valid = vwd_area_subtract(context, area, changed);
    Cover(context, image, vwd_area_get_bounds(area));
    std::vector<vwd_rect> rects;
    vwd_area_get_rects(changed, rects);
    const vwd_rect changed_box = vwd_area_get_bounds(changed);
    const vwd_surface_guard lock(image);
    const vwd_surface_guard lock_a(a, false, changed_box);
    const vwd_surface_guard lock_b(b, false, changed_box);
    for (const vwd_rect& rect : rects)
        BlendRows(op, a, b, rect, image);
    image.valid = area;
}

// ---- Commands

std::shared_ptr<vwd_command_surface> MakeCommands(const vwd_rect& box) {
    const auto rows = static_cast<size_t>(box.y1 - box.y0);
    const size_t words = std::clamp<size_t>(rows * 24, 64, 16384);
    return vwd_surface_create_commands(box.y0, box.y1 - box.y0, words, words);
}

// Rows that were written again leave their old runs behind. When that gets too much, or too many
// surfaces are kept for them, everything is written anew.
bool IsWornOut(const vwd_command_surface& surface, size_t fresh_words) {
    constexpr size_t most_kept = 16;
    return surface.arena->words > 3 * fresh_words + 4096 || surface.arena->kept.size() > most_kept;
}

void ComposeRows(vwd_context& context, vwd_composite_op op, vwd_surface& a, vwd_surface& b,
                 const vwd_area& area, const vwd_area& changed, vwd_command_surface& out) {
    const vwd_rect box = vwd_area_get_bounds(changed);
    const vwd_area_rows area_rows = vwd_area_row_iterator_new(context, area, box.y0);
    const vwd_area_rows changed_rows = vwd_area_row_iterator_new(context, changed, box.y0);
    const vwd_rect all = vwd_area_get_bounds(area);
    const vwd_surface_guard lock_a(a, false, {all.x0, box.y0, all.x1, box.y1});
    const vwd_surface_guard lock_b(b, false, {all.x0, box.y0, all.x1, box.y1});
    for (int y = box.y0; y < box.y1; ++y) {
        const vwd_area_row row = vwd_area_row_iterator_next(*area_rows);
        if (!vwd_area_row_iterator_next(*changed_rows).intervals.empty())
            vwd_compose_row(op, a, b, y, row.intervals, out);
    }
}

void ComposeCommands(vwd_context& context, vwd_composite_op op, vwd_surface& a, vwd_surface& b,
                     const vwd_area& area, const vwd_area& changed, vwd_blend& result) {
    const vwd_rect box = vwd_area_get_bounds(area);
    const bool has_rows = result.surface && result.surface->kind == VWD_SURFACE_COMMANDS;
    const bool anew = !has_rows || changed == area ||
                      IsWornOut(vwd_as_commands(*result.surface), result.fresh_words);
    if (anew) {
        auto fresh = MakeCommands(box);
        if (has_rows) {
            vwd_command_surface& old = vwd_as_commands(*result.surface);
            old.first_row = fresh->first_row;
            old.rows = std::move(fresh->rows);
            old.arena = std::move(fresh->arena);
        } else {
            result.surface = std::move(fresh);
        }
    }
    vwd_command_surface& out = vwd_as_commands(*result.surface);
    vwd_surface_extend_rows(out, box.y0, box.y1 - box.y0);
    vwd_surface_keep(out, a);
    vwd_surface_keep(out, b);
    ComposeRows(context, op, a, b, area, anew ? area : changed, out);
    if (anew)
        result.fresh_words = out.arena->words;
}

} // namespace

void vwd_composite_surfaces(vwd_context& context, vwd_composite_op op, vwd_surface& a,
                            vwd_surface& b, const vwd_area& area, const vwd_area& changed,
                            vwd_blend& result) {
    switch (ResultKind(op, a.kind, b.kind)) {
    case VWD_SURFACE_PAINT:
        result.surface =
            vwd_surface_create_paint(vwd_blend_paints(op, vwd_as_paint(a), vwd_as_paint(b)));
        break;
    case VWD_SURFACE_IMAGE:
        ComposeImage(context, op, a, b, area, changed, result.surface);
        break;
    case VWD_SURFACE_COMMANDS:
        ComposeCommands(context, op, a, b, area, changed, result);
        break;
    }
}

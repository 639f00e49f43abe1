// Images: shown as they are where that is possible, else drawn through a filter.
#include "albumist/screen/soft/leaf_drawing.h"
#include "albumist/screen/soft/reach.h"
#include "albumist/screen/soft/resample.h"

namespace {

// The level of an image that is drawn, or the image itself.
struct Level {
    vwd_image* image;
    double scale;
    int odd_flags;
};

Level LevelOf(const vwd_mip_level& level) {
    return {level.image.get(), level.scale, level.odd_flags};
}

struct Choice {
    vwd_filter filter;
    Level fine;
    vwd_image* coarse = nullptr;
};

double ScaleOf(const vwd_matrix& device) {
    return std::sqrt(std::fabs(vwd_get_matrix_determinant(&device)));
}

vwd_filter PlainFilter(double scale, int flags) {
    if (scale < 1)
        return flags & VWD_RENDER_HINT ? vwd_filter::box : vwd_filter::nearest;
    return flags & VWD_RENDER_SMOOTH ? vwd_filter::bilinear : vwd_filter::nearest;
}

// Modes of VWD_RENDER_FILTER, from the quickest to the best.
constexpr int mix_nearest = 0x10;
constexpr int smooth = 0x20;
constexpr int mix_smooth = 0x30;

Choice ChooseLevel(const vwd_mip_pyramid& pyramid, double scale, int flags) {
    const vwd_mip_choice choice = vwd_mip_select_level(pyramid, scale);
    const auto& lower = pyramid.levels[static_cast<size_t>(choice.lower)];
    const auto& upper = pyramid.levels[static_cast<size_t>(choice.upper)];
    const int mode = flags & VWD_RENDER_FILTER;
    if (choice.lower != choice.upper && mode == mix_nearest)
        return {vwd_filter::mip_nearest, LevelOf(lower), upper.image.get()};
    if (choice.lower != choice.upper && mode == mix_smooth)
        return {vwd_filter::mip_bilinear, LevelOf(lower), upper.image.get()};
    const bool smoothed = scale < 1 ? mode >= smooth : (flags & VWD_RENDER_SMOOTH) != 0;
    return {smoothed ? vwd_filter::bilinear : vwd_filter::nearest, LevelOf(lower)};
}

// Shows a level whose pixels fall on whole pixels of the output, without copying anything. Nothing
// when they don't.
std::optional<vwd_leaf_picture> PlaceDirectly(vwd_context& context, const Level& level,
                                              vwd_matrix& device, int flags, bool opaque) {
    const double scale = 1 / level.scale;
    const vwd_matrix exact = {scale, 0, 0, scale, 0, 0};
    const vwd_mx_difference move = vwd_mx_compare(
        exact, device, vwd_geometry_tolerance,
        flags & VWD_RENDER_PRECISE ? vwd_precise_pixel_tolerance : vwd_loose_pixel_tolerance);
    if (move.change > VWD_MX_SHIFTED)
        return {};
    const int x = move.shift_x;
    const int y = move.shift_y;
    device = exact;
    device.tx = x;
    device.ty = y;
    vwd_leaf_picture picture;
    picture.surface = vwd_surface_wrap_image(x, y, *level.image, true);
    const vwd_rect box = vwd_as_image(*picture.surface).box();
    vwd_area_set_rect(picture.translucent, box);
    vwd_surface_set_area(vwd_as_image(*picture.surface), picture.translucent);
    if (opaque) {
        // The last texels of a level that was halved from an odd size are not whole.
        vwd_area_set_rect(picture.opaque,
                          {box.x0, box.y0, box.x1 - (level.odd_flags & VWD_ODD_WIDTH ? 1 : 0),
                           box.y1 - (level.odd_flags & VWD_ODD_HEIGHT ? 1 : 0)});
        vwd_area_subtract_in_place(context, picture.translucent, picture.opaque);
    }
    return picture;
}

// Where nothing from beyond the image shows. The partial texels of a halved level count as beyond.
vwd_area OpaqueArea(vwd_context& context, const Choice& choice, const vwd_matrix& level_matrix,
                    const vwd_rect& within) {
    vwd_real_rect opaque = vwd_reach_of(choice.filter, *choice.fine.image).opaque;
    opaque.x1 -= choice.fine.odd_flags & VWD_ODD_WIDTH ? 1 : 0;
    opaque.y1 -= choice.fine.odd_flags & VWD_ODD_HEIGHT ? 1 : 0;
    if (choice.coarse) { // It may have some of its own.
        opaque.x1 -= choice.fine.image->width % 2;
        opaque.y1 -= choice.fine.image->height % 2;
    }
    if (opaque.x0 >= opaque.x1 || opaque.y0 >= opaque.y1)
        return {};
    return vwd_area_of_quad_inner(context, vwd_map_rect(opaque, level_matrix), vwd_cell, within);
}

vwd_leaf_picture Resample(vwd_context& context, const Choice& choice, const vwd_matrix& device,
                          bool opaque, vwd_rect& reach) {
    const Level& fine = choice.fine;
    const vwd_matrix to_level = {fine.scale, 0, 0, fine.scale, 0, 0};
    const vwd_origin origin(device);
    const vwd_matrix local = vwd_mx_multiply(to_level, origin.rest);
    const vwd_real_rect outer = vwd_reach_of(choice.filter, *fine.image).outer;
    constexpr double largest = 1 << 30;
    for (const vwd_point& p : vwd_map_rect(outer, local))
        if (!(std::fabs(p.x) < largest && std::fabs(p.y) < largest))
            vwd_fail_out_of_range(context, false);
    const vwd_rect box = vwd_part_within(
        vwd_moved(vwd_quad_box(vwd_map_rect(outer, local)), origin.x, origin.y), reach);
    if (box.empty())
        return {};

    vwd_leaf_picture picture;
    auto surface =
        vwd_surface_create(context, box.x0, box.y0, box.x1 - box.x0, box.y1 - box.y0, true);
    {
        const vwd_image_lock lock_fine(fine.image, false);
        const vwd_image_lock lock_coarse(choice.coarse, false);
        const vwd_surface_guard lock(*surface);
        const double part = std::clamp(2 * (1 - fine.scale * ScaleOf(device)), 0.0, 1.0);
        vwd_resample(choice.filter, {fine.image, choice.coarse, static_cast<int>(65536 * part)},
                     local, vwd_moved(box, -origin.x, -origin.y), surface->pixels,
                     surface->stride / static_cast<int>(sizeof(uint32_t)));
    }
    const vwd_matrix placed = vwd_mx_multiply(to_level, device);
    picture.translucent =
        vwd_area_of_quad_outer(context, vwd_map_rect(outer, placed), vwd_cell, box);
    if (opaque) {
        picture.opaque = vwd_area_intersect(context, OpaqueArea(context, choice, placed, box),
                                            picture.translucent);
        vwd_area_subtract_in_place(context, picture.translucent, picture.opaque);
    }
    vwd_area_set_rect(surface->valid, surface->box());
    picture.surface = std::move(surface);
    return picture;
}

} // namespace

vwd_leaf_picture vwd_draw_image(vwd_context& context, const vwd_image_source& source,
                                vwd_matrix& device, int render_flags, bool opaque,
                                vwd_rect& reach) {
    if (vwd_image_source_is_empty(source) || !vwd_is_matrix_invertible(&device)) {
        reach = vwd_everywhere;
        return {};
    }
    const double scale = ScaleOf(device);
    const Choice choice =
        source.pyramid ? ChooseLevel(*source.pyramid, scale, render_flags)
                       : Choice{PlainFilter(scale, render_flags), {source.image.get(), 1, 0}};
    if (!choice.coarse)
        if (auto picture = PlaceDirectly(context, choice.fine, device, render_flags, opaque)) {
            reach = vwd_everywhere;
            return std::move(*picture);
        }
    return Resample(context, choice, device, opaque, reach);
}

#include "rxapi11/rot/transformer.h"

#include "rxapi11/general/matrix.h"

#include <algorithm>
#include <cmath>

rot_transformer::~rot_transformer() {
    rot_reset(*this);
}

Ref<rot_transformer> rot_new(Core& core, Ref<img_source> source, const rip_matrix& user_matrix,
                             const rip_image_style& style) {
    if (!rip_inverse(user_matrix)) {
        error_issue(core, 1301098);
        return nullptr;
    }
    return make_counted<rot_transformer>(core, std::move(source), user_matrix, style);
}

Ref<rot_transformer> rot_new_from_source(const rot_transformer& from) {
    Ref<img_source> source = from.source->clone();
    return source ? rot_new(from.core, std::move(source), from.user_matrix, from.style) : nullptr;
}

static bool load_info(rot_transformer& picture) {
    if (!picture.info_loaded)
        picture.info_loaded = picture.source->get_info(picture.info);
    return picture.info_loaded;
}

static bool setup_mapping(rot_transformer& picture) {
    return rot_setup_mapping(picture.core, picture.mapping, picture.info, picture.user_matrix,
                             picture.style, picture.quality, picture.band);
}

bool rot_begin_band(rot_transformer& picture, const pixel_box& box, bool& inside) {
    picture.band = box;
    if (!load_info(picture) || !setup_mapping(picture))
        return false;
    inside = rot_band_inside(picture.mapping, picture.info, box);
    return true;
}

static bool same(const pixel_box& a, const pixel_box& b) {
    return a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
}

bool rot_prepare_band(rot_transformer& picture, const pixel_box& box, bool colour_wanted,
                      float quality) {
    const bool stale = !same(box, picture.band) || quality != picture.quality;
    picture.band = box;
    picture.colour_wanted = colour_wanted;
    picture.quality = quality;
    if (!load_info(picture) || (stale && !setup_mapping(picture)))
        return false;
    picture.memory = rot_plan_memory(picture.mapping, picture.info, box);
    picture.is_ready = false;
    return true;
}

// The pixels of the picture under the band.
static pixel_box rot_source_rect(const rot_transformer& picture) {
    const rip_matrix& m = picture.mapping.to_source;
    const pixel_box& band = picture.band;
    double low[2] = {HUGE_VAL, HUGE_VAL}, high[2] = {-HUGE_VAL, -HUGE_VAL};
    for (const int corner : {0, 1, 2, 3}) {
        const auto p = rip_map(m, double(band.x) + (corner & 1) * band.width,
                               double(band.y) + (corner >> 1) * band.height);
        low[0] = std::min(low[0], p.x);
        low[1] = std::min(low[1], p.y);
        high[0] = std::max(high[0], p.x);
        high[1] = std::max(high[1], p.y);
    }
    const auto pixel = [](double place, int32_t count) {
        return int32_t(std::clamp(std::floor(place), 0.0, double(count)));
    };
    const int32_t width = picture.info.width, height = picture.info.height;
    const int32_t x = pixel(low[0] - 0.5, width), y = pixel(low[1] - 0.5, height);
    return {x, y, pixel(high[0] + 1.5, width) - x, pixel(high[1] + 1.5, height) - y};
}

bool rot_make_ready(rot_transformer& picture) {
    const rot_scales scales = rot_matrix_scales(picture.user_matrix, picture.quality);
    const rot_point &across = picture.mapping.x_substep, &down = picture.mapping.y_substep;
    img_access access;
    access.x_resolution = scales.x;
    access.y_resolution = scales.y;
    access.order =
        across.y > 0 || (across.y == 0 && down.y > 0) ? img_row_order::down : img_row_order::up;
    access.returns = across.y * down.y < 0;
    access.area = rot_source_rect(picture);
    access.quality = picture.quality;
    picture.is_ready = picture.source->set_access(access);
    return picture.is_ready;
}

// The source may have decoded the picture at another size than it announced.
static bool load_picture(rot_transformer& picture) {
    const double x_resolution = picture.info.x_resolution;
    const double y_resolution = picture.info.y_resolution;
    if (!picture.source->get_info_loaded(picture.info))
        return false;
    return (picture.info.x_resolution == x_resolution &&
            picture.info.y_resolution == y_resolution) ||
           setup_mapping(picture);
}

static bool rot_start(rot_transformer& picture) {
    if ((!picture.is_ready && !rot_make_ready(picture)) || !load_picture(picture))
        return false;
    auto scan = std::make_unique<rot_scan>();
    const img_info& info = picture.info;
    scan->mapping = picture.mapping;
    scan->band = picture.band;
    scan->width = info.width;
    scan->height = info.height;
    scan->kernel = rot_kernel_new(picture.style.filter, scan->mapping.grid_x, scan->mapping.grid_y);
    scan->opaque = picture.colour_wanted && !info.has_opacity ? 0xFF000000 : 0;
    scan->unpremultiply = picture.colour_wanted && info.has_opacity && !scan->mapping.copies;
    scan->rows.start(picture.core, *picture.source, info, scan->unpremultiply,
                     rot_rows_spanned(scan->mapping, info, picture.band));
    const int64_t allowance = std::max(picture.memory.allowance, picture.memory.minimum);
    scan->chunk_rows = rot_fit_chunk(scan->mapping, info, picture.band, allowance);
    rot_pick_loops(*scan);
    rot_start_scan(*scan);
    picture.scan = std::move(scan);
    return true;
}

bool rot_next_scanline(rot_transformer& picture, int32_t y, int32_t x, int32_t count,
                       rot_span& span) {
    span = {};
    if (!picture.scan && !rot_start(picture))
        return false;
    rot_scan& scan = *picture.scan;
    if (!scan.rows.failed() && rot_go_to_row(scan, y))
        span = rot_produce_row(scan, x, count);
    if (scan.rows.failed())
        span = rot_grey_span(scan, x, count);
    return true;
}

void rot_reset(rot_transformer& picture) {
    picture.scan = nullptr;
    if (picture.is_ready)
        picture.source->release_data();
    picture.is_ready = false;
    picture.info_loaded = false;
    picture.mapping = {};
    picture.band = {-1, -1, -1, -1};
}

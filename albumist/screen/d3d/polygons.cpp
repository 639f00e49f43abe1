#include "albumist/screen/d3d/polygons.h"

#include "albumist/screen/rects.h"
#include "albumist/screen/soft/scanner.h"

namespace {

std::vector<vwd_point> CornersOf(const vwd_stored_contour& contour) {
    std::vector<vwd_point> corners;
    for (const vwd_path_point& point : contour.points)
        corners.insert(corners.end(), {point.in, point.at, point.out});
    if (contour.open)
        corners = {corners.begin() + 1, corners.end() - 1};
    corners.erase(std::unique(corners.begin(), corners.end()), corners.end());
    if (corners.size() > 1 && corners.front() == corners.back())
        corners.pop_back();
    return corners;
}

void vwd_soft_path_coverage(const vwd_coverage_mask& mask, vwd_scanner scanner,
                            const vwd_rect& part) {
    const vwd_rect box = vwd_common(part, scanner.box());
    for (int y = box.y0; y < box.y1 && !box.empty(); ++y)
        for (const vwd_coverage_span& span : scanner.Row(y, box.x0, box.x1))
            std::fill_n(mask.image->row(y - mask.box.y0) + (span.x - mask.box.x0), span.length,
                        static_cast<uint32_t>(vwd_round_to_int(span.coverage * 255)) * 0x01010101u);
}

} // namespace

// All turns go the same way, and the outline goes there and back only once.
bool vwd_soft_path_is_convex(const vwd_path& path) {
    if (path.contours.size() != 1)
        return false;
    const std::vector<vwd_point> corners = CornersOf(path.contours[0]);
    bool left = false, right = false;
    int reversals = 0;
    for (size_t i = 0; i < corners.size(); ++i) {
        const vwd_point &p = corners[i], &q = corners[(i + 1) % corners.size()],
                        &r = corners[(i + 2) % corners.size()];
        const double turn = (q.x - p.x) * (r.y - q.y) - (q.y - p.y) * (r.x - q.x);
        left |= turn < 0;
        right |= turn > 0;
        reversals += (std::pair(p.x, p.y) < std::pair(q.x, q.y)) !=
                     (std::pair(q.x, q.y) < std::pair(r.x, r.y));
    }
    return left != right && reversals <= 2;
}

bool vwd_soft_path_coverage_cached(vwd_context& context, vwd_coverage_mask& mask,
                                   std::span<const vwd_polygon> polygons, bool even_odd,
                                   bool antialias, const vwd_rect& bounds, const vwd_rect& needed) {
    constexpr int margin = 20;
    if (mask.image && vwd_covers(mask.box, needed))
        return false;
    const vwd_rect box = vwd_common(vwd_widened(needed, margin), bounds);
    vwd_coverage_mask made = {vwd_img_create(VWD_PACK_NONE, box.x1 - box.x0, box.y1 - box.y0), box};
    vwd_img_lock(*made.image, true, {});
    vwd_unlock_image(made.image.get()); // Pixels that are not packed stay.
    const vwd_rect kept = vwd_common(box, mask.box);
    for (int y = kept.y0; y < kept.y1 && !kept.empty(); ++y)
        std::copy_n(mask.image->row(y - mask.box.y0) + (kept.x0 - mask.box.x0), kept.x1 - kept.x0,
                    made.image->row(y - box.y0) + (kept.x0 - box.x0));
    std::vector<vwd_rect> strips;
    vwd_area_get_rects(vwd_area_subtract(context, vwd_area_of(box), vwd_area_of(kept)), strips);
    for (const vwd_rect& strip : strips)
        vwd_soft_path_coverage(made, vwd_scanner(polygons, even_odd, antialias), strip);
    mask = std::move(made);
    return true;
}

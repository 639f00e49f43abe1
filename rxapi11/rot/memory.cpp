#include "rxapi11/rot/memory.h"

#include "rxapi11/rot/transformer.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unistd.h>

static constexpr int64_t pixel_bytes = 4;

int32_t rot_rows_spanned(const rot_mapping& mapping, const img_info& info, const pixel_box& band) {
    const double across = double(int64_t(band.width) * mapping.grid_x - 1);
    const double span = std::fabs(mapping.x_substep.y) * across +
                        std::fabs(mapping.y_substep.y) * (mapping.grid_y - 1);
    return int32_t(std::min(std::ceil(span) + 5, double(info.height)));
}

// What is read for so many rows of the page: as many rows as one of them touches, each as wide as
// the parallelogram of all is at its widest.
static int64_t held_bytes(const rot_mapping& mapping, const img_info& info, const pixel_box& band,
                          int32_t rows) {
    const rot_point across = {mapping.x_step.x * band.width, mapping.x_step.y * band.width};
    const rot_point down = {mapping.y_step.x * rows, mapping.y_step.y * rows};
    const rot_point& steeper = std::fabs(across.y) > std::fabs(down.y) ? across : down;
    const double area = std::fabs(across.x * down.y - across.y * down.x);
    const double width = (area + 4 * std::fabs(steeper.x)) / std::fabs(steeper.y) + 4;
    const double columns = width < info.width ? std::ceil(width) : info.width;
    return int64_t(columns) * rot_rows_spanned(mapping, info, band) * pixel_bytes;
}

rot_memory rot_plan_memory(const rot_mapping& mapping, const img_info& info,
                           const pixel_box& band) {
    rot_memory memory;
    memory.minimum = held_bytes(mapping, info, band, 1);
    memory.desired = memory.allowance = held_bytes(mapping, info, band, band.height);
    return memory;
}

int32_t rot_fit_chunk(const rot_mapping& mapping, const img_info& info, const pixel_box& band,
                      int64_t allowance) {
    int32_t fits = 1, too_many = band.height + 1;
    while (too_many - fits > 1) {
        const int32_t rows = fits + (too_many - fits) / 2;
        (held_bytes(mapping, info, band, rows) <= allowance ? fits : too_many) = rows;
    }
    return fits;
}

int64_t swp_cache_budget() {
    static const int64_t memory = int64_t(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
    return memory / 6 + 2097152;
}

bool rot_overlap::add(rot_transformer& picture) {
    if (!expire(picture.band.y))
        return false;
    const rot_memory& memory = picture.memory;
    // The row that is drawn counts too, and the rows that the source decodes together.
    const int64_t rows = int64_t(picture.band.width) +
                         int64_t(std::max(picture.info.strip_rows, 8)) * picture.info.width;
    const Totals own = {memory.minimum, memory.desired + rows * pixel_bytes,
                        memory.desired - memory.minimum};
    const Entry entry = {picture.band.y + picture.band.height, &picture, own, {}};
    entries.insert(
        std::upper_bound(entries.begin(), entries.end(), entry,
                         [](const Entry& a, const Entry& b) { return a.end_row < b.end_row; }),
        entry);
    totals.minimum += own.minimum;
    totals.desired += own.desired;
    totals.extra += own.extra;
    for (Entry& listed : entries) {
        listed.peak.minimum = std::max(listed.peak.minimum, totals.minimum);
        listed.peak.desired = std::max(listed.peak.desired, totals.desired);
        listed.peak.extra = std::max(listed.peak.extra, totals.extra);
    }
    return true;
}

bool rot_overlap::clear() {
    return expire(std::numeric_limits<int32_t>::max());
}

bool rot_overlap::expire(int32_t row) {
    bool accepted = true;
    auto end = entries.begin();
    for (; accepted && end != entries.end() && end->end_row <= row; ++end) {
        totals.minimum -= end->own.minimum;
        totals.desired -= end->own.desired;
        totals.extra -= end->own.extra;
        end->picture->memory.allowance = allowance(*end);
        accepted = rot_make_ready(*end->picture);
    }
    entries.erase(entries.begin(), end);
    return accepted;
}

int64_t rot_overlap::allowance(const Entry& entry) const {
    const rot_memory& memory = entry.picture->memory;
    if (entry.peak.extra <= 0)
        return memory.desired;
    const double room = double(budget + entry.peak.extra - entry.peak.desired);
    if (room < double(entry.peak.minimum)) {
        // Not even the least fits; each gets its share of what there is.
        const double shared = room > 0 ? room : double(budget) / 2;
        return int64_t(double(memory.minimum) / double(entry.peak.minimum) * shared);
    }
    return int64_t(room / double(entry.peak.extra) * double(entry.own.extra)) + memory.minimum;
}

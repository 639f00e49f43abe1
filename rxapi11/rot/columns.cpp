#include "rxapi11/rot/columns.h"

#include "rxapi11/rot/track.h"

#include <algorithm>

rot_range rot_columns::touched(int32_t samples) const {
    const int32_t last = offsets[size_t(samples - 1)];
    return {first + std::min(last, 0), first + std::max(last, 0) + 1};
}

static bool is_found(const rot_columns& columns, double x, int32_t count) {
    return columns.start == x && columns.count >= count;
}

static void make_room(rot_columns& columns, double x, int32_t count) {
    columns.start = x;
    columns.count = count;
    columns.offsets.resize(size_t(count));
    columns.places.resize(size_t(count) + 1);
}

void rot_find_columns(rot_columns& columns, double x, double step, int32_t count) {
    if (is_found(columns, x, count))
        return;
    make_room(columns, x, count);
    columns.first = int32_t(x);
    for (size_t i = 0; i < size_t(count); i++) {
        columns.places[i] = x;
        columns.offsets[i] = int32_t(x) - columns.first;
        x += step;
    }
    columns.places[size_t(count)] = x;
}

void rot_find_clusters(rot_columns& columns, double x, double step, int32_t count) {
    if (is_found(columns, x, count))
        return;
    rot_find_columns(columns, x, step, count);
    columns.clusters.clear();
    // No group reaches past the pixels that the samples touch.
    const rot_range touched = columns.touched(count);
    const int32_t begin = touched.begin - columns.first;
    const int32_t end = touched.end - columns.first - rot_group;
    if (end < begin || !rot_clusters_pay())
        return;
    columns.clusters.resize(size_t((count + 2 * rot_group - 1) / (2 * rot_group)));
    // After the last sample come copies of it.
    const auto sample = [&](int32_t i) { return columns.offsets[size_t(std::min(i, count - 1))]; };
    int32_t i = 0;
    for (rot_cluster& cluster : columns.clusters) {
        for (int32_t group = 0; group < 4; group++, i += 4) {
            const int32_t offset = std::clamp(std::min(sample(i), sample(i + 3)), begin, end);
            cluster.offsets[group] = offset;
            for (int32_t k = 0; k < 4; k++) {
                const int32_t place = sample(i + k) - offset;
                if (place < 0 || place >= rot_group) {
                    columns.clusters.clear();
                    return;
                }
                cluster.picks[group % 2][group / 2 * 4 + k] = uint32_t(place);
            }
        }
    }
}

void rot_find_neighbours(rot_columns& columns, double x, double step, int32_t count) {
    if (is_found(columns, x, count))
        return;
    make_room(columns, x, count);
    columns.weights.resize(size_t(rot_whole_groups(count)));
    rot_track track(x, step);
    for (size_t i = 0; i < size_t(count); i++) {
        columns.places[i] = track.place();
        track.locate(false);
        if (i == 0)
            columns.first = track.pixel();
        columns.offsets[i] = track.pixel() - columns.first;
        columns.weights[i] = rot_weight_of(track.step());
        track.advance();
    }
    columns.places[size_t(count)] = track.place();
}

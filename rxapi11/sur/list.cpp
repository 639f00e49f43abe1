#include "rxapi11/sur/list.h"

#include "rxapi11/compositor/page.h"
#include "rxapi11/sur/passes.h"

#include <algorithm>

sur_render_list::sur_render_list() = default;
sur_render_list::~sur_render_list() = default;

namespace {

// Pushed clips work on the rows of their clip, and a pop on those of its push.
void place_clip_markers(std::span<sur_object* const> objects, std::span<sur_object* const> clips) {
    pool_vector<const sur_object*> pushed;
    const auto take_rows = [](sur_object& marker, const sur_object& from) {
        marker.first_row = from.first_row;
        marker.end_row = from.end_row;
        marker.first_column = from.first_column;
        marker.end_column = from.end_column;
    };
    for (sur_object* object : objects) {
        if (object->operation == sur_clip_push) {
            take_rows(*object, *clips[size_t(object->number)]);
            pushed.push_back(object);
        } else if (object->operation == sur_clip_pop) {
            take_rows(*object, *pushed.back());
            pushed.pop_back();
        }
    }
}

} // namespace

// Sorts the objects into one bucket a row, keeping paint order in each.
void sur_render_list::fill_buckets(std::span<sur_object* const> in_paint_order, int32_t page_rows) {
    rows = page_rows;
    lead_rows = 0;
    int32_t sequence = 0;
    for (sur_object* object : in_paint_order) {
        object->sequence = ++sequence;
        lead_rows = std::max(lead_rows, object->lead_rows - object->first_row);
    }
    const auto bucket = [&](const sur_object& object) {
        return size_t(object.first_row - object.lead_rows + lead_rows);
    };

    bucket_starts.assign(size_t(rows + lead_rows) + 1, 0);
    const size_t last = bucket_starts.size() - 1;
    const auto works = [&](const sur_object& object) {
        return object.first_row < object.end_row && bucket(object) < last;
    };
    for (const sur_object* object : in_paint_order)
        if (works(*object))
            bucket_starts[bucket(*object) + 1]++;
    for (size_t i = 1; i < bucket_starts.size(); i++)
        bucket_starts[i] += bucket_starts[i - 1];

    objects.resize(size_t(bucket_starts.back()));
    pool_vector<int32_t> next(bucket_starts);
    for (sur_object* object : in_paint_order)
        if (works(*object))
            objects[size_t(next[bucket(*object)]++)] = object;
}

std::unique_ptr<sur_render_list> sur_build_render_list(Core& core, const rip_node& page,
                                                       const pri_device& device,
                                                       const sur_options& options) try {
    std::unique_ptr<sur_render_list> list(new sur_render_list);
    list->tree = std::make_unique<sur_tree>(page);
    sur_tree& tree = *list->tree;

    if (options.fold_colours)
        sur_fold_colors(core, tree);
    sur_compute_extents(core, tree, {0, 0, float(device.width), float(device.height)},
                        options.simplify_paints);
    pool_vector<sur_object*> clips;
    if (options.find_clips)
        clips = sur_find_clips(core, tree, device.antialias_samples > 0);
    if (options.reorder)
        sur_reorder(tree);
    const auto objects = sur_flatten(tree, clips, device.width, device.height);
    place_clip_markers(objects, clips);
    swdil_prepare_list(objects);
    list->clip_count = int32_t(clips.size());
    list->fill_buckets(objects, device.height);
    return list;
} catch (const sur_failure&) {
    return nullptr;
}

std::unique_ptr<sur_render_list> sur_build_render_list(Core& core, const rip_node& page,
                                                       const pri_device& device) {
    return sur_build_render_list(core, page, device, sur_options());
}

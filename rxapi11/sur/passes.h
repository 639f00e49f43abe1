// The passes that turn a page into a render list, in the order in which they run. All of them keep
// the picture; the optional ones only make it cheaper to draw.
#pragma once

#include "rxapi11/sur/list.h"
#include "rxapi11/sur/tree.h"

// A pass found an error, which is pending; the list cannot be made.
struct sur_failure {};

// The optional passes, for tests that compare pages with and without them.
struct sur_options {
    bool fold_colours = true;
    bool simplify_paints = true;
    bool find_clips = true;
    bool reorder = true;
};
std::unique_ptr<sur_render_list> sur_build_render_list(Core& core, const rip_node& page,
                                                       const pri_device& device,
                                                       const sur_options& options);

// Takes colour conversions away by converting paints instead of pixels.
void sur_fold_colors(Core& core, sur_tree& tree);
// Finds out where each node paints and removes what paints nothing or cannot be seen.
void sur_compute_extents(Core& core, sur_tree& tree, const rip_box& page, bool simplify_paints);
// Turns plain shapes that only cut others into clips, and answers these in the order of their
// numbers. Pages can be `smooth`: then edges cover pixels in part.
pool_vector<sur_object*> sur_find_clips(Core& core, sur_tree& tree, bool smooth);
// Lets the largest things be painted first, so that the small ones are composed onto them.
void sur_reorder(sur_tree& tree);
// Puts everything into paint order, with the layers and clips that it needs.
pool_vector<sur_object*> sur_flatten(sur_tree& tree, std::span<sur_object* const> clips,
                                     int32_t width, int32_t height);

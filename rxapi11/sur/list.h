// The render list: everything that a page paints, ready for the scanline renderer.
//
// Objects stand in buckets by the row on which they begin to paint, in paint order in each bucket.
// An object works on the rows from first_row - lead_rows up to end_row - lead_rows: filters need
// the rows below them, so what they read is painted ahead, and a list may begin above the page.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/pri/device.h"
#include "rxapi11/rip/node.h"
#include "rxapi11/sur/object.h"

#include <memory>
#include <span>

class sur_tree; // the builder's own copy of the page, which holds what the objects point to

class sur_render_list : public PoolObject {
public:
    ~sur_render_list();

    // Rows above the page on which objects already work; the first bucket is row -lead_rows.
    int32_t lead_rows = 0;
    int32_t rows = 0;       // of the page
    int32_t clip_count = 0; // clips have the numbers 0 to clip_count - 1

    // The objects that begin to work on a row, from -lead_rows to rows - 1.
    std::span<sur_object* const> starting_on(int32_t row) const {
        const int32_t* start = &bucket_starts[size_t(row + lead_rows)];
        return std::span(objects).subspan(size_t(start[0]), size_t(start[1] - start[0]));
    }
    std::span<sur_object* const> all() const { return objects; }

private:
    friend std::unique_ptr<sur_render_list>
    sur_build_render_list(Core&, const rip_node&, const pri_device&, const struct sur_options&);
    sur_render_list();
    void fill_buckets(std::span<sur_object* const> in_paint_order, int32_t page_rows);

    std::unique_ptr<sur_tree> tree;
    pool_vector<sur_object*> objects;
    pool_vector<int32_t> bucket_starts; // index of each row's first object, and one past the last
};

// Makes the render list of a page for a device, or nothing with an error pending. The page itself
// is not changed, and it may be gone before the list is.
std::unique_ptr<sur_render_list> sur_build_render_list(Core& core, const rip_node& page,
                                                       const pri_device& device);

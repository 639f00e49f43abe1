// Captures: the last rows of a layer, kept for the filters that read around each pixel.
//
// Between a capture's begin and end, objects paint into the next row of a ring instead of the page.
// When the row ends it is brought into the form that the filters read, straight or premultiplied;
// when filters of both kinds read it, there are two rings.
#pragma once

#include "rxapi11/compositor/canvas.h"

struct swdil_capture_ring {
    struct Row {
        swdil_plane_block block;
        swdil_planes planes;
        bool opaque = false; // the whole row is

        // Outside these columns a plane is 0.
        struct Filled {
            int32_t begin = 0;
            int32_t end = 0;
        };
        std::array<Filled, 4> filled;
        void measure();
    };
    pool_vector<Row> rows;
};

struct swdil_capture {
    swdil_capture(const sur_object& begin);

    int32_t x;
    int32_t width;
    int32_t index = 0; // of the row that was painted last
    swdil_capture_ring premultiplied;
    swdil_capture_ring straight; // empty when one ring serves all readers

    // The rows from the oldest, 0, to the one painted last.
    const swdil_capture_ring::Row& row(bool premultiplied_colour, int32_t age) const {
        const auto& rows =
            premultiplied_colour || straight.rows.empty() ? premultiplied.rows : straight.rows;
        return rows[size_t(index + 1 + age) % rows.size()];
    }
};

// What objects that fill or read a capture keep while they are active.
struct swdil_capture_user : lr_private {
    std::shared_ptr<swdil_capture> capture;
};

// The capture that an object names, which is being painted.
std::shared_ptr<swdil_capture> swdil_find_capture(const lr_object& object);

void swdil_capture_prepare(lr_object& object);
void swdil_capture_end_prepare(lr_object& object);

// The image transformer: draws a picture through any matrix, one row of the page after the other.
//
// The pixels of a row are found in the picture and averaged from samples around them. First all
// pictures of a page are planned: `rot_prepare_band` tells each one where it will be drawn, and a
// `rot_overlap` shares the memory among them. Then `rot_next_scanline` answers the pixels of each
// row, from the top down and from left to right.
//
// Read mapping.h next, then scan.h.
#pragma once

#include "rxapi11/rot/memory.h"
#include "rxapi11/rot/scan.h"

#include <memory>

class rot_transformer final : public Counted {
public:
    rot_transformer(Core& core, Ref<img_source> source, const rip_matrix& user_matrix,
                    const rip_image_style& style)
        : core(core), source(std::move(source)), user_matrix(user_matrix), style(style) {}
    ~rot_transformer() override;

    Core& core;
    const Ref<img_source> source;
    const rip_matrix user_matrix; // millimetres of the picture to pixels of the page
    const rip_image_style style;

    // The plan.
    pixel_box band{-1, -1, -1, -1}; // of the page, in which the picture is drawn
    bool colour_wanted = true;      // else only the opacity
    float quality = 75;             // of the device, 0 to 100
    bool info_loaded = false;
    img_info info;
    rot_mapping mapping;
    rot_memory memory;
    bool is_ready = false; // the source knows what will be read

    std::unique_ptr<rot_scan> scan; // while the picture is drawn
};

// Nothing with error 1301098 when the matrix presses the picture flat.
Ref<rot_transformer> rot_new(Core& core, Ref<img_source> source, const rip_matrix& user_matrix,
                             const rip_image_style& style);
// The same picture, to be drawn once more independently.
Ref<rot_transformer> rot_new_from_source(const rot_transformer& from);

// Tells whether the picture covers all of a box.
bool rot_begin_band(rot_transformer& picture, const pixel_box& box, bool& inside);

// Plans to draw the part of the picture that lies in a box.
bool rot_prepare_band(rot_transformer& picture, const pixel_box& box, bool colour_wanted,
                      float quality);
// Tells the source what will be read. `rot_overlap` does this for the pictures of a page.
bool rot_make_ready(rot_transformer& picture);

// The pixels of row `y` of the page that the picture covers among the `count` pixels from `x` on.
// Pictures that cannot be read are grey. False with an error pending when not even their size can.
bool rot_next_scanline(rot_transformer& picture, int32_t y, int32_t x, int32_t count,
                       rot_span& span);

// Ends drawing and frees what was read; the picture can be planned and drawn again.
void rot_reset(rot_transformer& picture);

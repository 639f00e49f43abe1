// An opened output device: what the renderer needs to know of it, and what it does with the rows.
//
// A page is begin_page, then write_band from the top down, then end_page, which may ask for the
// same page once more (some printers take one ink after the other). After a failure in between the
// renderer calls abort_page instead. Failures are false with an error pending.
#pragma once

#include "rxapi11/csc/map.h"
#include "rxapi11/general/geometry.h"
#include "rxapi11/ira/buffer.h"

#include <string>
#include <string_view>

enum class pri_colour_mode : int32_t {
    mapped = 0,           // pages arrive in the device's colours
    separates_itself = 1, // the device makes its inks from the render colours
    tile = 2,             // rows become paint of the same page
};

class pri_device {
public:
    virtual ~pri_device() = default;

    // `converted` tells whether the rows will be in the device's colour space.
    virtual bool begin_page(bool converted, std::string_view page_name) = 0;
    // Where the renderer writes its next rows. A device that keeps pixels as they come lends its
    // own memory, which saves a copy; write_band then gets what lies there already.
    virtual img_buffer next_band(int32_t rows) { return img_buffer(width, rows); }
    virtual bool write_band(img_buffer band) = 0;
    virtual bool end_page(bool& again) = 0;
    virtual int pages_printed() const { return 1; }
    virtual bool abort_page() = 0;
    // Ends the device's work and tells whether all of it arrived. The device is destroyed next.
    virtual bool close() { return true; }

    std::string name;
    int32_t height = 0; // rows
    int32_t width = 0;  // pixels
    int32_t rows_per_band = 1;
    float x_resolution = 1; // pixels a millimetre
    float y_resolution = 1;
    float dot_gain = 0;
    float colour_quantum = 1.0f / 256;
    int32_t antialias_samples = 0; // 0 for none, else 2 to 10
    float flatness = 0.5f;         // pixels between a curve and the lines drawn for it
    float quality = 75;            // 0 to 100
    rip_matrix matrix;             // millimetres of the page to pixels
    pri_colour_mode colour_mode = pri_colour_mode::mapped;
    int32_t colour_space = 0; // number of a standard space
    Ref<csc_map> colour_map;
    // Its pages are all that is rendered meanwhile, so other threads may decode their pictures.
    bool decodes_ahead = false;
};

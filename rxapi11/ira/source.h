// Pictures as the renderer sees them: something that answers rows of 32-bit pixels.
//
// Every image format, embedded raw data and scanned pages stand behind this one class. The image
// transformer first tells the source what it is going to read (`set_access`), so that a format can
// decode at a smaller size or only a part; `get_info_loaded` then tells what is really delivered,
// and `read_row` gives its pixels.
#pragma once

#include "rxapi11/general/counted.h"
#include "rxapi11/general/geometry.h"

#include <cstdint>
#include <functional>
#include <string>

struct img_info {
    int32_t width = 0; // pixels
    int32_t height = 0;
    double x_resolution = 0; // pixels a millimetre, never 0 in an answer
    double y_resolution = 0;
    rip_matrix placement; // the unit square to pixels; a = 0 marks a quarter turn
    bool has_opacity = false;
    bool premultiplied = false;
    bool one_bit_opacity = false;
    int32_t colour_space = 0; // number of the standard space, 0 for none
    int32_t strip_rows = 0; // rows that are decoded together, 0 when any row is as good as another
    float quality = 0;
    int32_t bits_per_sample = 8;
    int32_t colour_channels = 3;
    std::string reader; // name of the format
};

// The placement of a picture whose first row is at its top.
inline rip_matrix img_upright(int32_t width, int32_t height) {
    return {double(width), 0, 0, -double(height), 0, double(height)};
}

enum class img_row_order : int32_t { down = 1, up = 2 };

// What is going to be read. A source may ignore all of it.
struct img_access {
    double x_resolution = 0; // wanted pixels a millimetre; 0 for the source's own
    double y_resolution = 0;
    img_row_order order = img_row_order::down;
    pixel_box area{}; // of the source's pixels; an empty box means all
    float quality = 75;
    bool returns = false; // to rows that lie before some that were read already
};

class img_source : public Counted {
public:
    // The picture's own size and properties, before any access was set.
    virtual bool get_info(img_info& info) = 0;
    virtual bool set_access(const img_access&) { return true; }
    // Every drawing of the page has told what it will read, and will read it soon. A source that
    // takes long may start on it.
    virtual void begin() {}
    // Makes ready what `set_access` asked for and tells its size and resolution.
    virtual bool get_info_loaded(img_info& info) { return get_info(info); }
    // The pixels x to x + count - 1 of a row of what is loaded. False with an error pending.
    virtual bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) = 0;
    // The same row where it lies, when the source keeps all of it decoded until `release_data`.
    virtual const uint32_t* row_in_place(int32_t) { return nullptr; }
    // Frees decoded data; it is decoded again when it is needed again.
    virtual void release_data() {}
    // A source of the same picture that can be read independently of this one.
    virtual Ref<img_source> clone() = 0;

    // Calls `set` with each of the format's own properties: a key with a text or a number.
    using PropertySetter = std::function<bool(const char* key, const char* text, double number)>;
    virtual bool enum_properties(const PropertySetter&) { return true; }
};

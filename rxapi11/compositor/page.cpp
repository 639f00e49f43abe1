#include "rxapi11/compositor/page.h"

#include "rxapi11/compositor/canvas.h"
#include "rxapi11/compositor/prepare.h"

#include <algorithm>
#include <bit>
#include <utility>

swdil_page::swdil_page(Core& core) : core(core) {}

swdil_page::~swdil_page() {
    try {
        abort_page();
    } catch (...) {
        // The page is given up already, and the first failure is the one that counts.
    }
}

bool swdil_page::begin_page(pri_device& target, bool converted, std::string_view page_name) {
    assert(!device);
    if (!target.begin_page(converted, page_name))
        return false;
    device = &target;
    page_rows = 0;
    canvas = std::make_unique<swdil_canvas>(core, target.width);
    return true;
}

bool swdil_page::prepare_object(lr_object& object) {
    return swdil_prepare_object(*canvas, object);
}

bool swdil_page::end_scanline() {
    assert(page_rows < device->height);
    if (!band) {
        const int32_t rows_left = device->height - page_rows;
        band = device->next_band(std::clamp(device->rows_per_band, 1, rows_left));
        band_rows = 0;
        plain_pixels = band.row(0);
    }
    swdil_planes& planes = canvas->planes;
    planes.make_straight();
    uint32_t* const row = band.row(band_rows);
    const auto colour = std::bit_cast<uint32_t>(planes.pixel);
    if (colour != plain_colour) {
        fill_plain_pixels(row);
        plain_colour = colour;
    }
    if (!planes.uniform()) {
        fill_plain_pixels(row + planes.begin);
        planes.pack(plain_pixels);
        plain_pixels = row + planes.end;
    }
    canvas->start_row();
    ++band_rows;
    ++page_rows;
    return band_rows < band.rows() || write_band();
}

void swdil_page::fill_plain_pixels(uint32_t* end) {
    swdil_fill_pixels(plain_pixels, end, plain_colour);
    plain_pixels = end;
}

// The device gets our only reference; whatever it answers, the band is no longer ours.
bool swdil_page::write_band() {
    fill_plain_pixels(band.row(band_rows));
    return device->write_band(std::exchange(band, {}));
}

bool swdil_page::end_page(bool& again) {
    again = false;
    if (band) {
        // Rows that never came are transparent.
        std::fill(band.row(band_rows), band.row(band.rows()), 0);
        if (!write_band()) {
            abort_page();
            return false;
        }
    }
    canvas.reset();
    return std::exchange(device, nullptr)->end_page(again);
}

bool swdil_page::abort_page() {
    canvas.reset();
    band = {};
    return device && std::exchange(device, nullptr)->abort_page();
}

// Painting a page: active objects in, finished rows out to the device.
//
// The scanline renderer tells the page which objects become active, draws their spans through the
// function that `prepare_object` chose for each, and ends each row. The page keeps the row as four
// planes of bytes, turns it into 32-bit pixels and hands the device a band of rows at a time.
//
//     swdil_prepare_list(objects);           // once for a render list
//     swdil_page page(core);
//     do {
//         page.begin_page(device, converted, name);
//         // for each row: prepare_object(o) for objects that become active,
//         //               o.draw(o) for each span, end_scanline()
//         page.end_page(again);
//     } while (again);
//
// The row, its layers and its captures belong to the page and end with it. After any failure,
// whether it was a false answer or an exception, let the page go or call `abort_page`: the device
// is told once. Active objects may be destroyed before or after their page, but not drawn after it.
#pragma once

#include "rxapi11/lr/active.h"
#include "rxapi11/pri/device.h"

#include <memory>
#include <span>

struct Core;
struct swdil_canvas;

// Tells the captures of a render list what kind of filters read them. `objects` are in paint order,
// so that a capture comes before its filters.
void swdil_prepare_list(std::span<sur_object* const> objects);

class swdil_page {
public:
    explicit swdil_page(Core& core);
    ~swdil_page(); // a page that was begun and not ended is aborted
    swdil_page(const swdil_page&) = delete;
    swdil_page& operator=(const swdil_page&) = delete;

    // `converted` and `page_name` are passed on to the device.
    bool begin_page(pri_device& device, bool converted, std::string_view page_name);

    // Chooses the functions that draw the object. Its object, colour_class and opacity_class have
    // to be set; everything else may change from span to span.
    bool prepare_object(lr_object& object);

    // Finishes a row of the page, from row 0 on. Rows above the page, which only fill captures, are
    // not ended.
    bool end_scanline();

    // `again` tells whether the device wants the whole page once more.
    bool end_page(bool& again);

    // Answers what the device answered, or false when no page is open.
    bool abort_page();

private:
    void fill_plain_pixels(uint32_t* end);
    bool write_band();

    Core& core;
    std::unique_ptr<swdil_canvas> canvas; // where objects paint; none between pages
    pri_device* device = nullptr;
    img_buffer band;
    int32_t band_rows = 0; // rows in the band so far
    // Where the pixels of one colour begin that are still to be written. They wait for the next
    // ones that differ, also over several rows: a long run is written faster.
    uint32_t* plain_pixels = nullptr;
    uint32_t plain_colour = 0;
    int32_t page_rows = 0; // rows ended so far
};

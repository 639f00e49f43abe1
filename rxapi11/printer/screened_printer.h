// A printer of 360 dots an inch that takes four screened inks, row by row, in a file for each page.
// What derives from it knows its paper and its language.
#pragma once

#include "rxapi11/pri/place_image.h"
#include "rxapi11/printer/byte_sink.h"
#include "rxapi11/printer/copies.h"
#include "rxapi11/printer/inks.h"
#include "rxapi11/printer/output_file.h"
#include "rxapi11/scr/screen.h"

class screened_printer : public pri_device {
public:
    bool begin_page(bool converted, std::string_view page_name) final;
    bool write_band(img_buffer band) final;
    bool end_page(bool& again) final;
    int pages_printed() const final { return copies.pages_ended(); }
    bool abort_page() final;

protected:
    // `order` has the inks' letters as they are sent, such as "KCMY".
    screened_printer(Core& core, ink_formula formula, std::string_view order);

    static int asked_dots_per_inch(Core& core);
    // Sets up everything for a page on this paper, at most `widest` pixels wide.
    bool open_on(const pri_paper& paper, int dots_per_inch, int widest = INT32_MAX);

    virtual void write_header(byte_sink& out) const = 0;
    virtual void write_plane(byte_sink& out, char ink, bool is_last,
                             std::span<const uint8_t> dots) const = 0;
    virtual void write_trailer(byte_sink& out) const = 0;

    Core& core;
    int x_offset = 0; // of the first pixel on the paper
    int y_offset = 0;

private:
    bool make_screen(int dots_per_inch);
    bool send();
    bool finish_file();

    const std::string_view order;
    std::string pattern = "inkvo%s.dat";
    page_copies copies;
    ink_converter inks;
    std::unique_ptr<scr_screen> screen;
    pool_vector<uint8_t> planes, dots;
    int row = 0; // of the paper
    byte_sink waiting;
    output_file file;
};

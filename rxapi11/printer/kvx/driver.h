// The photo printer's driver. A caller chooses output, paper and quality, and then prints a page in
// bands; whatever fails throws a kvx_failure.
//
//     driver.set_output("page.dat", "Photo");
//     driver.set_render_area({0, 0, 3000, 4000});
//     driver.start_page();
//     for (int row = 0; row < 4000;) {
//         kvx_band& band = driver.get_band();
//         ... fill band.rows rows ...
//         row += band.rows;
//         driver.submit_band(band);        // the last one ends the page
//     }
//     driver.end_job();
#pragma once

#include "rxapi11/printer/kvx/codes.h"
#include "rxapi11/printer/kvx/halftone.h"

struct kvx_band {
    enum class state { free, in_use, printed } state = state::free;
    int rows = 0;
    pool_vector<uint8_t> data; // rows that are `row_stride()` bytes apart
};

class kvx_driver {
public:
    // Takes up the saved settings, or else finds a printer, or else prints into a file.
    explicit kvx_driver(kvx_files files);

    // The model is asked of the printer where there is one; empty stands for the one before.
    void set_output(const std::string& name, const std::string& model);
    void set_paper_size(int index) { select(&kvx_selection::paper, index); }
    void set_quality(int level) { select(&kvx_selection::quality, level); }
    void set_paper_type_index(int index) { select(&kvx_selection::medium, index); }
    void set_paper_type(int medium_id);
    kvx_adjustments adjustments;

    const kvx_settings& settings() const { return settings_; }
    const std::vector<kvx_listed_printer>& printers() const { return printers_; }
    const kvx_definition& definition() const { return definition_; }
    const kvx_mode& mode() const { return kvx_chosen_mode(definition_, settings_.selection); }

    void set_render_area(const kvx_area& area);
    // 0, 1 or 2 on each axis: at the paper's start, in its middle or at its end.
    void set_alignment(int across, int down) { alignment = {across, down}; }
    kvx_area render_area() const; // as far as it lies on the paper

    // 1 is grey, 2 five bits for each colour, 3 and 4 a byte for each.
    void set_pixel_size(int bytes);
    size_t row_stride() const;
    void set_band_buffer_size(size_t bytes);
    void set_band_height(int rows);

    void start_page();
    bool has_page() const { return bool(page); }
    kvx_band& get_band();
    void submit_band(kvx_band& submitted);
    void end_page();
    void end_job();
    void cancel();

private:
    struct stages {
        stages(const kvx_driver& driver, const kvx_area& on_paper);
        kvx_area area;
        kvx_inks inks;
        kvx_colour_stage colour;
        kvx_halftone_stage halftone;
        std::unique_ptr<kvx_output> output;
        kvx_code_stage codes;
        pool_vector<uint8_t> ink_row;
        int row = 0;
    };

    const kvx_listed_printer* find_printer(const std::string& model) const;
    void choose_first_output();
    void select(int8_t kvx_selection::*what, int value);
    void refuse_during_page() const;
    stages& started_page();
    kvx_area paper_area() const;
    void print_row(uint8_t* row);

    kvx_files files;
    std::vector<kvx_listed_printer> printers_;
    kvx_settings settings_;
    std::string definition_file;
    kvx_definition definition_;

    kvx_area asked_area = {0, 0, INT32_MAX, INT32_MAX};
    std::optional<std::array<int, 2>> alignment;
    size_t pixel_size = 3;
    size_t band_bytes = 102400;
    kvx_band band;
    std::unique_ptr<stages> page;
};

// Dropout control: thin parts of a glyph that pass between the centres of all pixels would vanish
// from its bitmap. While the bitmap is made, along its rows and along its columns, such places are
// written down; afterwards each gets one pixel where none is set yet.
#pragma once

#include "rxapi11/ssc/crossing.h"
#include "rxapi11/ssc/glyph.h"

// A span without a pixel centre, between two pixels of a line.
struct ssc_dropout_candidate {
    int32_t line;
    int32_t before; // the pixel before the span
    int32_t chosen; // the pixel that is nearer to the span's middle
};

// What one pass found. Lines are rows in one pass and columns in the other, positions run along
// them; both count from the corner of the raster.
struct ssc_dropout_record {
    void reset(int32_t first_line, int32_t end_line, int32_t first_position, int32_t end_position);
    // How many outlines cross a line between the centres of the pixels gap - 1 and gap.
    int32_t crossings(int32_t line, int32_t gap) const;
    void count_crossing(int32_t line, int32_t gap);

    int32_t line_origin = 0;
    int32_t position_origin = 0;
    int32_t lines = 0;
    int32_t positions = 0;
    int32_t first_inked_line = 0;
    int32_t first_inked_position = 0;
    pool_vector<uint8_t> grid;
    pool_vector<ssc_dropout_candidate> candidates;
};

// Moves the ends of each span outwards.
void ssc_adjust_crossings(ssc_span_list& crossings, double widen);
// The runs of the pixels whose centres are inside; spans without any become candidates.
void ssc_dropout_runs(const ssc_span_list& crossings, int32_t line, ssc_dropout_record& record,
                      pool_vector<ssc_run>& runs);
void ssc_dropout_fill(ssc_glyph_bitmap& raster, const ssc_dropout_record& along_rows,
                      const ssc_dropout_record& along_columns, ssc_dropout mode);

// Scanners: shapes in, runs of pixels out, one row after the other.
//
// The renderer makes one scanner for each object that it paints and steps it once a row, from the
// start row downwards. There are three kinds: boxes, paths that are sampled once a row, and smooth
// paths, whose runs carry the part of each pixel that the path covers. Objects under a clip are
// given the clip stack (clip.h); each step then cuts the row by the clips that are pushed.
//
// The runs of a step belong to the scanner and stay valid until its next step. Running out of
// memory throws std::bad_alloc; nothing else can fail once a scanner was made.
#pragma once

#include "rxapi11/general/core.h"
#include "rxapi11/general/geometry.h"
#include "rxapi11/general/stroke.h"
#include "rxapi11/ssc/run.h"

#include <memory>
#include <optional>
#include <span>

struct ssc_clip_stack;
struct ssc_box_scanner;
struct ssc_path_scanner;
struct ssc_aa_path_scanner;

void ssc_scanner_free(ssc_box_scanner* scanner);
void ssc_path_scanner_free(ssc_path_scanner* scanner);
void ssc_path_scanner_free(ssc_aa_path_scanner* scanner);

struct ssc_scanner_release {
    void operator()(ssc_box_scanner* scanner) const { ssc_scanner_free(scanner); }
    void operator()(ssc_path_scanner* scanner) const { ssc_path_scanner_free(scanner); }
    void operator()(ssc_aa_path_scanner* scanner) const { ssc_path_scanner_free(scanner); }
};
using ssc_box_scanner_ptr = std::unique_ptr<ssc_box_scanner, ssc_scanner_release>;
using ssc_path_scanner_ptr = std::unique_ptr<ssc_path_scanner, ssc_scanner_release>;
using ssc_aa_path_scanner_ptr = std::unique_ptr<ssc_aa_path_scanner, ssc_scanner_release>;

using ssc_runs = std::span<const ssc_run>;

// The outlines of a path whose boxes, grown by `margin`, meet `box`, sorted for a scanner. Strokes
// need their extent as margin.
ssc_edge_table ssc_cull_edges(const rip_path& path, float margin, const rip_box* box = nullptr);
// How far a stroke reaches from its line, in pixels; 0 without a style.
double ssc_stroke_extent(const rip_stroke_style* style);

// A box with `samples` rows of samples a pixel (up to 10), or with whole pixels when that is 0.
// Under a clip stack a smooth box needs as many samples as the stack has.
ssc_box_scanner_ptr ssc_box_scanner_new(Core& core, const rip_box& box, int32_t samples,
                                        int32_t start_row, const ssc_clip_stack* clips = nullptr);
// The next row's runs: level 1 for whole pixels, else coverage.
ssc_runs ssc_scanner_next_in_range(ssc_box_scanner& scanner);

// What the path scanners scan. The table, the style and the stack must outlive the scanner.
struct ssc_path_shape {
    const ssc_edge_table* edges = nullptr;
    rip_draw_style draw_style = rip_draw_style::nonzero_winding;
    const rip_stroke_style* stroke = nullptr; // for draw_style `stroked`
    float flatness = 0.5f;                    // pixels between a curve and the lines drawn for it
    rip_point offset{};                       // is added to the path's points
    int32_t start_row = 0;
    const ssc_clip_stack* clips = nullptr;
    // The columns, which may end within a pixel, to which runs are cut; whole rows without it.
    struct Range {
        float x_min, x_max;
    };
    std::optional<Range> range = std::nullopt;
    // The pixels that are painted, when the caller knows them: dashes elsewhere are not made.
    std::optional<rip_box> painted = std::nullopt;
};

// A path that is sampled on `samples` lines a row (0 means 1). Nothing with error 1301099 when the
// stroke's matrix cannot be inverted.
ssc_path_scanner_ptr ssc_path_scanner_new(Core& core, const ssc_path_shape& shape,
                                          int32_t samples = 1);
// The same, with one line a row, for the outlines of edge blends: lines only, taken as they are.
ssc_path_scanner_ptr ssc_blend_path_scanner_new(Core& core, const ssc_path_shape& shape);
// Steps one row and answers its runs with their winding levels. The first keeps a pixel of every
// span that is at least a tenth of a pixel wide, the second takes the pixels whose centres are
// inside. Both look at the first line of samples.
ssc_runs ssc_scanner_first_runs(ssc_path_scanner& scanner);
ssc_runs ssc_scanner_centre_runs(ssc_path_scanner& scanner);

// The pixels that the caller paints: ends are exclusive. Nothing outside costs time or memory.
struct ssc_area {
    int32_t first_column, end_column;
    int32_t end_row;
};

// A path with smooth edges; fails like ssc_path_scanner_new.
ssc_aa_path_scanner_ptr ssc_aa_path_scanner_new(Core& core, const ssc_path_shape& shape,
                                                const ssc_area& area);
// Steps one row and answers how many lists of runs it has: none when the row is empty, one for
// most draw styles, one for each depth of winding with `winding_counting`.
int32_t ssc_path_scanner_next(ssc_aa_path_scanner& scanner);
ssc_runs ssc_row_runs(const ssc_aa_path_scanner& scanner, int32_t list);

// The points of an outline with its curves turned into lines, for rasterisers of their own. The
// line that only closes an open outline is left out.
pool_vector<rip_point> ssc_flatten_edge(const rip_edge& edge, float flatness);

// The compiler of colour maps.
//
// It walks the steps in order and keeps at most one operation pending, which following steps may
// join: curves take in further curves, a grid takes over the curves before it and the copies after
// it. A range analysis comes first, so that the integer tables span the values that really occur.
#pragma once

#include "rxapi11/csc/convert.h"

// The channels between two steps.
struct csc_stage {
    int count;
    csc_ranges nominal;  // what the steps declare
    csc_ranges measured; // what extreme colours come to
    csc_ranges chosen;   // what 0 and 4080 stand for in compiled form
    csc_slots black;
    csc_slots white;
};

std::vector<csc_stage> csc_analyse_ranges(const csc_map& map);

struct csc_pending_curve {
    int input, output;
    csc_range from, to;
    int shift;    // from 12-bit values to the codes of the table
    int offset;   // added to a 12-bit value first; not 0 when the table starts above code 0
    bool partial; // the table covers a part of the codes
    bool merged;  // more than one step went into the table
    std::shared_ptr<std::vector<float>> values; // 12-bit values, not rounded yet
};

struct csc_pending_curves {
    std::vector<csc_pending_curve> curves;
    bool boundary;
};

struct csc_pending_matrix {
    std::shared_ptr<const csc_step> step;
    std::vector<csc_range> from, to;
};

// Where the codes of an input fall on its axis of the grid, in 1/256 of the way between two nodes.
struct csc_shaper {
    std::array<int, 256> positions;
    csc_range range; // what the axis spans
    int anchor_position = 0;
    double anchor_value = 0;
    const csc_density_curve* density = nullptr;
};

struct csc_pending_grid {
    std::shared_ptr<const csc_step> step;
    int nodes;
    std::vector<csc_shaper> shapers;
    csc_channels outputs; // -1 for an output that nobody reads
    std::vector<csc_range> to;
    bool boundary; // the inputs are known to lie in 0 to 4080
};

struct csc_compiler {
    Core& core;
    std::vector<csc_stage> stages;
    size_t stage = 0;                       // the one that the present step reads
    std::array<int, csc_max_channels> bits; // what each channel's values need at present
    std::variant<std::monostate, csc_pending_curves, csc_pending_matrix, csc_pending_grid> pending;
    csc_operation_list operations;

    csc_range chosen(int channel) const { return stages[stage].chosen[size_t(channel)]; }
    csc_range next_chosen(int channel) const { return stages[stage + 1].chosen[size_t(channel)]; }
};

using csc_shared_step = std::shared_ptr<const csc_step>;

void csc_compile_curves_begin(csc_compiler& compiler, const csc_shared_step& step, bool boundary);
void csc_compile_curves_merge(csc_compiler& compiler, const csc_shared_step& step);
void csc_compile_curves_flush(csc_compiler& compiler, bool clamp, bool full_precision);

void csc_compile_matrix_begin(csc_compiler& compiler, const csc_shared_step& step);
void csc_compile_matrix_flush(csc_compiler& compiler, bool clamp, bool full_precision, bool wrap);

void csc_compile_grid_begin(csc_compiler& compiler, const csc_shared_step& step, bool boundary);
// False when a client function failed.
bool csc_compile_grid_flush(csc_compiler& compiler, bool clamp);

// Operations on the runs of smooth shapes.
#pragma once

#include "rxapi11/ssc/crossing.h"
#include "rxapi11/ssc/scanner.h"
#include "rxapi11/ssc/state.h"

// Leaves what lies between x_min and x_max; pixels that are cut keep a part of their coverage.
void ssc_cut_runs_to_range(float x_min, float x_max, ssc_run_list& runs);

// Weights runs by how much of each pixel between x0 and x1 the clips let through.
void ssc_clip_runs_by_stack(const ssc_clip_stack& clips, double x0, double x1, ssc_state& state,
                            ssc_run_list& runs);
// Multiplies two lists; a run is written wherever both have one.
void ssc_intersect_runs(ssc_runs a, ssc_runs b, ssc_run_list& product);

// The layer `depth` of overlapping shapes: what coverage exceeds `depth`, up to 1.
void ssc_output_layer(ssc_runs runs, int32_t depth, ssc_run_list& layer);

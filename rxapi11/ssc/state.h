// Memory that all scanners of a thread use in turn.
#pragma once

#include "rxapi11/ssc/crossing.h"
#include "rxapi11/ssc/stroke.h"

using ssc_run_list = pool_vector<ssc_run>;

struct ssc_state {
    ssc_points outline;
    ssc_stroke_work strokes;
    ssc_span_buffer spans;
    ssc_run_list clip_runs;
    ssc_run_list spare_runs; // receives what an operation makes of a list, then takes its place
};

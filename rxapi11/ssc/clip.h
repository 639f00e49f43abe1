// Clips: shapes that limit what is painted, and the stack on which they nest.
//
// A clip is stepped once a row with `ssc_clip_next`, whether it is used there or not. Within the
// row it is pushed before the objects that it governs and popped after them; scanners that know the
// stack cut their runs by its top level. Each row is looked at on as many lines of samples as the
// stack has; all its clips must be made with the same number.
#pragma once

#include "rxapi11/ssc/scanner.h"

struct ssc_clip;

void ssc_clip_free(ssc_clip* clip);
void ssc_clip_stack_free(ssc_clip_stack* stack);

struct ssc_clip_release {
    void operator()(ssc_clip* clip) const { ssc_clip_free(clip); }
    void operator()(ssc_clip_stack* stack) const { ssc_clip_stack_free(stack); }
};
using ssc_clip_ptr = std::unique_ptr<ssc_clip, ssc_clip_release>;
using ssc_clip_stack_ptr = std::unique_ptr<ssc_clip_stack, ssc_clip_release>;

// `outside` keeps what lies outside the shape instead of what lies inside. Samples of 0 mean 1.
ssc_clip_ptr ssc_path_clip_new(Core& core, const ssc_path_shape& shape, int32_t samples,
                               bool outside);
ssc_clip_ptr ssc_box_clip_new(const rip_box& box, int32_t samples, int32_t start_row, bool outside);
void ssc_clip_next(ssc_clip& clip);

// A stack whose lowest level lets everything through.
ssc_clip_stack_ptr ssc_clip_stack_new(int32_t samples);
// Adds a level: what the level below lets through and the clip's current row too.
void ssc_clip_stack_push(ssc_clip_stack& stack, const ssc_clip& clip);
void ssc_clip_stack_pop(ssc_clip_stack& stack);

#include "rxapi11/lr/scene.h"

bool lr_scene::clear(int32_t begin, int32_t end) {
    if (begin >= end)
        return true;
    eraser.x = begin;
    eraser.width = end - begin;
    return eraser.draw(eraser);
}

bool lr_scene::clear_gaps(int32_t begin, int32_t end, ssc_runs runs) {
    for (const ssc_run& run : runs) {
        if (!clear(begin, run.x))
            return false;
        begin = run.x + run.count;
    }
    return clear(begin, end);
}

// The buffers that combining areas and regions reuses. They belong to a context.
#pragma once

#include <memory>
#include <vector>

#include "albumist/screen/area.h"

// Walks down the bands of a set and keeps the row that they lead to, as the x values where the row
// goes from outside to inside and back.
template <typename Word>
struct vwd_band_walker {
    const Word* next = nullptr; // Behind the marker of the next band, at its y; null at the end.
    std::vector<Word> row;
    std::vector<Word> scratch;
};

struct vwd_area_row_iterator {
    vwd_band_walker<int32_t> walker;
    std::vector<vwd_row_interval> intervals;
    int y = 0;
    bool fresh = true;
};

template <typename Word>
struct vwd_sweep_buffers {
    vwd_band_walker<Word> a;
    vwd_band_walker<Word> b;
    std::vector<Word> result;   // The row of the combined set,
    std::vector<Word> previous; // and the one above it.
    std::vector<Word> words;
};

struct vwd_area_work {
    vwd_sweep_buffers<int32_t> areas;
    vwd_sweep_buffers<float> regions;
    std::vector<std::unique_ptr<vwd_area_row_iterator>> idle_iterators;
};

void vwd_area_work_get_memory_usage(const vwd_area_work& work, vwd_memory_usage& usage);

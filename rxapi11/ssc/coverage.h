// From several lines of samples in a row to the part of each pixel that they cover.
#pragma once

#include "rxapi11/ssc/crossing.h"

// Less is not worth painting.
inline constexpr double ssc_least_coverage = 1.0 / 256;

// Merges lists whose levels are 0 and 1 into one that counts the lists that are inside.
void ssc_merge_sublists(std::span<const ssc_span_list> lists, ssc_span_list& merged);
// Adds up such a count over each pixel; `count` lists make a coverage of 1.
void ssc_coverage_runs(const ssc_span_list& merged, int32_t count, double least,
                       pool_vector<ssc_run>& runs);

#include "rxapi11/ira/image.h"

#include "rxapi11/general/core.h"
#include "rxapi11/general/samples.h"
#include "rxapi11/ira/picture.h"
#include "rxapi11/ira/runs.h"

#include <algorithm>

ira_image::ira_image(Core& core, int32_t width, int32_t height, const img_layout& layout)
    : width(width), height(height), layout(layout), row_bytes(layout.row_bytes(width)), core(core) {
}

Ref<ira_image> ira_image::make(Core& core, int32_t width, int32_t height,
                               const img_layout& layout) {
    if (layout.row_bytes(width) > img_most_memory / height) {
        error_no_memory(core);
        return nullptr;
    }
    return make_counted<ira_image>(core, width, height, layout);
}

int32_t ira_image::rows_in(size_t strip) const {
    return std::min(strip_rows, height - int32_t(strip) * strip_rows);
}

uint8_t* ira_image::next_row() {
    const int32_t in_strip = rows++ % strip_rows;
    if (in_strip == 0) {
        Strip strip;
        strip.bytes.resize(size_t(row_bytes * rows_in(strips.size())));
        strips.push_back(std::move(strip));
    }
    return &strips.back().bytes[size_t(in_strip * row_bytes)];
}

void ira_image::add_raw_strip(std::span<const uint8_t> coded, bool differences) {
    rows += rows_in(strips.size());
    strips.push_back({{coded.begin(), coded.end()}, true, differences});
}

const uint8_t* ira_image::row(int32_t number) {
    const auto index = size_t(number / strip_rows);
    const int64_t offset = number % strip_rows * row_bytes;
    const Strip& strip = strips[index];
    if (!strip.coded)
        return &strip.bytes[size_t(offset)];
    if (cache.empty() || cached != index) {
        if (!expand(strip, rows_in(index)))
            return nullptr;
        cached = index;
    }
    return &cache[size_t(offset)];
}

bool ira_image::expand(const Strip& strip, int32_t count) {
    cache.resize(size_t(row_bytes * count));
    std::span<const uint8_t> input = strip.bytes;
    img_run_reader runs;
    for (int32_t i = 0; i < count; i++) {
        const std::span bytes(&cache[size_t(i * row_bytes)], size_t(row_bytes));
        if (runs.expand(input, bytes) != img_run_reader::Result::row_complete) {
            cache = {};
            return error_issue(core, 1301178);
        }
        if (strip.differences)
            gen_undo_predictor(bytes.data(), layout.samples(), width, layout.bits);
    }
    return true;
}

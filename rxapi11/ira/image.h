// A picture that comes row by row and stays in memory.
//
// Large pictures that come coded as runs stay coded, in strips of eight rows, and are expanded when
// they are drawn.
#pragma once

#include "rxapi11/ira/raw_source.h"

struct Core;

class ira_image final : public img_raw_rows {
public:
    static constexpr int32_t strip_rows = 8;

    // Nothing with an error pending when the picture is too large.
    static Ref<ira_image> make(Core& core, int32_t width, int32_t height, const img_layout& layout);

    // Whether coded rows are worth keeping as they are.
    bool keeps_strips() const { return row_bytes * height > 1 << 20; }

    // Adds a row; its bytes are undefined until they are written.
    uint8_t* next_row();
    // Adds the coded bytes of the next eight rows, or of those that are left.
    void add_raw_strip(std::span<const uint8_t> coded, bool differences);

    const uint8_t* row(int32_t number) override;
    void release_cache() override { cache = {}; }

    const int32_t width;
    const int32_t height;
    const img_layout layout;
    const int64_t row_bytes;

    ira_image(Core& core, int32_t width, int32_t height, const img_layout& layout);

private:
    struct Strip {
        pool_vector<uint8_t> bytes;
        bool coded = false;
        bool differences = false; // to the previous pixel, instead of samples
    };
    int32_t rows_in(size_t strip) const;
    bool expand(const Strip& strip, int32_t rows);

    Core& core;
    pool_vector<Strip> strips;
    int32_t rows = 0;           // that came so far
    pool_vector<uint8_t> cache; // an expanded strip
    size_t cached = 0;
};

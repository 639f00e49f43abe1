// Rows of 32-bit pixels that are passed on without copying.
//
// A pixel's bytes are the three colour channels and the opacity, the colour not multiplied by it.
#pragma once

#include "rxapi11/general/counted.h"

#include <cstdint>
#include <memory>

// A counted value: copies share the same words, which belong to whoever filled them last.
class img_buffer {
public:
    img_buffer() = default;
    // `rows` rows of `width` pixels, not cleared.
    img_buffer(int32_t width, int32_t rows) : data(make_counted<Words>(width, rows)) {}
    // Rows in memory that belongs to someone else, who keeps it until all copies are gone.
    img_buffer(uint32_t* lent, int32_t width, int32_t rows)
        : data(make_counted<Words>(width, rows, lent)) {}

    explicit operator bool() const { return bool(data); }
    int32_t width() const { return data->width; }
    int32_t rows() const { return data->rows; }
    uint32_t* row(int32_t r) { return data->words + int64_t(r) * data->width; }
    const uint32_t* row(int32_t r) const { return data->words + int64_t(r) * data->width; }

private:
    struct Words final : Counted {
        Words(int32_t width, int32_t rows)
            : width(width), rows(rows),
              own(pool_allocator<uint32_t>().allocate(size_t(width) * size_t(rows))),
              words(own.get()) {}
        Words(int32_t width, int32_t rows, uint32_t* lent)
            : width(width), rows(rows), words(lent) {}

        struct Free {
            void operator()(uint32_t* block) const { sqm_free(sqm_thread_pool(), block); }
        };
        const int32_t width;
        const int32_t rows;
        const std::unique_ptr<uint32_t[], Free> own;
        uint32_t* const words;
    };
    Ref<Words> data;
};

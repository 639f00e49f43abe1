// Surfaces are pieces of a picture at their place in the output: pixels, one paint that covers
// everything, or rows of runs. They are shared by std::shared_ptr and end with the last holder.
//
// A row of a command surface is a chain of segments. The row's head and each end run are followed
// by the runs of a segment, from left to right, and by the end run that closes it:
//     head -> flat 10 -> pixels 14 -> end 20 -> linear 35 -> end 50
// A run covers the pixels from its x up to the x of the next run. Between segments there is
// nothing.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "albumist/screen/area.h"
#include "albumist/screen/image.h"
#include "albumist/screen/vwd.h"

enum vwd_surface_kind { VWD_SURFACE_IMAGE = 0, VWD_SURFACE_PAINT = 1, VWD_SURFACE_COMMANDS = 2 };

struct vwd_surface {
    explicit vwd_surface(vwd_surface_kind of_kind) : kind(of_kind) {}
    virtual ~vwd_surface() = default;
    vwd_surface(const vwd_surface&) = delete;
    vwd_surface& operator=(const vwd_surface&) = delete;

    const vwd_surface_kind kind;
};
using vwd_surface_ref = std::shared_ptr<vwd_surface>;

struct vwd_image_surface final : vwd_surface {
    vwd_image_surface() : vwd_surface(VWD_SURFACE_IMAGE) {}

    int x = 0; // Of the first pixel.
    int y = 0;
    bool persistent = false;    // Runs of other surfaces may point at the pixels.
    vwd_area valid;             // What was drawn so far.
    uint32_t* pixels = nullptr; // While locked: the first pixel of the image.
    int stride = 0;             // In bytes.
    vwd_image_ref image;

    vwd_rect box() const { return {x, y, x + image->width, y + image->height}; }
    uint32_t* at(int column, int row) const {
        return reinterpret_cast<uint32_t*>(reinterpret_cast<uint8_t*>(pixels) +
                                           static_cast<ptrdiff_t>(row - y) * stride) +
               (column - x);
    }
};

struct vwd_paint_surface final : vwd_surface {
    vwd_paint_surface() : vwd_surface(VWD_SURFACE_PAINT) {}
    vwd_paint paint;
};

// ---- Runs

enum vwd_run_kind : uint8_t {
    VWD_RUN_FLAT = 0,
    VWD_RUN_LINEAR = 1,
    VWD_RUN_QUADRATIC = 2,
    VWD_RUN_PIXELS = 3,
    VWD_RUN_EMPTY = 4,
    VWD_RUN_END = 5,
};
constexpr uint8_t VWD_RUN_OPAQUE = 1; // Flag: every pixel has alpha 255.

// Channel values are blue, green, red, alpha with 23 bits behind the point.
constexpr int vwd_ramp_bits = 23;

struct vwd_run {
    int16_t x = 0;
    uint8_t flags = 0;
    vwd_run_kind kind = VWD_RUN_EMPTY;
    vwd_run* next = nullptr;
};
struct vwd_flat_run : vwd_run {
    uint32_t pixel;
};
struct vwd_linear_run : vwd_run {
    int32_t values[4];         // At x.
    const int32_t* increments; // Four, added for each pixel.
};
struct vwd_quadratic_run : vwd_run {
    int32_t values[4];
    int32_t firsts[4];      // Added to the values for each pixel;
    const int32_t* seconds; // three, added to the firsts of the colours. Alpha is linear.
};
struct vwd_pixel_run : vwd_run {
    const uint32_t* pixels; // The first one belongs to x.
};
struct vwd_end_run : vwd_run {
    vwd_run* last; // The last run before the next end.
};
struct vwd_row_head : vwd_end_run {
    bool unchanged; // The row is known to equal the one above.
};

inline const vwd_flat_run& vwd_as_flat(const vwd_run& run) {
    return static_cast<const vwd_flat_run&>(run);
}
inline const vwd_linear_run& vwd_as_linear(const vwd_run& run) {
    return static_cast<const vwd_linear_run&>(run);
}
inline const vwd_quadratic_run& vwd_as_quadratic(const vwd_run& run) {
    return static_cast<const vwd_quadratic_run&>(run);
}
inline const vwd_pixel_run& vwd_as_pixels(const vwd_run& run) {
    return static_cast<const vwd_pixel_run&>(run);
}
inline vwd_end_run& vwd_as_end(vwd_run& run) {
    return static_cast<vwd_end_run&>(run);
}
inline const vwd_end_run& vwd_as_end(const vwd_run& run) {
    return static_cast<const vwd_end_run&>(run);
}

// ---- Command surfaces

// Memory for runs and everything they point at, in words of 32 bits. Nothing in it is freed or
// moved before the whole arena goes. Runs of one surface may point into the arena of another one:
// it then has to be kept.
struct vwd_run_arena {
    size_t first_block_words = 0;
    size_t block_words = 0; // Of later blocks, at least.
    size_t capacity = 0;    // Of the newest block.
    size_t used = 0;
    size_t words = 0; // Of all blocks.
    std::vector<std::unique_ptr<uint32_t[]>> blocks;
    std::vector<std::shared_ptr<const void>> kept;
};

struct vwd_command_surface final : vwd_surface {
    vwd_command_surface() : vwd_surface(VWD_SURFACE_COMMANDS) {}

    int first_row = 0;
    std::vector<vwd_row_head> rows;
    std::shared_ptr<vwd_run_arena> arena;

    bool has_row(int y) const {
        return y >= first_row && y - first_row < static_cast<int>(rows.size());
    }
    vwd_row_head& row(int y) { return rows[static_cast<size_t>(y - first_row)]; }
    const vwd_row_head& row(int y) const { return rows[static_cast<size_t>(y - first_row)]; }
};

inline vwd_image_surface& vwd_as_image(vwd_surface& surface) {
    return static_cast<vwd_image_surface&>(surface);
}
inline const vwd_image_surface& vwd_as_image(const vwd_surface& surface) {
    return static_cast<const vwd_image_surface&>(surface);
}
inline const vwd_paint& vwd_as_paint(const vwd_surface& surface) {
    return static_cast<const vwd_paint_surface&>(surface).paint;
}
inline vwd_command_surface& vwd_as_commands(vwd_surface& surface) {
    return static_cast<vwd_command_surface&>(surface);
}
inline const vwd_command_surface& vwd_as_commands(const vwd_surface& surface) {
    return static_cast<const vwd_command_surface&>(surface);
}

// ---- Life. All of these throw std::bad_alloc when memory runs out.

std::shared_ptr<vwd_image_surface> vwd_surface_create(vwd_context& context, int x, int y, int width,
                                                      int height, bool persistent);
std::shared_ptr<vwd_image_surface> vwd_surface_wrap_image(int x, int y, vwd_image& image,
                                                          bool persistent);
std::shared_ptr<vwd_paint_surface> vwd_surface_create_paint(const vwd_paint& paint);
std::shared_ptr<vwd_command_surface> vwd_surface_create_commands(int first_row, int row_count,
                                                                 size_t first_block_words,
                                                                 size_t block_words);

// Gives an image surface another place and size; what it showed is gone.
void vwd_surface_set_bounds(vwd_context& context, vwd_image_surface& surface, int x, int y,
                            int width, int height);
inline void vwd_surface_set_area(vwd_image_surface& surface, const vwd_area& area) {
    surface.valid = area;
}
void vwd_surface_set_rects(vwd_context& context, vwd_image_surface& surface,
                           std::span<const vwd_rect> rects);
void vwd_surface_offset(vwd_surface& surface, int dx, int dy);
// Makes a command surface reach over these rows too; new ones are empty.
void vwd_surface_extend_rows(vwd_command_surface& surface, int first_row, int row_count);
// Makes an image surface cover the box too, with some room around it. What was valid stays.
void vwd_surface_grow_to(vwd_context& context, std::shared_ptr<vwd_image_surface>& surface,
                         const vwd_rect& box);

// Only image surfaces have something to lock; the others are always ready.
void vwd_surface_lock(vwd_surface& surface, bool whole);
void vwd_surface_lock_rect(vwd_surface& surface, bool whole, const vwd_rect& box);
void vwd_surface_unlock(vwd_surface& surface);
struct vwd_surface_guard {
    explicit vwd_surface_guard(vwd_surface& of) : surface(of) { vwd_surface_lock(of, true); }
    vwd_surface_guard(vwd_surface& of, bool whole, const vwd_rect& box) : surface(of) {
        vwd_surface_lock_rect(of, whole, box);
    }
    ~vwd_surface_guard() { vwd_surface_unlock(surface); }
    vwd_surface_guard(const vwd_surface_guard&) = delete;
    vwd_surface_guard& operator=(const vwd_surface_guard&) = delete;
    vwd_surface& surface;
};

// Whether runs of other surfaces may point into this one.
bool vwd_surface_is_shareable(const vwd_surface& surface);
// To be called when they do: `from` then lives as long as the runs of `surface`.
void vwd_surface_keep(vwd_command_surface& surface, const vwd_surface& from);
void vwd_surface_get_memory_usage(const vwd_surface& surface, vwd_memory_usage& usage,
                                  bool with_record);

// ---- Writing runs

uint32_t* vwd_span_list_reserve(vwd_command_surface& list, size_t words);
// The last words reserved, before anything else was taken.
inline void vwd_span_list_give_back(vwd_command_surface& list, size_t words) {
    list.arena->used -= words;
}

// Each answers the new run; linking it to its row is up to the caller. Arrays and pixels are
// pointed at, not copied.
vwd_flat_run* vwd_run_add_flat(vwd_command_surface& list, int x, uint32_t pixel, uint8_t flags);
vwd_linear_run* vwd_run_add_linear(vwd_command_surface& list, int x, const int32_t values[4],
                                   const int32_t* increments, uint8_t flags);
vwd_quadratic_run* vwd_run_add_quadratic(vwd_command_surface& list, int x, const int32_t values[4],
                                         const int32_t firsts[4], const int32_t* seconds,
                                         uint8_t flags);
vwd_pixel_run* vwd_run_add_pixels(vwd_command_surface& list, int x, const uint32_t* pixels,
                                  uint8_t flags);
vwd_run* vwd_run_add_empty(vwd_command_surface& list, int x, uint8_t flags);
vwd_end_run* vwd_run_add_end(vwd_command_surface& list, int x, uint8_t flags);
vwd_run* vwd_run_add_copy(vwd_command_surface& list, const vwd_run& run);

// Room for a run of any kind.
union vwd_any_run {
    vwd_any_run() : quadratic{} {}
    vwd_run run;
    vwd_flat_run flat;
    vwd_linear_run linear;
    vwd_quadratic_run quadratic;
    vwd_pixel_run pixels;
    vwd_end_run end;
};
// The same run from a later x on.
vwd_any_run vwd_run_advance(const vwd_run& run, int x);

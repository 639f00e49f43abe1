// Runs and the memory they live in.
#include <algorithm>

#include "albumist/screen/vwd_int.h"

namespace {

constexpr size_t words_of_pointer = sizeof(void*) / sizeof(uint32_t);

uint32_t* Take(vwd_run_arena& arena, size_t words) {
    if (arena.capacity < arena.used + words) {
        const size_t size =
            std::max(words, arena.blocks.empty() ? arena.first_block_words : arena.block_words);
        arena.blocks.push_back(std::make_unique_for_overwrite<uint32_t[]>(size));
        arena.words += size;
        arena.capacity = size;
        arena.used = 0;
    }
    uint32_t* taken = arena.blocks.back().get() + arena.used;
    arena.used += words;
    return taken;
}

template <typename Run>
Run* Add(vwd_command_surface& list, int x, vwd_run_kind kind, uint8_t flags) {
    vwd_run_arena& arena = *list.arena;
    arena.used = (arena.used + words_of_pointer - 1) / words_of_pointer * words_of_pointer;
    Run* run = new (Take(arena, sizeof(Run) / sizeof(uint32_t))) Run();
    run->x = static_cast<int16_t>(x);
    run->flags = flags;
    run->kind = kind;
    return run;
}

// Steps may go beyond the last value, which nobody looks at: they have to wrap, not to overflow.
int32_t Sum(int32_t value, int64_t times, int32_t step) {
    return static_cast<int32_t>(static_cast<uint32_t>(value) +
                                static_cast<uint32_t>(times) * static_cast<uint32_t>(step));
}

template <typename Run>
Run* Copy(vwd_command_surface& list, const vwd_run& run) {
    Run* copy = Add<Run>(list, run.x, run.kind, run.flags);
    *copy = static_cast<const Run&>(run);
    return copy;
}

} // namespace

uint32_t* vwd_span_list_reserve(vwd_command_surface& list, size_t words) {
    return Take(*list.arena, words);
}

vwd_flat_run* vwd_run_add_flat(vwd_command_surface& list, int x, uint32_t pixel, uint8_t flags) {
    auto* run = Add<vwd_flat_run>(list, x, VWD_RUN_FLAT, flags);
    run->pixel = pixel;
    return run;
}

vwd_linear_run* vwd_run_add_linear(vwd_command_surface& list, int x, const int32_t values[4],
                                   const int32_t* increments, uint8_t flags) {
    auto* run = Add<vwd_linear_run>(list, x, VWD_RUN_LINEAR, flags);
    std::copy_n(values, 4, run->values);
    run->increments = increments;
    return run;
}

vwd_quadratic_run* vwd_run_add_quadratic(vwd_command_surface& list, int x, const int32_t values[4],
                                         const int32_t firsts[4], const int32_t* seconds,
                                         uint8_t flags) {
    auto* run = Add<vwd_quadratic_run>(list, x, VWD_RUN_QUADRATIC, flags);
    std::copy_n(values, 4, run->values);
    std::copy_n(firsts, 4, run->firsts);
    run->seconds = seconds;
    return run;
}

vwd_pixel_run* vwd_run_add_pixels(vwd_command_surface& list, int x, const uint32_t* pixels,
                                  uint8_t flags) {
    auto* run = Add<vwd_pixel_run>(list, x, VWD_RUN_PIXELS, flags);
    run->pixels = pixels;
    return run;
}

vwd_run* vwd_run_add_empty(vwd_command_surface& list, int x, uint8_t flags) {
    return Add<vwd_run>(list, x, VWD_RUN_EMPTY, flags);
}

vwd_end_run* vwd_run_add_end(vwd_command_surface& list, int x, uint8_t flags) {
    return Add<vwd_end_run>(list, x, VWD_RUN_END, flags);
}

vwd_run* vwd_run_add_copy(vwd_command_surface& list, const vwd_run& run) {
    switch (run.kind) {
    case VWD_RUN_FLAT:
        return Copy<vwd_flat_run>(list, run);
    case VWD_RUN_LINEAR:
        return Copy<vwd_linear_run>(list, run);
    case VWD_RUN_QUADRATIC:
        return Copy<vwd_quadratic_run>(list, run);
    case VWD_RUN_PIXELS:
        return Copy<vwd_pixel_run>(list, run);
    case VWD_RUN_EMPTY:
        return Copy<vwd_run>(list, run);
    case VWD_RUN_END:
        return Copy<vwd_end_run>(list, run);
    }
    return nullptr;
}

vwd_any_run vwd_run_advance(const vwd_run& run, int x) {
    const int64_t n = x - run.x;
    vwd_any_run out;
    switch (run.kind) {
    case VWD_RUN_FLAT:
        out.flat = vwd_as_flat(run);
        break;
    case VWD_RUN_LINEAR:
        out.linear = vwd_as_linear(run);
        for (int i = 0; i < 4; ++i)
            out.linear.values[i] = Sum(out.linear.values[i], n, out.linear.increments[i]);
        break;
    case VWD_RUN_QUADRATIC: {
        vwd_quadratic_run& ramp = out.quadratic = vwd_as_quadratic(run);
        for (int i = 0; i < 4; ++i)
            ramp.values[i] = Sum(ramp.values[i], n, ramp.firsts[i]);
        for (int i = 0; i < 3; ++i) {
            ramp.values[i] = Sum(ramp.values[i], n * (n - 1) / 2, ramp.seconds[i]);
            ramp.firsts[i] = Sum(ramp.firsts[i], n, ramp.seconds[i]);
        }
        break;
    }
    case VWD_RUN_PIXELS:
        out.pixels = vwd_as_pixels(run);
        out.pixels.pixels += n;
        break;
    case VWD_RUN_EMPTY:
        out.run = run;
        break;
    case VWD_RUN_END:
        out.end = vwd_as_end(run);
        break;
    }
    out.run.x = static_cast<int16_t>(x);
    return out;
}

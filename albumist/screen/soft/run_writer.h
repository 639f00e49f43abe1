// Writes one row of a command surface, from left to right.
#pragma once

#include "albumist/screen/soft/ramp.h"
#include "albumist/screen/vwd_int.h"

// Appends runs to a row. What only continues the last run adds nothing.
class vwd_run_writer {
public:
    vwd_run_writer(vwd_command_surface& out, int y)
        : out_(out), head_(out.row(y)), segment_(&head_) {
        head_.next = nullptr;
        head_.last = nullptr;
        head_.unchanged = false;
        last_ = &head_;
    }

    void Empty(int x) {
        if (last_->kind != VWD_RUN_EMPTY)
            Link(vwd_run_add_empty(out_, x, 0));
    }

    void Flat(int x, uint32_t pixel) {
        if (last_->kind != VWD_RUN_FLAT || vwd_as_flat(*last_).pixel != pixel)
            Link(vwd_run_add_flat(out_, x, pixel, pixel >> 24 == 255 ? VWD_RUN_OPAQUE : 0));
    }

    void Copy(const vwd_any_run& run) {
        const int x = run.run.x;
        if (run.run.kind == VWD_RUN_FLAT)
            Flat(x, run.flat.pixel);
        else if (run.run.kind == VWD_RUN_PIXELS)
            PointAt(x, run.pixels.pixels);
        else
            Link(vwd_run_add_copy(out_, run.run));
    }

    // Its numbers must be those of pixels for as far as it reaches.
    void Ramp(int x, const vwd_ramp& ramp, bool opaque) {
        if (ramp.is_flat()) {
            Flat(x, vwd_pack_ramp(ramp));
            return;
        }
        int32_t values[4];
        int32_t firsts[4];
        for (size_t i = 0; i < 4; ++i) {
            values[i] = static_cast<int32_t>(ramp.values[i]);
            firsts[i] = static_cast<int32_t>(ramp.firsts[i]);
        }
        const uint8_t flags = opaque ? VWD_RUN_OPAQUE : 0;
        if (ramp.quadratic) {
            int32_t* seconds = Numbers(3);
            for (size_t i = 0; i < 3; ++i)
                seconds[i] = static_cast<int32_t>(ramp.seconds[i]);
            Link(vwd_run_add_quadratic(out_, x, values, firsts, seconds, flags));
            return;
        }
        int32_t* increments = Numbers(4);
        std::copy_n(firsts, 4, increments);
        Link(vwd_run_add_linear(out_, x, values, increments, flags));
    }

    // Room for pixels that the caller writes.
    uint32_t* Pixels(int x, int count) {
        uint32_t* pixels = vwd_span_list_reserve(out_, static_cast<size_t>(count));
        PointAt(x, pixels);
        return pixels;
    }

    void EndSegment(int x) {
        segment_->last = last_;
        vwd_end_run* end = vwd_run_add_end(out_, x, 0);
        Link(end);
        segment_ = end;
    }

private:
    void Link(vwd_run* run) {
        last_->next = run;
        last_ = run;
    }
    int32_t* Numbers(size_t count) {
        return reinterpret_cast<int32_t*>(vwd_span_list_reserve(out_, count));
    }
    void PointAt(int x, const uint32_t* pixels) {
        if (last_->kind != VWD_RUN_PIXELS ||
            vwd_as_pixels(*last_).pixels + (x - last_->x) != pixels)
            Link(vwd_run_add_pixels(out_, x, pixels, 0));
    }

    vwd_command_surface& out_;
    vwd_row_head& head_;
    vwd_end_run* segment_; // What the current segment hangs on.
    vwd_run* last_;
};

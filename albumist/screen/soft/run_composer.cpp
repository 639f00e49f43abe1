#include "albumist/screen/soft/run_composer.h"

#include "albumist/screen/soft/run_writer.h"

namespace {

// The runs of one row of any surface, from left to right.
class RunReader {
public:
    RunReader(const vwd_surface& surface, int y, int first_x)
        : surface_(surface), y_(y), shareable_(vwd_surface_is_shareable(surface)) {
        run_ = &own_.run;
        if (surface.kind == VWD_SURFACE_PAINT) {
            own_.flat = {};
            own_.flat.kind = VWD_RUN_FLAT;
            own_.flat.x = INT16_MIN;
            own_.flat.pixel = vwd_premultiply_paint(vwd_as_paint(surface));
        } else if (surface.kind == VWD_SURFACE_IMAGE) {
            own_.pixels = {};
            own_.pixels.kind = VWD_RUN_PIXELS;
            own_.pixels.x = static_cast<int16_t>(first_x);
            own_.pixels.pixels = vwd_as_image(surface).at(first_x, y);
        } else if (vwd_as_commands(surface).has_row(y)) {
            run_ = &vwd_as_commands(surface).row(y);
        }
    }

    // Goes on to the run that covers x.
    void Seek(int x) {
        while (run_->next && run_->next->x <= x)
            run_ = run_->next;
    }
    int end() const { return run_->next ? run_->next->x : INT_MAX; }

    // Between two segments nothing is there.
    bool empty() const { return run_->kind == VWD_RUN_EMPTY || run_->kind == VWD_RUN_END; }
    bool opaque() const {
        return (run_->flags & VWD_RUN_OPAQUE) ||
               (run_->kind == VWD_RUN_FLAT && vwd_as_flat(*run_).pixel >> 24 == 255);
    }
    bool has_pixels() const { return run_->kind == VWD_RUN_PIXELS; }
    bool is_flat() const { return run_->kind == VWD_RUN_FLAT; }
    uint32_t colour() const { return vwd_as_flat(*run_).pixel; }
    vwd_any_run At(int x) const { return vwd_run_advance(*run_, x); }
    bool may_be_shared() const { return !has_pixels() || shareable_; }

    vwd_pixel_row Pixels(int x, int count, std::vector<uint32_t>& scratch) const {
        if (is_flat())
            return vwd_pixel_row(colour());
        if (has_pixels())
            return vwd_pixel_row(At(x).pixels.pixels);
        return vwd_row_pixels(surface_, x, y_, count, scratch);
    }

private:
    const vwd_surface& surface_;
    int y_;
    bool shareable_;
    vwd_any_run own_; // For surfaces that have no runs.
    const vwd_run* run_;
};

class RowComposer {
public:
    RowComposer(vwd_composite_op op, const vwd_surface& a, const vwd_surface& b, int y, int first_x,
                vwd_command_surface& out)
        : factors_(vwd_factors_of(op)), a_(a, y, first_x), b_(b, y, first_x), out_(out, y) {}

    void Compose(const vwd_row_interval& interval) {
        for (int x = interval.x0; x < interval.x1;) {
            a_.Seek(x);
            b_.Seek(x);
            const int end = std::min({a_.end(), b_.end(), interval.x1});
            ComposePiece(x, end - x);
            x = end;
        }
        out_.EndSegment(interval.x1);
    }

private:
    // Within a piece both operands have one run.
    void ComposePiece(int x, int count) {
        vwd_factors factors = factors_;
        if (b_.empty())
            factors = {a_.empty() ? vwd_factor::nothing : Alone(factors.a), vwd_factor::nothing};
        else if (a_.empty())
            factors = {vwd_factor::nothing, Alone(factors.b)};
        else
            factors = {b_.opaque() ? vwd_factor_of_opaque(factors.a) : factors.a,
                       a_.opaque() ? vwd_factor_of_opaque(factors.b) : factors.b};
        if (factors == vwd_factors{vwd_factor::nothing, vwd_factor::nothing})
            out_.Empty(x);
        else if (factors == vwd_factors{vwd_factor::all, vwd_factor::nothing})
            Pass(a_, x, count);
        else if (factors == vwd_factors{vwd_factor::nothing, vwd_factor::all})
            Pass(b_, x, count);
        else
            Blend(factors, x, count);
    }

    // What remains of a picture where the other one has nothing.
    static vwd_factor Alone(vwd_factor factor) {
        return factor == vwd_factor::inside    ? vwd_factor::nothing
               : factor == vwd_factor::outside ? vwd_factor::all
                                               : factor;
    }

    void Pass(const RunReader& from, int x, int count) {
        const vwd_any_run run = from.At(x);
        if (from.may_be_shared())
            out_.Copy(run);
        else
            std::copy_n(run.pixels.pixels, count, out_.Pixels(x, count));
    }

    void Blend(vwd_factors factors, int x, int count) {
        if (a_.is_flat() && b_.is_flat()) {
            out_.Flat(x, vwd_blend_pixel(factors, a_.colour(), b_.colour()));
            return;
        }
        if (!a_.has_pixels() && !b_.has_pixels()) {
            const bool sum = factors == vwd_factors{vwd_factor::all, vwd_factor::all};
            const bool saturated = sum && (a_.opaque() || b_.opaque());
            const bool opaque = saturated || (b_.opaque() && factors.a == vwd_factor::all &&
                                              factors.b == vwd_factor::outside);
            if (const auto ramp = vwd_blend_ramps(factors, vwd_ramp_of(a_.At(x)),
                                                  vwd_ramp_of(b_.At(x)), count, saturated)) {
                out_.Ramp(x, *ramp, opaque);
                return;
            }
        }
        const vwd_pixel_row a = a_.Pixels(x, count, scratch_a_);
        const vwd_pixel_row b = b_.Pixels(x, count, scratch_b_);
        vwd_blend_row(factors, a, b, count, out_.Pixels(x, count));
    }

    vwd_factors factors_;
    RunReader a_;
    RunReader b_;
    vwd_run_writer out_;
    std::vector<uint32_t> scratch_a_;
    std::vector<uint32_t> scratch_b_;
};

} // namespace

void vwd_compose_row(vwd_composite_op op, const vwd_surface& a, const vwd_surface& b, int y,
                     std::span<const vwd_row_interval> intervals, vwd_command_surface& out) {
    RowComposer composer(op, a, b, y, intervals.empty() ? 0 : intervals[0].x0, out);
    for (const vwd_row_interval& interval : intervals)
        composer.Compose(interval);
}

vwd_pixel_row vwd_row_pixels(const vwd_surface& surface, int x, int y, int count,
                             std::vector<uint32_t>& scratch) {
    if (surface.kind == VWD_SURFACE_PAINT)
        return vwd_pixel_row(vwd_premultiply_paint(vwd_as_paint(surface)));
    if (surface.kind == VWD_SURFACE_IMAGE)
        return vwd_pixel_row(vwd_as_image(surface).at(x, y));
    if (scratch.size() < static_cast<size_t>(count))
        scratch.resize(static_cast<size_t>(count));
    vwd_get_surface_pixels(&surface, x, y, count, scratch.data());
    return vwd_pixel_row(scratch.data());
}

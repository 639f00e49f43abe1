// The colours of a gradient along a row: a plain colour before it, a ramp, and a plain colour after
// it.
#pragma once

#include <array>

#include "albumist/screen/soft/ramp.h"

struct vwd_gradient_piece {
    int length = 0;
    vwd_ramp ramp; // At the first pixel, multiplied by alpha.
};

// Where the ends of a gradient lie, and what is there.
struct vwd_gradient_end {
    vwd_point at;
    std::array<uint8_t, 4> colour = {}; // Blue, green, red and alpha, not multiplied.
};

class vwd_gradient_stepper {
public:
    // For the rows of a box, from the top down.
    vwd_gradient_stepper(vwd_gradient_end first, vwd_gradient_end second, const vwd_rect& box);

    void NextRow();
    // Pieces of the current row, up to three.
    std::span<const vwd_gradient_piece> Pieces(int x, int length);

private:
    using Channels = std::array<int64_t, 4>;
    enum class Kind {
        step,  // Both ends are one point: the colour changes from one row to the next.
        rows,  // So little changes along a row that each one has a single colour.
        ramps, // Everything else.
    };

    void SetUpRamps(vwd_point direction, const vwd_point& start, int first_row);
    void AddFlat(const Channels& values, int length, int64_t rounding);
    void AddRamp(int64_t steps, int length);
    Channels RowColour() const;

    Kind kind_ = Kind::ramps;
    Channels start_ = {};
    Channels end_ = {};
    std::array<double, 4> linear_ = {}; // Of the multiplied colours, which are quadratic when
    std::array<double, 4> square_ = {}; // both colour and alpha change.
    double position_ = 0;               // On the row: rows for a step, else along the gradient,
    double row_step_ = 1;               // and what a row adds to it.
    int length_ = 1;                    // Of a ramp along a row, in pixels.
    Channels firsts_ = {};
    std::array<double, 4> seconds_ = {};
    std::array<vwd_gradient_piece, 3> pieces_;
    size_t count_ = 0;
};

#include "albumist/screen/soft/gradient.h"

#include <algorithm>
#include <cmath>

#include "albumist/screen/matrix.h"

namespace {

constexpr int64_t one_byte = int64_t{1} << vwd_ramp_bits;
constexpr int64_t half_byte = one_byte / 2;

int64_t Fixed(double part) {
    return static_cast<int64_t>(part * static_cast<double>(vwd_ramp_full)); // Towards zero.
}

int64_t Round(double x) {
    return static_cast<int64_t>(std::floor(x + 0.5));
}

} // namespace

vwd_gradient_stepper::vwd_gradient_stepper(vwd_gradient_end first, vwd_gradient_end second,
                                           const vwd_rect& box) {
    if (second.at.x < first.at.x)
        std::swap(first, second);
    const double alpha0 = first.colour[vwd_alpha] / 255.0;
    const double alpha1 = second.colour[vwd_alpha] / 255.0;
    double largest = std::fabs(alpha1 - alpha0);
    for (size_t i = 0; i < vwd_alpha; ++i) {
        const double colour0 = first.colour[i] / 255.0;
        const double colour1 = second.colour[i] / 255.0;
        start_[i] = Fixed(alpha0 * colour0);
        end_[i] = Fixed(alpha1 * colour1);
        linear_[i] = alpha0 * (colour1 - colour0) + colour0 * (alpha1 - alpha0);
        square_[i] = (colour1 - colour0) * (alpha1 - alpha0);
        largest = std::max(largest, std::fabs(colour1 - colour0));
    }
    start_[vwd_alpha] = first.colour[vwd_alpha] * one_byte;
    end_[vwd_alpha] = second.colour[vwd_alpha] * one_byte;
    linear_[vwd_alpha] = alpha1 - alpha0;

    const vwd_point direction = {second.at.x - first.at.x, second.at.y - first.at.y};
    const double length2 = direction.x * direction.x + direction.y * direction.y;
    if (length2 <= 1e-16) {
        kind_ = Kind::step;
        position_ = box.y0 - std::floor((first.at.y + second.at.y + 1) / 2);
    } else if (length2 / 256 > direction.x * largest * (box.x1 - box.x0)) {
        kind_ = Kind::rows;
        row_step_ = direction.y / length2;
        position_ =
            direction.x / length2 * ((static_cast<double>(box.x0) + box.x1) / 2 - first.at.x) +
            row_step_ * (box.y0 + 0.5 - first.at.y);
    } else {
        SetUpRamps(direction, first.at, box.y0);
    }
}

// A ramp takes a whole number of pixels, so that every row has the same steps.
void vwd_gradient_stepper::SetUpRamps(vwd_point direction, const vwd_point& start, int first_row) {
    const double length2 = direction.x * direction.x + direction.y * direction.y;
    const double exact = length2 / direction.x;
    constexpr double longest = 1e8;
    length_ = exact < 1 ? 1 : static_cast<int>(std::floor(std::min(exact, longest) + 0.5));
    const double stretch = length_ / exact;
    direction = {direction.x * stretch, direction.y * stretch};
    const double stretched2 = direction.x * direction.x + direction.y * direction.y;
    const double t =
        (first_row + 0.5 - start.y) * direction.y / stretched2 - start.x * direction.x / stretched2;
    position_ = length_ * t;
    row_step_ = length_ * direction.y / stretched2;
    const double step = 1.0 / length_;
    for (size_t i = 0; i < 4; ++i) {
        firsts_[i] = Fixed(step * (step * square_[i] + linear_[i]));
        seconds_[i] = step * step * square_[i] * 2 * static_cast<double>(vwd_ramp_full);
    }
}

void vwd_gradient_stepper::NextRow() {
    position_ += row_step_;
}

vwd_gradient_stepper::Channels vwd_gradient_stepper::RowColour() const {
    if (position_ <= 0 || position_ >= 1)
        return position_ <= 0 ? start_ : end_;
    Channels colour;
    for (size_t i = 0; i < 4; ++i)
        colour[i] = start_[i] + Fixed(position_ * (position_ * square_[i] + linear_[i]));
    return colour;
}

void vwd_gradient_stepper::AddFlat(const Channels& values, int length, int64_t rounding) {
    vwd_gradient_piece& piece = pieces_[count_++];
    piece = {length, {}};
    for (size_t i = 0; i < 4; ++i)
        piece.ramp.values[i] =
            (values[i] + (i == vwd_alpha ? half_byte : rounding)) >> vwd_ramp_bits << vwd_ramp_bits;
}

// Begins some steps up the ramp.
void vwd_gradient_stepper::AddRamp(int64_t steps, int length) {
    vwd_ramp ramp;
    const auto n = static_cast<double>(steps);
    for (size_t i = 0; i < 4; ++i) {
        ramp.values[i] = start_[i] + steps * firsts_[i] + Round(n * (n - 1) / 2 * seconds_[i]);
        ramp.firsts[i] = firsts_[i] + Round(n * seconds_[i]);
        ramp.seconds[i] = Round(seconds_[i]);
        ramp.quadratic |= seconds_[i] != 0;
    }
    if (length == 1)
        AddFlat(ramp.values, 1, 0);
    else
        pieces_[count_++] = {length, ramp};
}

std::span<const vwd_gradient_piece> vwd_gradient_stepper::Pieces(int x, int length) {
    count_ = 0;
    if (kind_ == Kind::step) {
        AddFlat(position_ < 0 ? start_ : end_, length, 0);
    } else if (kind_ == Kind::rows) {
        AddFlat(RowColour(), length, 0);
    } else {
        // The last pixel before the ramp, and the first one after it.
        constexpr double farthest = 1e9;
        const int last_before = vwd_floor_to_int(std::clamp(-position_, -farthest, farthest));
        const int first_after = last_before + length_;
        const int end = x + length;
        if (last_before >= x)
            AddFlat(start_, std::min(end, last_before + 1) - x, half_byte);
        const int ramp_start = std::max(x, last_before + 1);
        const int ramp_end = std::min(end, first_after);
        if (ramp_start < ramp_end)
            AddRamp(ramp_start - last_before, ramp_end - ramp_start);
        if (first_after < end)
            AddFlat(end_, end - std::max(x, first_after), half_byte);
    }
    return {pieces_.data(), count_};
}

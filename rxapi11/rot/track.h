// One coordinate of smooth samples along a row: between which two pixels each one lies, and how far
// from the first to the second.
#pragma once

#include <cmath>
#include <cstdint>

// Between two pixels the way is measured in whole steps of 2^-20. Only when a sample passes the
// second one, the exact place counts again.
class rot_track {
public:
    rot_track(double place, double step)
        : exact(place * one), exact_step(step * one), rough_step(int64_t(std::floor(exact_step))) {}

    double place() const { return exact / one; }

    // Finds the neighbours of the sample. Answers whether they changed; `anew` takes the exact
    // place in any case.
    bool locate(bool anew) {
        const int64_t found = int64_t(exact - one / 2);
        const int64_t moved = rough + rough_step;
        const bool passed = anew | (moved >> 20 != first);
        rough = passed ? found : moved;
        first = rough >> 20;
        return passed;
    }
    int32_t pixel() const { return int32_t(first); }
    // From 0 to 63, see rot_weight_of.
    int32_t step() const { return int32_t(rough >> 14 & 63); }

    void advance() { exact += exact_step; }

private:
    static constexpr double one = 1 << 20;

    double exact; // in 2^-20 pixels
    double exact_step;
    int64_t rough_step;
    int64_t rough = 0;
    int64_t first = INT64_MIN; // no pixel yet
};

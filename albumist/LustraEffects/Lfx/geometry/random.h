// The random numbers of one generation. The same seed gives the same numbers on every machine, so
// an effect looks the same wherever its album is opened.
#pragma once

#include <cstddef>
#include <cstdint>

class LFX_Random {
public:
    static constexpr int largest = 32767;

    explicit LFX_Random(uint32_t seed = 0) : state_(seed) {}

    int Draw() {
        state_ = state_ * 1103515245u + 12345u;
        return static_cast<int>(state_ >> 16 & largest);
    }
    double Fraction() { return Draw() / double(largest); } // 0 to 1.
    size_t Below(size_t count) { return Draw() % count; }

private:
    uint32_t state_;
};

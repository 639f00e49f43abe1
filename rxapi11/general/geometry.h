// Points, boxes and matrices that all modules share.
#pragma once

#include <limits>

struct rip_point {
    float x, y;
    friend bool operator==(const rip_point&, const rip_point&) = default;
};

struct rip_box {
    float x0, y0, x1, y1;

    bool empty() const { return !(x0 < x1 && y0 < y1); }
    friend bool operator==(const rip_box&, const rip_box&) = default;
};

inline constexpr float unbounded = std::numeric_limits<float>::max();
inline constexpr rip_box unbounded_box = {-unbounded, -unbounded, unbounded, unbounded};

// Maps (x, y) to (a x + c y + e, b x + d y + f).
struct rip_matrix {
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;
    friend bool operator==(const rip_matrix&, const rip_matrix&) = default;
};

// The part of a matrix that turns and scales: (x, y) to (a x + c y, b x + d y).
struct rip_linear {
    double a = 1, b = 0, c = 0, d = 1;
    friend bool operator==(const rip_linear&, const rip_linear&) = default;
};

struct pixel_box {
    int x, y, width, height;
};

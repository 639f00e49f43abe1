// The compositing operators, each as one expression for each kind of plane.
//
// `s` and `d` are a colour channel of the source and of the destination, `sa` and `da` their
// opacities, all from 0 to 255. Source colours arrive straight. An operator without `colour` or
// without `opacity` leaves those planes alone.
#pragma once

#include "rxapi11/compositor/lanes.h"

struct swdil_values {
    swdil_values(swdil_lanes s, swdil_lanes sa, swdil_lanes d, swdil_lanes da, swdil_lanes zero)
        : s(s), sa(sa), d(d), da(da), zero(zero) {}

    swdil_lanes s, sa, d, da;
    swdil_lanes zero; // the byte that stands for the value zero in this channel
};

namespace swdil_operators {

using Lanes = swdil_lanes;
using Values = swdil_values;

inline Lanes product(Lanes a, Lanes v) {
    return swdil_product(a, v);
}
inline Lanes opposite(Lanes v) {
    return 255 - v;
}
inline Lanes premultiplied(const Values& v) {
    return product(v.s, v.sa);
}
// How much two opacities together exceed 255.
inline Lanes excess(const Values& v) {
    const Lanes sum = v.sa + v.da;
    return sum > 255 ? sum - 255 : Lanes{};
}

// On premultiplied planes.

struct over {
    static Lanes colour(const Values& v) { return premultiplied(v) + product(v.d, opposite(v.sa)); }
    static Lanes opacity(const Values& v) { return v.sa + product(v.da, opposite(v.sa)); }
};
struct over_opaque {
    static Lanes colour(const Values& v) { return over::colour(v); }
};
struct rover {
    static Lanes colour(const Values& v) { return v.d + product(premultiplied(v), opposite(v.da)); }
    static Lanes opacity(const Values& v) { return v.da + product(v.sa, opposite(v.da)); }
};
struct atop {
    static Lanes colour(const Values& v) {
        return product(v.d, opposite(v.sa)) + product(premultiplied(v), v.da);
    }
};
struct ratop {
    static Lanes colour(const Values& v) {
        return product(premultiplied(v), opposite(v.da)) + product(v.d, v.sa);
    }
    static Lanes opacity(const Values& v) { return v.sa; }
};
struct xor_ {
    static Lanes colour(const Values& v) {
        return product(v.d, opposite(v.sa)) + product(premultiplied(v), opposite(v.da));
    }
    static Lanes opacity(const Values& v) {
        return product(v.da, opposite(v.sa)) + product(v.sa, opposite(v.da));
    }
};
// Where a colour channel does not begin at zero, two opaque colours would count its offset twice.
struct plusc {
    static Lanes colour(const Values& v) {
        const Lanes sum = premultiplied(v) + v.d;
        const Lanes surplus = excess(v);
        const Lanes extra = product(v.zero, surplus);
        const Lanes limited = sum > extra ? swdil_smaller(sum - extra, Lanes{} + 255) : Lanes{};
        return surplus > 0 ? limited : sum;
    }
    static Lanes opacity(const Values& v) { return swdil_smaller(v.sa + v.da, Lanes{} + 255); }
};
struct plusw {
    static Lanes colour(const Values& v) {
        return premultiplied(v) + v.d - product(v.zero, excess(v));
    }
    static Lanes opacity(const Values& v) { return plusc::opacity(v); }
};
struct in {
    static Lanes colour(const Values& v) { return product(premultiplied(v), v.da); }
    static Lanes opacity(const Values& v) { return product(v.sa, v.da); }
};
struct out {
    static Lanes colour(const Values& v) { return product(premultiplied(v), opposite(v.da)); }
    static Lanes opacity(const Values& v) { return product(v.sa, opposite(v.da)); }
};
struct rin {
    static Lanes colour(const Values& v) { return product(v.d, v.sa); }
    static Lanes opacity(const Values& v) { return product(v.da, v.sa); }
};
struct rout {
    static Lanes colour(const Values& v) { return product(v.d, opposite(v.sa)); }
    static Lanes opacity(const Values& v) { return product(v.da, opposite(v.sa)); }
};
struct copy_premultiplied {
    static Lanes colour(const Values& v) { return premultiplied(v); }
    static Lanes opacity(const Values& v) { return v.sa; }
};

// On straight planes.

struct in_straight {
    static Lanes colour(const Values& v) { return v.s; }
    static Lanes opacity(const Values& v) { return in::opacity(v); }
};
struct out_straight {
    static Lanes colour(const Values& v) { return v.s; }
    static Lanes opacity(const Values& v) { return out::opacity(v); }
};

// With a source that is opaque: its opacity row is neither written nor read.

struct opaque_in {
    static Lanes colour(const Values& v) { return product(v.s, v.da); }
};
struct opaque_out {
    static Lanes colour(const Values& v) { return product(v.s, opposite(v.da)); }
    static Lanes opacity(const Values& v) { return opposite(v.da); }
};
struct opaque_out_straight {
    static Lanes colour(const Values& v) { return v.s; }
    static Lanes opacity(const Values& v) { return opposite(v.da); }
};
struct opaque_rover {
    static Lanes colour(const Values& v) { return v.d + product(v.s, opposite(v.da)); }
    static Lanes opacity(const Values&) { return Lanes{} + 255; }
};

// Opacity alone.

template <typename Operator>
struct shape {
    static Lanes opacity(const Values& v) { return Operator::opacity(v); }
};
struct shape_ratop {
    static Lanes opacity(const Values& v) {
        return product(v.sa, opposite(v.da)) + product(v.da, v.sa);
    }
};
struct shape_larger {
    static Lanes opacity(const Values& v) { return swdil_larger(v.da, v.sa); }
};

// Raster operations combine the bits of straight colours where both sides have any opacity, and
// show whichever side has some where the other has none.
template <auto bits>
struct raster {
    static Lanes colour(const Values& v) {
        const Lanes both = v.da == 0 ? v.s : bits(v.s, v.d);
        return v.sa == 0 ? v.d : both;
    }
    static Lanes opacity(const Values& v) { return shape_larger::opacity(v); }
};

inline Lanes r2_black(Lanes, Lanes) {
    return Lanes{};
}
inline Lanes r2_notmergepen(Lanes s, Lanes d) {
    return ~(s | d);
}
inline Lanes r2_masknotpen(Lanes s, Lanes d) {
    return ~s & d;
}
inline Lanes r2_notcopypen(Lanes s, Lanes) {
    return ~s;
}
inline Lanes r2_maskpennot(Lanes s, Lanes d) {
    return s & ~d;
}
inline Lanes r2_not(Lanes, Lanes d) {
    return ~d;
}
inline Lanes r2_xorpen(Lanes s, Lanes d) {
    return s ^ d;
}
inline Lanes r2_notmaskpen(Lanes s, Lanes d) {
    return ~(s & d);
}
inline Lanes r2_maskpen(Lanes s, Lanes d) {
    return s & d;
}
inline Lanes r2_notxorpen(Lanes s, Lanes d) {
    return ~(s ^ d);
}
inline Lanes r2_nop(Lanes, Lanes d) {
    return d;
}
inline Lanes r2_mergenotpen(Lanes s, Lanes d) {
    return ~s | d;
}
inline Lanes r2_copypen(Lanes s, Lanes) {
    return s;
}
inline Lanes r2_mergepennot(Lanes s, Lanes d) {
    return s | ~d;
}
inline Lanes r2_mergepen(Lanes s, Lanes d) {
    return s | d;
}
inline Lanes r2_white(Lanes, Lanes) {
    return Lanes{} + 255;
}

} // namespace swdil_operators

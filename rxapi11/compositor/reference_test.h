// The compositing operators one pixel at a time, as plainly as they can be said. The kernels have
// to give the same bytes and leave the same plane state.
#pragma once

#include "rxapi11/compositor/canvas.h"

#include <algorithm>
#include <vector>

namespace reference {

using State = swdil_plane_state;
using Pixel = std::array<uint8_t, 4>; // three colour channels and the opacity

inline uint8_t product(int a, int v) {
    return uint8_t((a * v + 127) / 255);
}
inline uint8_t quotient(int a, int v) {
    return a == 0 ? 0 : uint8_t(std::min(255, (128 + v * ((130560 / a + 1) >> 1)) >> 8));
}

struct Row {
    std::vector<Pixel> pixels;
    State state;

    void make_premultiplied() {
        if (state == State::straight)
            convert(product, State::premultiplied);
    }
    void make_straight() {
        if (state == State::premultiplied)
            convert(quotient, State::straight);
    }

private:
    void convert(uint8_t (*scale)(int, int), State after) {
        for (Pixel& pixel : pixels)
            for (size_t k = 0; k < 3; ++k)
                pixel[k] = scale(pixel[3], pixel[k]);
        state = after;
    }
};

inline uint8_t raster(int operation, uint8_t s, uint8_t d) {
    // Bit n of the operation's number, counted from 0, is the result for the bits (s, d) = n.
    const int truth = operation - sur_r2_black;
    uint8_t result = 0;
    for (int bit = 0; bit < 8; ++bit) {
        const int index = (s >> bit & 1) * 2 + (d >> bit & 1);
        result = uint8_t(result | (truth >> index & 1) << bit);
    }
    return result;
}

// On premultiplied colour. `s` holds premultiplied colour too.
inline Pixel porter_duff(int operation, const Pixel& s, const Pixel& d,
                         const std::array<uint8_t, 4>& zero) {
    const int sa = s[3], da = d[3];
    Pixel r;
    for (size_t k = 0; k < 4; ++k) {
        const int sum = s[k] + d[k];
        const int extra = sa + da > 255 ? product(zero[k], sa + da - 255) : 0;
        switch (operation) {
        case sur_over:
            r[k] = uint8_t(s[k] + product(d[k], 255 - sa));
            break;
        case sur_rover:
            r[k] = uint8_t(d[k] + product(s[k], 255 - da));
            break;
        case sur_in:
            r[k] = product(s[k], da);
            break;
        case sur_out:
            r[k] = product(s[k], 255 - da);
            break;
        case sur_rin:
            r[k] = product(d[k], sa);
            break;
        case sur_rout:
            r[k] = product(d[k], 255 - sa);
            break;
        case sur_atop:
            r[k] = k == 3 ? d[3] : uint8_t(product(d[k], 255 - sa) + product(s[k], da));
            break;
        case sur_ratop:
            r[k] = k == 3 ? s[3] : uint8_t(product(s[k], 255 - da) + product(d[k], sa));
            break;
        case sur_xor:
            r[k] = uint8_t(product(d[k], 255 - sa) + product(s[k], 255 - da));
            break;
        case sur_plusc:
            r[k] = uint8_t(sa + da > 255 ? std::clamp(sum - extra, 0, 255) : sum);
            break;
        case sur_plusw:
            r[k] = uint8_t(k == 3 ? std::min(sum, 255) : sum - extra);
            break;
        default:
            r[k] = s[k];
        }
    }
    return r;
}

inline State general(Row& row, int operation, size_t begin, const std::vector<Pixel>& source,
                     const std::array<uint8_t, 4>& zero) {
    const State before = row.state;
    const bool whole = source.size() == row.pixels.size();
    const bool fades = operation == sur_in || operation == sur_out || operation == sur_rin ||
                       operation == sur_rout;
    if (operation == sur_rover && before == State::opaque)
        return before;
    if (operation < sur_r2_black && !fades)
        row.make_premultiplied();
    if (operation >= sur_r2_black && operation <= sur_r2_white)
        row.make_straight();
    const bool premultiplied =
        operation == sur_copy
            ? before == State::premultiplied && !whole
            : operation < sur_r2_black && (!fades || before == State::premultiplied);

    for (size_t i = 0; i < source.size(); ++i) {
        Pixel s = source[i];
        Pixel& d = row.pixels[begin + i];
        if (premultiplied) {
            for (size_t k = 0; k < 3; ++k)
                s[k] = product(s[3], s[k]);
            d = porter_duff(operation, s, d, zero);
        } else if (operation == sur_copy) {
            d = s;
        } else if (operation == sur_out && before == State::opaque) {
            d = {};
        } else if (fades) {
            const uint8_t opacity = porter_duff(operation, s, d, zero)[3];
            if (operation == sur_in || operation == sur_out)
                d = s;
            d[3] = opacity;
        } else {
            for (size_t k = 0; k < 3; ++k)
                if (s[3] != 0)
                    d[k] = d[3] == 0 ? s[k] : raster(operation, s[k], d[k]);
            d[3] = std::max(s[3], d[3]);
        }
    }
    if (operation == sur_over || operation == sur_atop)
        return before == State::opaque || (operation == sur_atop && before == State::fresh)
                   ? before
                   : State::premultiplied;
    if (operation == sur_out && before == State::opaque)
        return State::fresh;
    return premultiplied ? State::premultiplied : State::straight;
}

// With an opaque source, for the operators that have a kernel of their own.
inline State opaque(Row& row, int operation, size_t begin, const std::vector<Pixel>& source) {
    const bool whole = source.size() == row.pixels.size();
    const bool under = operation == sur_rover || operation == sur_ratop;
    const bool was_opaque = row.state == State::opaque;
    if (under && !was_opaque)
        row.make_premultiplied();
    const bool straight = row.state == State::straight || was_opaque;
    for (size_t i = 0; i < source.size(); ++i) {
        Pixel& d = row.pixels[begin + i];
        const int da = d[3];
        for (size_t k = 0; k < 3; ++k) {
            const uint8_t s = source[i][k];
            if (operation == sur_over || operation == sur_copy)
                d[k] = s;
            else if (operation == sur_in || operation == sur_atop)
                d[k] = straight ? s : product(s, da);
            else if (operation == sur_out)
                d[k] = was_opaque ? 0 : straight ? s : product(s, 255 - da);
            else if (operation == sur_rout)
                d[k] = 0;
            else if (under && !was_opaque)
                d[k] = uint8_t(d[k] + product(s, 255 - da));
        }
        if (operation == sur_over || operation == sur_copy || under)
            d[3] = 255;
        else if (operation == sur_out)
            d[3] = uint8_t(255 - da);
        else if (operation == sur_rout)
            d[3] = 0;
    }
    if (operation == sur_copy && whole)
        return State::opaque;
    return was_opaque && (operation == sur_out || operation == sur_rout) ? State::fresh : row.state;
}

inline State shape(Row& row, int operation, size_t begin, const std::vector<Pixel>& source) {
    const State before = row.state;
    const bool whole = source.size() == row.pixels.size();
    const bool bits = operation >= sur_r2_black && operation <= sur_r2_white;
    for (size_t i = 0; i < source.size(); ++i) {
        uint8_t& da = row.pixels[begin + i][3];
        const uint8_t sa = source[i][3];
        const int same = operation == sur_plusw ? int(sur_plusc) : operation;
        if (bits)
            da = std::max(sa, da);
        else if (operation == sur_ratop)
            da = uint8_t(product(sa, 255 - da) + product(da, sa));
        else
            da = porter_duff(same, {0, 0, 0, sa}, {0, 0, 0, da}, {})[3];
    }
    if (operation == sur_atop || (operation == sur_over && before == State::opaque))
        return before;
    if (operation == sur_out && before == State::opaque)
        return State::fresh;
    if (bits || (operation == sur_copy && (whole || before != State::premultiplied)))
        return State::straight;
    return State::premultiplied;
}

} // namespace reference

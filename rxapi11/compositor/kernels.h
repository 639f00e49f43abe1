// The last step of a span: an operator composites the prepared source rows onto the planes.
//
// There are three families. General kernels read colour and opacity. Opaque ones know that the
// source has full opacity everywhere and read its colour only. Shape kernels change nothing but the
// opacity. Each kernel decides in which form it needs the planes and says in which form it leaves
// them.
#pragma once

#include "rxapi11/compositor/canvas.h"
#include "rxapi11/compositor/operators.h"

#include <algorithm>

using swdil_kernel = bool (*)(lr_object& object, uint8_t* const rows[4]);

// By operation, from sur_over to sur_copy.
using swdil_kernels = std::array<swdil_kernel, sur_copy + 1>;
extern const swdil_kernels swdil_comp_kernels;
extern const swdil_kernels swdil_comp_opaque_kernels; // none where general ones serve
extern const swdil_kernels swdil_comp_shape_kernels;

// Opaque sources under rin and rout do not matter at all, so these draw the whole span.
bool swdil_comp_opaque_rin(lr_object& object);
bool swdil_comp_opaque_rout(lr_object& object);

// Composites one block; `mask` has all bits for the pixels that may change.
template <typename Operator>
inline void swdil_composite_block(const swdil_rows& target, uint8_t* const source[4],
                                  const std::array<uint8_t, 4>& zero, int32_t i, swdil_lanes mask) {
    const swdil_lanes old_opacity = swdil_load_bytes(target[3] + i);
    const swdil_pixels da = swdil_split(old_opacity);
    const swdil_pixels sa = swdil_split(swdil_load_bytes(source[3] + i));
    const auto store = [&](uint8_t* row, swdil_lanes old, swdil_pixels result) {
        const swdil_lanes bytes = (swdil_join(result) & mask) | (old & ~mask);
        std::memcpy(row + i, &bytes, sizeof bytes);
    };
    if constexpr (requires { Operator::colour; }) {
        for (size_t channel = 0; channel < 3; ++channel) {
            const swdil_lanes old = swdil_load_bytes(target[channel] + i);
            const swdil_pixels d = swdil_split(old);
            const swdil_pixels s = swdil_split(swdil_load_bytes(source[channel] + i));
            const swdil_lanes k = swdil_lanes{} + zero[channel];
            const swdil_values even(s.even, sa.even, d.even, da.even, k);
            const swdil_values odd(s.odd, sa.odd, d.odd, da.odd, k);
            store(target[channel], old, {Operator::colour(even), Operator::colour(odd)});
        }
    }
    if constexpr (requires { Operator::opacity; }) {
        const swdil_values even(sa.even, sa.even, da.even, da.even, swdil_lanes{});
        const swdil_values odd(sa.odd, sa.odd, da.odd, da.odd, swdil_lanes{});
        store(target[3], old_opacity, {Operator::opacity(even), Operator::opacity(odd)});
    }
}

template <typename Operator>
PLATFORM_WIDE void swdil_composite_rows(const swdil_rows& target, uint8_t* const source[4],
                                        const std::array<uint8_t, 4>& zero, int32_t count) {
    int32_t i = 0;
    for (; i <= count - swdil_block; i += swdil_block)
        swdil_composite_block<Operator>(target, source, zero, i, ~swdil_lanes{});
    if (i < count)
        swdil_composite_block<Operator>(target, source, zero, i, swdil_first_bytes(count - i));
}

template <typename Operator>
void swdil_composite(lr_object& object, uint8_t* const rows[4]) {
    swdil_composite_rows<Operator>(swdil_canvas_of(object).planes.under(object), rows,
                                   object.object->channel_zero, object.width);
}

inline void swdil_copy_rows(lr_object& object, uint8_t* const rows[4], size_t planes) {
    const swdil_rows target = swdil_canvas_of(object).planes.under(object);
    for (size_t k = 0; k < planes; ++k)
        std::copy_n(rows[k], object.width, target[k]);
}

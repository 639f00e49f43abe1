// Letters in one colour on opaque paper, which is what most pages of text are.
//
// The general way prepares the source's colour and opacity in rows of their own. Here one pass over
// the mask does it all, with the same rounding.

#include "rxapi11/compositor/kernels.h"
#include "rxapi11/compositor/paint.h"

using namespace swdil_operators;

static bool is_empty(swdil_lanes bytes) {
    uint64_t parts[sizeof bytes / sizeof(uint64_t)];
    std::memcpy(parts, &bytes, sizeof bytes);
    return (parts[0] | parts[1] | parts[2] | parts[3]) == 0;
}

static bool same(swdil_lanes a, swdil_lanes b) {
    return is_empty(a ^ b);
}

// Black ink adds nothing to what is left of the paper, which saves half of the work.
struct black_over_opaque {
    static swdil_lanes colour(const swdil_values& v) { return product(v.d, opposite(v.sa)); }
};

// On the first row alone, or on all three colours.
template <size_t channels, typename Operator>
PLATFORM_WIDE static void paint_letters(const swdil_rows& target, const uint8_t* mask,
                                        const swdil_pixel colour, int32_t count) {
    for (int32_t i = 0; i < count; i += swdil_block) {
        static_assert(lr_mask_padding >= swdil_block);
        swdil_lanes covered = swdil_load_bytes(mask + i);
        if (count - i < swdil_block)
            covered &= swdil_first_bytes(count - i);
        swdil_pixels sa = swdil_split(covered);
        if (colour[3] != 255) {
            const swdil_lanes opacity = swdil_lanes{} + colour[3];
            sa = {swdil_product(opacity, sa.even), swdil_product(opacity, sa.odd)};
        }
        const auto blend = [&](uint8_t source, swdil_lanes paper) {
            const swdil_pixels d = swdil_split(paper);
            const swdil_lanes s = swdil_lanes{} + source, none{};
            return swdil_join({Operator::colour({s, sa.even, d.even, none, none}),
                               Operator::colour({s, sa.odd, d.odd, none, none})});
        };
        // Black on white and other greys are the same in all channels.
        const swdil_lanes paper = swdil_load_bytes(target[0] + i);
        const swdil_lanes first = blend(colour[0], paper);
        std::memcpy(target[0] + i, &first, sizeof first);
        for (size_t channel = 1; channel < channels; ++channel) {
            const swdil_lanes old = swdil_load_bytes(target[channel] + i);
            const swdil_lanes bytes = colour[channel] == colour[0] && same(old, paper)
                                          ? first
                                          : blend(colour[channel], old);
            std::memcpy(target[channel] + i, &bytes, sizeof bytes);
        }
    }
}

bool swdil_over_letters(lr_object& object) {
    swdil_planes& planes = swdil_canvas_of(object).planes;
    if (planes.state != swdil_plane_state::opaque)
        return swdil_colour_flat(object);
    const uint8_t* const mask = object.mask + object.mask_start;
    const swdil_pixel colour = swdil_pixel_of(object.colour, object.opacity);
    uint8_t* const greys =
        colour[0] == colour[1] && colour[0] == colour[2] ? planes.greys_under(object) : nullptr;
    if (!greys)
        paint_letters<3, over_opaque>(planes.under(object), mask, colour, object.width);
    else if (colour[0] != 0)
        paint_letters<1, over_opaque>({greys}, mask, colour, object.width);
    else
        paint_letters<1, black_over_opaque>({greys}, mask, colour, object.width);
    return true;
}

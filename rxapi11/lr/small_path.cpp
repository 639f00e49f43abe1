// Small smooth paths in one colour, of which a page may have tens of thousands.
//
// All their pixels are worked out when they begin, while their outlines are in the processor's
// cache. From then on a row is one span with a mask, as it is for letters.
#include "rxapi11/lr/brush.h"
#include "rxapi11/lr/painter.h"
#include "rxapi11/ssc/mask.h"

#include <utility>

namespace {

// A mask takes a byte for each of them while its path is active.
constexpr int32_t most_pixels = 32768;

class SmallPath final : public lr_painter {
public:
    explicit SmallPath(const sur_object& o) : lr_painter(o), first_column(o.first_column) {
        for (size_t i = 0; i < 3; i++)
            colour[i] = lr_byte(o.paint->colour[i]);
        opacity = lr_byte(o.paint->opacity);
    }

    bool start(const lr_scene& scene) {
        ssc_edge_table edges;
        const ssc_path_shape shape = shape_of(scene, *object.path, edges);
        const ssc_area area = {object.first_column, object.end_column, object.end_row};
        static_assert(ssc_mask::padding >= lr_mask_padding);
        if (!ssc_make_mask(scene.core, shape, area, mask))
            return false;
        next = mask.bytes.data();
        return true;
    }

    bool paint_row(lr_scene& scene) override {
        const uint8_t* const row = std::exchange(next, next + mask.pitch);
        const int32_t begin = row[0], width = row[1];
        lr_object& target = scene.masked;
        target.x = first_column + begin;
        target.width = width;
        target.colour = colour;
        target.opacity = opacity;
        target.mask = row + ssc_mask::header + begin;
        return width == 0 || target.draw(target);
    }

private:
    const int32_t first_column; // of the object, which lies elsewhere in memory
    std::array<uint8_t, 3> colour;
    uint8_t opacity;
    const uint8_t* next = nullptr; // row of the mask
    ssc_mask mask;
};

} // namespace

bool lr_is_small_path(const lr_scene& scene, const sur_object& object) {
    const int32_t width = object.width(), height = object.end_row - object.first_row;
    const bool counts_windings =
        object.stroke && object.stroke->draw_style == rip_draw_style::winding_counting;
    return width > 0 && width <= ssc_mask::widest && height <= most_pixels / width &&
           object.operation == sur_over && !object.opacity_only && !object.clipped &&
           object.antialiased && scene.device.antialias_samples > 0 && !counts_windings &&
           object.paint->flat();
}

lr_painter_ptr lr_make_small_path(lr_scene& scene, const sur_object& object) {
    auto path = std::make_unique<SmallPath>(object);
    if (!path->start(scene))
        return nullptr;
    return path;
}

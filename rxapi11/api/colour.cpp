// Colour maps: made from files, standard spaces and functions of the client, and applied to
// drawings.
#include "rxapi11/api/cmap.h"
#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/csc/client_map.h"
#include "rxapi11/rip/draw.h"

#include <algorithm>

namespace {

RX_Cmap* new_cmap(Ref<csc_map> map) {
    return map ? make_counted<RX_Cmap>(std::move(map)).release() : nullptr;
}

// A function of the client, which is told when its last map is gone.
class Conversion {
public:
    Conversion(RX_ConvertColour convert, void* user, const std::array<bool, 4>& takes,
               const std::array<bool, 4>& gives)
        : convert(convert), user(user), takes(takes), gives(gives) {}
    ~Conversion() { convert(nullptr, nullptr, user, 1); }
    Conversion(const Conversion&) = delete;

    void run(const float* values, float* results) const {
        float input[4] = {}, output[4] = {};
        for (size_t i = 0, next = 0; i < 4; i++)
            if (takes[i] && next < 3)
                input[i] = values[next++];
        convert(input, output, user, 0);
        for (size_t i = 0; i < 4; i++)
            if (gives[i])
                *results++ = output[i];
    }

private:
    const RX_ConvertColour convert;
    void* const user;
    const std::array<bool, 4> takes, gives;
};

std::array<bool, 4> channels_of(int mask) {
    return {(mask & 8) != 0, (mask & 4) != 0, (mask & 2) != 0, (mask & 1) != 0};
}

// One side of a client's map; false with the error pending for a space that nothing is known of.
bool read_side(Core& core, const char* name, const RX_Range* ranges, int mask, int32_t error,
               csc_client_side& side) {
    side.name = "user";
    side.space = csc_standard_space_index(name ? name : "");
    side.channels = channels_of(mask);
    if (!side.space && !ranges)
        return error_issue(core, error, name);
    if (!side.space)
        std::transform(ranges, ranges + 4, side.ranges.begin(), [](const RX_Range& range) {
            return csc_range{range.min, range.max};
        });
    return true;
}

RX_Cmap* make_cmap(Core& core, const csc_client_side& input, const csc_client_side& output,
                   RX_ConvertColour convert, void* user, RX_Curve curve) {
    const auto conversion =
        std::make_shared<const Conversion>(convert, user, input.channels, output.channels);
    std::function<float(int, float)> density;
    if (curve)
        density = [curve](int channel, float value) {
            return float(curve(channel, double(value)));
        };
    return new_cmap(csc_make_client_map(
        core, input, output,
        [conversion](float a, float b, float c, float* results) {
            const float values[] = {a, b, c};
            conversion->run(values, results);
            return true;
        },
        density));
}

} // namespace

RX_Cmap* RX_make_cmap(const char* space, RX_ConvertColour convert, void* user, int input_channels,
                      int output_channels) {
    return exported([&](Core& core) -> RX_Cmap* {
        csc_client_side input, output;
        if (!read_side(core, space, nullptr, input_channels, 1201021, input) ||
            !read_side(core, space, nullptr, output_channels, 1201021, output))
            return nullptr;
        return make_cmap(core, input, output, convert, user, nullptr);
    });
}

RX_Cmap* RX_make_general_cmap(const char* input_space, const RX_Range* input_ranges,
                              const char* output_space, const RX_Range* output_ranges,
                              RX_ConvertColour convert, void* user, int input_channels,
                              int output_channels, int, RX_Curve curve) {
    return exported([&](Core& core) -> RX_Cmap* {
        csc_client_side input, output;
        if (!read_side(core, input_space, input_ranges, input_channels, 1201022, input) ||
            !read_side(core, output_space, output_ranges, output_channels, 1201023, output))
            return nullptr;
        return make_cmap(core, input, output, convert, user, curve);
    });
}

RX_Cmap* RX_make_analytic_cmap(const char* from_space, const char* to_space) {
    return exported([&](Core& core) -> RX_Cmap* {
        const int from = csc_standard_space_index(from_space ? from_space : "");
        const int to = csc_standard_space_index(to_space ? to_space : "");
        if (!from || !to) {
            error_issue(core, from ? 1201025 : 1201024, from ? to_space : from_space);
            return nullptr;
        }
        return new_cmap(csc_standard_map(core, from, to));
    });
}

RX_Cmap* RX_load_cmap(const char* name) {
    return exported([&](Core& core) { return new_cmap(csc_load_map(core, name ? name : "")); });
}

RX_Cmap* RX_inc_ref_cmap(RX_Cmap* map) {
    return Ref<RX_Cmap>(map).release();
}

int RX_dec_ref_cmap(RX_Cmap* map) {
    Ref<RX_Cmap>::adopt(map);
    return 1;
}

RX_Gob* RX_cmap(RX_Gob* gob, RX_Cmap* map, int flag) {
    return exported([&](Core& core) -> RX_Gob* {
        if (rip_current_gc(core).space.space == csc_cmyk_image_setter) {
            error_issue(core, 1201003);
            return nullptr;
        }
        const auto material = Ref<RX_Gob>::adopt(gob);
        const auto used = Ref<RX_Cmap>::adopt(map);
        if (!material || !used)
            return nullptr;
        const rip_node_ref node = rip_draw(core, material->payload);
        return node ? new_gob(rip_node_apply_cmap(core, node, used->map, flag != 0)) : nullptr;
    });
}

RX_Gob* RX_matrix_cmap(RX_Gob* gob, const double* matrix, int flag) {
    const auto material = Ref<RX_Gob>::adopt(gob);
    return exported([&](Core& core) -> RX_Gob* {
        const rip_node_ref node = material ? rip_draw(core, material->payload) : nullptr;
        if (!node)
            return nullptr;
        sur_matrix values;
        std::transform(matrix, matrix + values.size(), values.begin(),
                       [](double value) { return float(value); });
        return new_gob(rip_matrix_cmap(core, node, values, flag == 0, working_space(core)));
    });
}

// The colours in which pages are rendered, and how they reach the device.
//
// Setters write what is wanted next; the first question after a change makes it current. So a
// client may set several things one after the other, and maps are built only once.
#include "rxapi11/csc/build.h"
#include "rxapi11/csc/map_record.h"
#include "rxapi11/csc/spaces.h"
#include "rxapi11/general/core.h"

namespace {

enum class RenderMode {
    standard, // a standard space, or the space between two maps of the client
    device,   // the device's own colours
    unmapped, // colours keep their numbers and are only rescaled to the device's ranges
};

struct RenderSettings {
    RenderMode mode = RenderMode::standard;
    int space = csc_lab;
    int device_space = csc_lab;
    Ref<csc_map> input;
    Ref<csc_map> output;
    Ref<csc_map> device;

    friend bool operator==(const RenderSettings&, const RenderSettings&) = default;
};

struct RenderColors {
    RenderSettings pending;
    RenderSettings current;
    bool changed = false;
    Ref<csc_map> to_device;
};

// Makes the pending settings current. Their maps move along: a map that is not set again before the
// next change is gone then.
const RenderSettings& csc_render_commit(RenderColors& colors) {
    if (colors.changed && !(colors.pending == colors.current)) {
        colors.current = colors.pending;
        colors.pending.input = colors.pending.output = colors.pending.device = nullptr;
        colors.to_device = nullptr;
    }
    colors.changed = false;
    return colors.current;
}

// One end of a conversion: a standard space, or a map when the number is 0.
struct Endpoint {
    int space;
    csc_map* map;
};

// A client map that is asked for but was never set.
Ref<csc_map> missing_map(Core& core) {
    error_issue(core, 202020);
    return nullptr;
}

Ref<csc_map> csc_map_between(Core& core, Endpoint from, Endpoint to) {
    const int source = from.space ? from.space : from.map ? from.map->input.space : 0;
    const int target = to.space ? to.space : to.map ? to.map->output.space : 0;
    if (source && target)
        return csc_standard_map(core, source, target);
    if (source) {
        if (!to.map)
            return missing_map(core);
        const auto lead = csc_standard_map(core, source, to.map->input.space);
        return lead ? csc_concat_maps(core, *lead, *to.map) : nullptr;
    }
    if (!from.map)
        return missing_map(core);
    if (target) {
        const auto rest = csc_standard_map(core, from.map->output.space, target);
        return rest ? csc_concat_maps(core, *from.map, *rest) : nullptr;
    }
    return to.map ? csc_concat_maps(core, *from.map, *to.map) : missing_map(core);
}

Ref<csc_map> finished(Core& core, Ref<csc_map> map) {
    return map && csc_finish_map(core, *map) ? map : nullptr;
}

Ref<csc_map> unmapped_to_render_space(Core& core, const RenderSettings& settings, int space) {
    const int device = settings.device_space;
    if (!device && !settings.device) {
        error_issue(core, 202013);
        return nullptr;
    }
    auto map = csc_new_map(core, 3, 3);
    if (!map)
        return nullptr;
    csc_set_input_space(*map, space ? space : device ? device : int(csc_rgb));
    const std::span<const csc_range> targets =
        device ? std::span<const csc_range>(csc_standard_space_ranges(device))
               : std::span<const csc_range>(settings.device->output.ranges).first(3);
    if (!csc_rescale_outputs(core, *map, std::array{0, 1, 2}, targets))
        return nullptr;
    csc_set_output_space(*map, device);
    return finished(core, map);
}

} // namespace

bool csc_set_render_color_space(Core& core, const char* name, Ref<csc_map> input,
                                Ref<csc_map> output) {
    RenderColors& colors = core.state<RenderColors>();
    const std::string_view text = name ? name : "";
    if (!name) {
        colors.pending.mode = RenderMode::standard;
        colors.pending.space = csc_none;
    } else if (text == "device") {
        colors.pending.mode = RenderMode::device;
    } else if (text == "unmapped") {
        colors.pending.mode = RenderMode::unmapped;
    } else {
        const int space = csc_standard_space_index(text);
        if (!space)
            return error_issue(core, 1301082, text);
        if (space == csc_cmyk_image_setter)
            return error_issue(core, 1301200);
        colors.pending.mode = RenderMode::standard;
        colors.pending.space = space;
    }
    colors.pending.input = std::move(input);
    colors.pending.output = std::move(output);
    colors.changed = true;
    return true;
}

bool csc_set_device_color_map(Core& core, int space, Ref<csc_map> map) {
    RenderColors& colors = core.state<RenderColors>();
    colors.pending.device_space = space;
    colors.pending.device = std::move(map);
    colors.changed = true;
    return true;
}

int csc_render_space_index(Core& core) {
    const RenderSettings& settings = csc_render_commit(core.state<RenderColors>());
    switch (settings.mode) {
    case RenderMode::standard:
        return settings.space;
    case RenderMode::device:
        return settings.device_space;
    case RenderMode::unmapped:
        break;
    }
    return csc_none;
}

Ref<csc_map> csc_map_to_render_space(Core& core, int space, csc_map* map) {
    const RenderSettings& settings = csc_render_commit(core.state<RenderColors>());
    if (!space && !map)
        return finished(core, csc_new_map(core, 3, 3));
    switch (settings.mode) {
    case RenderMode::standard:
        return csc_map_between(core, {space, map}, {settings.space, settings.input.get()});
    case RenderMode::device:
        return csc_map_between(core, {space, map}, {settings.device_space, settings.device.get()});
    case RenderMode::unmapped:
        break;
    }
    return unmapped_to_render_space(core, settings, space);
}

Ref<csc_map> csc_map_from_render_space(Core& core, int space, csc_map* map) {
    const RenderSettings& settings = csc_render_commit(core.state<RenderColors>());
    if (!space && !map)
        return csc_standard_map(core, csc_rgb, csc_rgb);
    switch (settings.mode) {
    case RenderMode::standard:
        return csc_map_between(core, {settings.space, settings.output.get()}, {space, map});
    case RenderMode::device:
        if (!settings.device_space) {
            error_issue(core, 202013);
            return nullptr;
        }
        return csc_map_between(core, {settings.device_space, nullptr}, {space, map});
    case RenderMode::unmapped:
        break;
    }
    const int same = space ? space : int(csc_rgb);
    return csc_standard_map(core, same, same);
}

Ref<csc_map> csc_render_to_device_map(Core& core) {
    RenderColors& colors = core.state<RenderColors>();
    const RenderSettings& settings = csc_render_commit(colors);
    if (!colors.to_device)
        colors.to_device =
            settings.mode == RenderMode::standard
                ? csc_map_from_render_space(core, settings.device_space, settings.device.get())
                : csc_standard_map(core, csc_rgb, csc_rgb);
    return colors.to_device;
}

bool csc_get_device_map(Core& core, Ref<csc_map>& map, bool& applies, bool want_map) {
    map = nullptr;
    if (want_map) {
        auto device = csc_render_to_device_map(core);
        if (!device)
            return false;
        if (!csc_map_is_identity(*device))
            map = device;
        applies = true;
    } else {
        applies = csc_render_commit(core.state<RenderColors>()).mode != RenderMode::standard;
    }
    return true;
}

void csc_flush_caches(Core& core) {
    core.state<RenderColors>().to_device = nullptr;
    csc_clear_standard_maps(core);
}

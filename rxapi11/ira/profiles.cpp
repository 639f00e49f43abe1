#include "rxapi11/ira/profiles.h"

#include "rxapi11/csc/build.h"
#include "rxapi11/general/core.h"
#include "rxapi11/general/memory_files.h"
#include "rxapi11/icc/load.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <string_view>

namespace {

// Pictures without a profile hold the colours of usual screens, and pages show them unchanged. A
// profile that only says so must not make a difference.
bool is_srgb(Core& core, csc_map& map) {
    if (csc_map_input_count(map) != 3)
        return false;
    const auto found = csc_map_to_standard(core, map, csc_lab);
    const auto expected = csc_standard_map(core, csc_srgb, csc_lab);
    if (!found || !expected)
        return false;
    constexpr float colours[][4] = {{1, 1, 1}, {0.5f, 0.5f, 0.5f}, {0.1f, 0.1f, 0.1f}, {1, 0, 0},
                                    {0, 1, 0}, {0, 0, 1},          {0.8f, 0.5f, 0.3f}};
    return std::ranges::all_of(colours, [&](const float* colour) {
        float a[8] = {}, b[8] = {};
        if (!csc_convert_color(core, *found, colour, a) ||
            !csc_convert_color(core, *expected, colour, b))
            return false;
        return std::hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]) < 2;
    });
}

img_profile load(Core& core, std::span<const uint8_t> bytes) {
    ErrorsAside errors(core);
    const std::array pieces = {std::as_bytes(bytes)};
    const std::string name = register_memory_file(core, pieces);
    img_profile profile;
    profile.map = icc_load_picture_profile(core, name, 0);
    remove_memory_file(core, name);
    profile.usual = !profile.map || is_srgb(core, *profile.map);
    return profile;
}

struct KnownProfiles {
    struct Entry {
        size_t size = 0;
        size_t hash = 0;
        img_profile profile;
    };
    std::array<Entry, 8> entries;
    size_t next = 0;
};

} // namespace

img_profile img_use_profile(Core& core, std::span<const uint8_t> bytes) {
    if (bytes.empty())
        return {};
    KnownProfiles& known = core.state<KnownProfiles>();
    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    const size_t hash = std::hash<std::string_view>()(text);
    for (const auto& entry : known.entries)
        if (entry.size == bytes.size() && entry.hash == hash)
            return entry.profile;
    auto& entry = known.entries[known.next++ % known.entries.size()];
    entry = {bytes.size(), hash, load(core, bytes)};
    return entry.profile;
}

#include "rxapi11/ira/picture.h"

#include "platform/base/path.h"
#include "rxapi11/csc/map.h"
#include "rxapi11/general/core.h"

void img_picture::describe(const char* reader, int32_t width, int32_t height, double x_resolution,
                           double y_resolution, img_orientation stands) {
    const img_resolution resolution = img_sound_resolution(x_resolution, y_resolution);
    orientation = stands;
    info.width = width;
    info.height = height;
    info.x_resolution = resolution.x;
    info.y_resolution = resolution.y;
    info.placement = img_placement(stands, width, height);
    info.colour_space = csc_rgb;
    info.reader = reader;
}

static constexpr int32_t damaged = 605240;

bool img_damaged(Core& core, const std::string& file, std::string_view reason) {
    return error_issue(core, damaged, file, reason);
}

bool img_forgive_damage(Core& core) {
    if (core.errors.number != damaged)
        return false;
    error_clear(core);
    return true;
}

bool img_unknown_format(Core& core, std::string_view file) {
    return error_issue(core, 605243, platform::DisplayPath(file));
}

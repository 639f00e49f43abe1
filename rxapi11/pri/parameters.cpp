#include "rxapi11/pri/parameters.h"

#include "rxapi11/pri/device.h"

#include <algorithm>
#include <optional>

namespace {

struct Parameter {
    std::string name;
    std::optional<std::string> text;
    double number;
};

struct Parameters {
    std::vector<Parameter> list;

    const Parameter* find(std::string_view name) const {
        auto found = std::ranges::find(list, name, &Parameter::name);
        return found == list.end() ? nullptr : &*found;
    }
};

// The quality at which samples and flatness are at their best is 75.
float effective(float quality) {
    return std::min(quality * 4 / 3, 100.0f);
}

} // namespace

bool pri_set_param(Core& core, std::string_view name, const char* text, double number) {
    auto& parameters = core.state<Parameters>();
    if (parameters.find(name))
        return true;
    Parameter parameter = {std::string(name), std::nullopt, number};
    if (text)
        parameter.text = text;
    parameters.list.push_back(std::move(parameter));
    return true;
}

bool pri_get_param(Core& core, std::string_view name, const char** text, double* number) {
    const Parameter* found = core.state<Parameters>().find(name);
    if (!found || (!text && found->text))
        return false;
    if (text)
        *text = found->text ? found->text->c_str() : nullptr;
    if (number)
        *number = found->number;
    return number || !text || *text;
}

double pri_number_param(Core& core, std::string_view name, double otherwise) {
    double number;
    return pri_get_param(core, name, nullptr, &number) ? number : otherwise;
}

void pri_clear_params(Core& core) {
    core.state<Parameters>().list.clear();
}

bool pri_image_area(Core& core, pri_area& area) {
    if (pri_get_param(core, "image_area_min_x", nullptr, &area.min_x) &&
        pri_get_param(core, "image_area_min_y", nullptr, &area.min_y) &&
        pri_get_param(core, "image_area_max_x", nullptr, &area.max_x) &&
        pri_get_param(core, "image_area_max_y", nullptr, &area.max_y) && area.min_x < area.max_x &&
        area.min_y < area.max_y)
        return true;
    return error_issue(core, 701001);
}

float pri_quality(Core& core) {
    return float(std::clamp(pri_number_param(core, "quality", 75), 0.0, 100.0));
}

int pri_antialias_samples(Core& core, float x_resolution, float y_resolution, float quality,
                          bool by_default) {
    bool coarse = std::min(x_resolution, y_resolution) <= effective(quality) / 25.4f;
    if (pri_number_param(core, "antialias", by_default && coarse) == 0)
        return 0;
    double samples = std::clamp(pri_number_param(core, "antialias_samples", 3) + 0.5, 0.0, 10.0);
    return samples < 2 ? 0 : int(samples);
}

float pri_flatness_tolerance(Core& core, float x_resolution, float y_resolution, float quality,
                             int samples) {
    double given;
    if (pri_get_param(core, "flatness_tolerance", nullptr, &given))
        return float(given);
    float q = effective(quality);
    float millimetres = (q < 50 ? 0.25f : 0.5f - 0.005f * q) + 0.08f;
    return std::max(std::max(x_resolution, y_resolution) * millimetres, samples > 0 ? 0.25f : 0.5f);
}

void pri_set_fineness(Core& core, pri_device& device, bool antialiased_by_default) {
    const float x = device.x_resolution, y = device.y_resolution;
    device.quality = pri_quality(core);
    device.antialias_samples =
        pri_antialias_samples(core, x, y, device.quality, antialiased_by_default);
    device.flatness = pri_flatness_tolerance(core, x, y, device.quality, device.antialias_samples);
}

std::string pri_format_name(std::string_view pattern, std::string_view text) {
    std::string name(pattern);
    if (size_t place = name.find("%s"); place != name.npos)
        name.replace(place, 2, text);
    return name;
}

// Choosing and setting up the output device.
#include "rxapi11/general/local_files.h"
#include "rxapi11/ici/functions.h"
#include "rxapi11/ici/job.h"
#include "rxapi11/pri/parameters.h"
#include "rxapi11/pri/registry.h"

#include <cmath>
#include <set>

namespace {

using ici::Call;
using ici::Value;

constexpr int where_devices_are_set = in_device | in_device_class;

Value device_info(Call& call) {
    std::string_view name;
    call.take("s", name);
    const Value info = call.ici.make_struct();
    const auto report = [&](const char* key, const char* text, double number) {
        call.ici.define(info, key, text ? call.ici.make_string(text) : Value(number));
        return true;
    };
    need(call, pri_device_info(core_of(call), name, report));
    return info;
}

Value device_names(Call& call) {
    call.take("");
    std::vector<std::string> names;
    pri_device_names(core_of(call), nullptr, names);
    const Value array = call.ici.make_array(names.size());
    for (const std::string& name : names)
        call.ici.push(array, call.ici.make_string(name));
    return array;
}

Value set_dev_param(Call& call) {
    std::string_view name;
    call.take("so", name);
    const char* text = call[1].is(ici::Kind::String) ? call[1].text().data() : nullptr;
    need(call, pri_set_param(core_of(call), name, text, text ? 0 : number_at(call, 1)));
    return {};
}

Value set_imageable_area(Call& call) {
    call.take("nnnn");
    constexpr const char* names[] = {"image_area_min_x", "image_area_min_y", "image_area_max_x",
                                     "image_area_max_y"};
    for (size_t i = 0; i < 4; i++)
        need(call, pri_set_param(core_of(call), names[i], nullptr, call[i].number()));
    return {};
}

// Whether a colour of "Lab" comes back from the device's colours as it was, to a whole number.
bool comes_back(Call& call, csc_map& there, csc_map& back, std::span<const float, 3> colour) {
    Core& core = core_of(call);
    float device[8] = {}, result[8] = {}, given[8] = {colour[0], colour[1], colour[2]};
    need(call, csc_convert_color(core, there, given, device) &&
                   csc_convert_color(core, back, device, result));
    for (size_t i = 0; i < 3; i++)
        if (!(std::fabs(std::trunc(result[i] - given[i])) <= 1))
            return false;
    return true;
}

Value set_render_color_space(Call& call) {
    Core& core = core_of(call);
    if (call.count() < 2) {
        call.take("s");
        need(call, csc_set_render_color_space(core, call[0].text().data(), nullptr, nullptr));
        return {};
    }
    call.take("oo");
    const auto there = rx_argument<csc_map>(call, 0), back = rx_argument<csc_map>(call, 1);
    if (csc_map_output_count(*there) != 3 || csc_map_input_count(*back) != 3)
        rx_fail(core, 1301156);
    if (!comes_back(call, *there, *back, csc_standard_space_black(csc_lab)) ||
        !comes_back(call, *there, *back, csc_standard_space_white(csc_lab)))
        rx_fail(core, 1301157);
    need(call, csc_set_render_color_space(core, nullptr, there, back));
    return {};
}

// Drawing needs no help from special hardware any more, so what jobs say about it is only checked.
Value set_render_hardware(Call& call) {
    call.take(call.count() < 2 ? "i" : "ii");
    return {};
}

Value only_render(Call& call) {
    call.take("o");
    if (!call[0].is(ici::Kind::Set))
        call.bad_argument(0);
    std::set<std::string, std::less<>> names;
    Value name, unused;
    for (size_t at = 0; call.ici.next(call[0], at, name, unused);) {
        if (!name.is(ici::Kind::String))
            rx_fail(core_of(call), 1301153);
        names.emplace(name.text());
    }
    rip_current_pages(core_of(call))
        .filters.push_back([names = std::move(names)](int32_t, const std::string& page) {
            return names.contains(page);
        });
    return {};
}

constexpr rx_function table[] = {
    {"device_info", device_info, 0, where_devices_are_set},
    {"device_names", device_names, 0, where_devices_are_set},
    {"set_dev_param", set_dev_param, 0, where_devices_are_set},
    {"set_render_color_space", set_render_color_space, 0, where_devices_are_set},
    {"set_render_hardware", set_render_hardware, 0, where_devices_are_set},
    {"set_imageable_area", set_imageable_area, 0, in_device_class},
    {"only_render", only_render, 0, in_device_class},
};

} // namespace

constinit const std::span<const rx_function> device_functions = table;

// Colour maps: made from files and from functions of the script, and applied to drawings.
#include "rxapi11/csc/client_map.h"
#include "rxapi11/ici/functions.h"

namespace {

using ici::Call;
using ici::Kind;
using ici::Root;
using ici::Value;

struct Side {
    int most_channels;
    int32_t ranges_error; // the first of three, see read_ranges
};
constexpr Side input_side = {3, 1301109};
constexpr Side output_side = {4, 1301112};

// A set of channels, or NULL for those of the space. The count is 0 while it does not matter.
void read_channels(Call& call, size_t index, const Side& side, int count, csc_client_side& into) {
    Core& core = core_of(call);
    if (index >= call.count() || call[index].is_null()) {
        into.channels = {true, into.space != csc_mono, into.space != csc_mono, false};
        return;
    }
    const Value& set = call[index];
    if (!set.is(Kind::Set))
        call.bad_argument(index);
    const int size = int(set.size());
    if (count && size != count)
        rx_fail(core, 1301105, index + 1, size, count);
    if (size == 0)
        rx_fail(core, 1301106);
    if (size > side.most_channels)
        rx_fail(core, 1301107);
    Value channel, unused;
    for (size_t at = 0; call.ici.next(set, at, channel, unused);) {
        if (!channel.is(Kind::Int) || channel.integer() < 0 || channel.integer() > 3)
            rx_fail(core, 1301108);
        into.channels[size_t(channel.integer())] = true;
    }
}

// Eight numbers: the least and the greatest value of each channel.
void read_ranges(Call& call, size_t index, const Side& side, csc_client_side& into) {
    Core& core = core_of(call);
    if (into.space || call[index].is_null())
        return;
    const Value& array = call[index];
    if (!array.is(Kind::Array))
        call.bad_argument(index);
    if (array.size() != 8)
        rx_fail(core, side.ranges_error);
    for (size_t i = 0; i < 4; i++) {
        if (!into.channels[i])
            continue;
        const Value &low = array.at(2 * i), &high = array.at(2 * i + 1);
        if (!low.is_number() || !high.is_number())
            rx_fail(core, side.ranges_error + 1);
        into.ranges[i] = {float(low.number()), float(high.number())};
        if (!(into.ranges[i].min < into.ranges[i].max))
            rx_fail(core, side.ranges_error + 2);
    }
}

// A function of the script that converts colours. The map keeps it.
struct Conversion {
    rx_script& script;
    Root function, user, inputs, outputs;
    std::array<bool, 4> takes, gives;

    bool operator()(float first, float second, float third, float* results) const {
        const float values[] = {first, second, third};
        size_t next = 0;
        try {
            for (int32_t i = 0; i < 4; i++)
                script.assign(inputs, i, takes[size_t(i)] ? double(values[next++]) : 0.0);
            script.call(function, {user, inputs, outputs});
        } catch (const ici::Error& error) {
            return error_issue(script.library, 801000, error.text);
        }
        for (int32_t i = 0; i < 4; i++) {
            if (!gives[size_t(i)])
                continue;
            const Value result = script.fetch(outputs, i);
            if (!result.is_number())
                return error_issue(script.library, 1301104);
            *results++ = float(result.number());
        }
        return true;
    }
};

Value map_from_file(Call& call) {
    std::string_view name;
    call.take("s*", name);
    const auto map = need(call, csc_load_map(core_of(call), name));
    if (call.count() == 3) {
        csc_client_side input, output;
        input.space = csc_map_input_space(*map);
        output.space = csc_map_output_space(*map);
        read_channels(call, 1, input_side, csc_map_input_count(*map), input);
        read_channels(call, 2, output_side, csc_map_output_count(*map), output);
    }
    return rx_make_object(call.ici, map);
}

void expect_function(Call& call, size_t index, bool may_be_missing) {
    const bool missing = index >= call.count() || call[index].is_null();
    if (missing ? !may_be_missing : !call[index].is(Kind::Function))
        call.bad_argument(index);
}

Value map_from_functions(Call& call) {
    enum {
        from,
        from_ranges,
        to,
        to_ranges,
        function,
        user,
        from_channels,
        to_channels,
        samples,
        curve
    };
    Core& core = core_of(call);
    std::string_view from_name, to_name;
    call.take("s-s*", from_name, to_name);
    csc_client_side input, output;
    input.name = "numeric";
    input.space = csc_standard_space_index(from_name);
    output.space = csc_standard_space_index(to_name);
    read_channels(call, from_channels, input_side, 0, input);
    read_channels(call, to_channels, output_side, 0, output);
    read_ranges(call, from_ranges, input_side, input);
    read_ranges(call, to_ranges, output_side, output);
    expect_function(call, function, input.space && output.space);
    // This number is only checked: functions are always sampled at 16 places a channel.
    if (call.count() > samples && (!call[samples].is(Kind::Int) || call[samples].integer() < 2 ||
                                   call[samples].integer() > 100))
        call.bad_argument(samples);
    if (call.count() > curve)
        expect_function(call, curve, false);

    if (call[function].is_null())
        return rx_make_object(call.ici,
                              need(call, csc_standard_map(core, input.space, output.space)));

    rx_script& script = static_cast<rx_script&>(call.ici);
    const auto convert = std::make_shared<Conversion>(
        Conversion{script,
                   {script, call[function]},
                   {script, call[user]},
                   {script, script.make_array({0.0, 0.0, 0.0, 0.0})},
                   {script, script.make_array({Value(), Value(), Value(), Value()})},
                   input.channels,
                   output.channels});
    std::function<float(int, float)> density;
    if (call.count() > curve)
        density = [&](int channel, float value) {
            double result;
            call.ici.call_format(call[curve], "f=ifoq", &result, channel, double(value),
                                 &call[user]);
            return float(result);
        };
    const auto map = need(call, csc_make_client_map(
                                    core, input, output,
                                    [convert](float a, float b, float c, float* results) {
                                        return (*convert)(a, b, c, results);
                                    },
                                    density));
    // A function that fails is the script's affair, not that of the page that is rendered later.
    need(call, csc_prepare_map(core, *map));
    return rx_make_object(call.ici, map);
}

Value make_cmap(Call& call) {
    switch (call.count()) {
    case 1:
    case 3:
        return map_from_file(call);
    case 6:
    case 8:
    case 9:
    case 10:
        return map_from_functions(call);
    default:
        call.bad_count(10);
    }
}

sur_matrix colour_matrix(Call& call, const Value& array) {
    sur_matrix matrix;
    if (array.size() != matrix.size())
        rx_fail(core_of(call), 1301102);
    for (size_t i = 0; i < matrix.size(); i++) {
        if (!array.at(i).is_number())
            rx_fail(core_of(call), 1301103);
        matrix[i] = float(array.at(i).number());
    }
    return matrix;
}

Value cmap(Call& call) {
    const size_t count = call.count();
    if (count < 2 || count > 3)
        call.bad_count(3);
    Core& core = core_of(call);
    const rip_node_ref node = rx_object_to_gob(call.ici, call[0]);
    const int32_t space = rip_current_gc(core).space.space;
    const bool flag = count == 3 && call[2].is_true();
    if (space == csc_cmyk_image_setter)
        rx_fail(core, 1301203);
    if (call[1].is(Kind::Array))
        return rx_make_object(
            call.ici,
            need(call, rip_matrix_cmap(core, node, colour_matrix(call, call[1]), !flag, space)));

    const auto map = rx_argument<csc_map>(call, 1);
    if (count != 3)
        call.bad_count(3);
    const int to = csc_map_output_space(*map), from = csc_map_input_space(*map);
    if (!to || (from && from != to))
        rx_fail(core, 1301101);
    return rx_make_object(call.ici, need(call, rip_node_apply_cmap(core, node, map, flag)));
}

constexpr rx_function table[] = {
    {"make_cmap", make_cmap, 0, in_device_class | in_document | where_pages_are_drawn},
    {"cmap", cmap},
};

} // namespace

constinit const std::span<const rx_function> cmap_functions = table;

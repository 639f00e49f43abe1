// From the text of a colour conversion to its map.
#include "rxapi11/csc/build.h"
#include "rxapi11/csc/map_record.h"
#include "rxapi11/csc/spaces.h"
#include "rxapi11/csc/table_text.h"
#include "rxapi11/general/core.h"

#include <algorithm>

namespace {

constexpr int16_t grid_top = 4080;

// Finds out which conversions come before and after the table.
bool convert_before(Core& core, std::string_view name, const csc_table_text& table, int& from,
                    csc_step_list& steps) {
    from = table.before_in ? table.before_in : table.input_space;
    if (!table.before_out)
        return !table.before_in || error_issue(core, 605206, name);
    if (table.input_space && table.before_in && table.before_in != table.input_space)
        return error_issue(core, 605205, name);
    return csc_steps_between(core, from, table.before_out, steps);
}

bool convert_after(Core& core, std::string_view name, const csc_table_text& table,
                   csc_step_list& steps) {
    if (!table.after_in)
        return !table.after_out || error_issue(core, 605208, name);
    if (table.output_space && table.after_out && table.after_out != table.output_space)
        return error_issue(core, 605207, name);
    const int to = table.after_out ? table.after_out : table.output_space;
    return csc_steps_between(core, table.after_in, to, steps);
}

bool spans(const csc_ranges& bounds, csc_range range) {
    return bounds[1] == range && bounds[2] == range;
}

// Tables from Lab to a printer's inks, as they are commonly made: the neutral colours lie between
// nodes there, and black and white would come out tinted.
bool wants_exact_neutrals(const csc_table_text& table) {
    return table.input_name == "Lab" && !table.output_space && table.nodes == 16 &&
           table.inputs == 3 && table.outputs == 3 && !table.before_in && !table.before_out &&
           !table.after_in && !table.after_out && !table.curves.empty() && !table.grid.empty() &&
           !(table.has_input_bounds && spans(table.input_bounds, {-128, 127})) &&
           !(table.has_output_bounds && !spans(table.output_bounds, {0, 255}));
}

// The node at or below the neutral point of a channel. A curve that puts the point on a node one
// place early is moved up by that place.
int neutral_node(std::vector<int16_t>& curve, bool& on_node) {
    constexpr int spacing = grid_top / 15;
    if (curve[127] % spacing == 0)
        std::copy_backward(curve.begin() + 1, curve.begin() + 254, curve.begin() + 255);
    else if (curve[128] % spacing != 0)
        on_node = false;
    return curve[128] / spacing;
}

void pin_neutrals(csc_table_text& table) {
    bool on_node = true;
    const int p = neutral_node(table.curves[1], on_node);
    const int q = neutral_node(table.curves[2], on_node);
    const int reach = on_node ? 0 : 1;
    for (int a = p; a <= std::min(p + reach, 15); a++) {
        for (int b = q; b <= std::min(q + reach, 15); b++) {
            std::fill_n(table.grid.begin() + (a * 16 + b) * 3, 3, int16_t(0));
            std::fill_n(table.grid.begin() + ((15 * 16 + a) * 16 + b) * 3, 3, grid_top);
        }
    }
}

void set_input(csc_map& map, const csc_table_text& table, int before) {
    if (table.input_space) {
        csc_set_input_space(map, table.input_space);
        return;
    }
    std::span<const csc_range> ranges = table.input_bounds;
    if (table.before_out)
        ranges = csc_standard_space_ranges(before);
    csc_set_input_space_named(map, table.input_name,
                              ranges.first(table.before_out ? 3 : size_t(table.inputs)));
    for (size_t i = 0; i < table.black_white.size(); i++) {
        map.black[i] = table.black_white[i].min;
        map.white[i] = table.black_white[i].max;
    }
}

// The curves and the grid. What comes last delivers the output's ranges.
void add_table(csc_map& map, const csc_table_text& table, const csc_ranges& output_ranges) {
    const bool has_grid = !table.grid.empty();
    csc_channels inputs, outputs;
    for (int j = 0; j < table.inputs; j++) {
        inputs.push_back(j);
        const csc_range range = has_grid ? csc_range{0, 255} : output_ranges[size_t(j)];
        if (!table.curves.empty())
            csc_add_table_step(map, std::array{j}, table.curves[size_t(j)], 4, std::array{range},
                               8);
    }
    for (int k = 0; k < table.outputs; k++)
        outputs.push_back(k);
    if (has_grid)
        csc_add_grid_step(map, inputs, outputs, table.nodes, table.grid, 4, output_ranges, 8);
}

} // namespace

Ref<csc_map> csc_read_csc(Core& core, std::string_view name, std::string_view text) {
    csc_table_text table;
    csc_step_list before, after;
    int from = 0;
    if (!csc_parse_csc(core, name, text, table) ||
        !convert_before(core, name, table, from, before) ||
        !convert_after(core, name, table, after))
        return nullptr;

    auto map = csc_new_map(core, table.before_out ? 3 : table.inputs,
                           table.after_in ? std::max(3, table.outputs) : table.outputs);
    if (!map)
        return nullptr;
    set_input(*map, table, from);
    csc_set_output_space(*map, table.output_space);
    if (!table.output_space)
        csc_set_output_name(*map, table.output_name);

    csc_ranges output_ranges = table.output_bounds;
    if (const int space = table.after_in ? table.after_in : table.output_space)
        std::ranges::copy(csc_standard_space_ranges(space), output_ranges.begin());
    if (wants_exact_neutrals(table))
        pin_neutrals(table);
    map->steps = std::move(before);
    add_table(*map, table, output_ranges);
    map->steps.insert(map->steps.end(), after.begin(), after.end());
    return csc_finish_map(core, *map) ? map : nullptr;
}

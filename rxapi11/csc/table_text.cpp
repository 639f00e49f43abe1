#include "rxapi11/csc/table_text.h"

#include "platform/base/number.h"
#include "rxapi11/general/core.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t longest_line = 4095;
constexpr size_t curve_entries = 256;

// The number of an error in the file; 0 while all is well.
using Problem = int;
constexpr Problem bad_dimensions = 605021;
constexpr Problem bad_nodes = 605022;
constexpr Problem bad_curve = 605025;
constexpr Problem bad_line = 605027;
constexpr Problem bad_syntax = 605028;

// Takes numbers off the front of a text.
class Numbers {
public:
    explicit Numbers(std::string_view text) : text(text) {}

    bool number(double& value) {
        size_t used = 0;
        const auto read = platform::ReadNumber(text, &used);
        if (!read || !std::isfinite(*read))
            return false;
        value = *read;
        text.remove_prefix(used);
        return true;
    }
    bool separator(char character) {
        if (text.empty() || text.front() != character)
            return false;
        text.remove_prefix(1);
        return true;
    }
    void skip_blanks() { text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size())); }
    bool at_end() const { return text.empty(); }

private:
    std::string_view text;
};

// Values beyond 16 bits are limited to what 16 bits hold.
int16_t sixteenths(double value) {
    return int16_t(std::clamp(16 * value + 0.5, -32768.0, 32767.0));
}

class TableReader {
public:
    TableReader(std::string_view text, csc_table_text& table) : text(text), table(table) {}

    Problem read();
    int line_number() const { return number; }

private:
    using Handler = Problem (TableReader::*)(std::string_view value);
    struct Key {
        std::string_view name;
        bool in_header;
        Handler handler;
    };
    static const Key keys[];

    bool next_line(bool may_end_with_file = false);
    Problem header_line();
    Problem end_header();

    Problem read_integer(std::string_view value, int& result);
    Problem read_pairs(std::string_view value, int count, csc_range* pairs);
    Problem read_space(std::string_view value, int& space);

    Problem input_dimensions(std::string_view value);
    Problem output_dimensions(std::string_view value);
    Problem nodes_per_side(std::string_view value);
    Problem error_value(std::string_view value);
    Problem input_space(std::string_view value);
    Problem output_space(std::string_view value);
    Problem input_bounds(std::string_view value);
    Problem output_bounds(std::string_view value);
    Problem black_white(std::string_view value);
    Problem before_in(std::string_view value) { return read_space(value, table.before_in); }
    Problem before_out(std::string_view value) { return read_space(value, table.before_out); }
    Problem after_in(std::string_view value) { return read_space(value, table.after_in); }
    Problem after_out(std::string_view value) { return read_space(value, table.after_out); }
    Problem distribution(std::string_view value);
    Problem read_curve(std::vector<int16_t>& curve);
    Problem cc_table(std::string_view value);
    bool csc_read_cc_table_line(int16_t* values);

    std::string_view text; // what is still to be read
    csc_table_text& table;
    std::string_view line;
    int number = 1; // of the line being read
    bool started = false;
};

const TableReader::Key TableReader::keys[] = {
    {"input-dimensions", true, &TableReader::input_dimensions},
    {"output-dimensions", true, &TableReader::output_dimensions},
    {"nodes-per-side", true, &TableReader::nodes_per_side},
    {"error", true, &TableReader::error_value},
    {"input-space", true, &TableReader::input_space},
    {"output-space", true, &TableReader::output_space},
    {"input-bounds", false, &TableReader::input_bounds},
    {"output-bounds", false, &TableReader::output_bounds},
    {"black-white", false, &TableReader::black_white},
    {"pre-LUT-conversion-in", false, &TableReader::before_in},
    {"pre-LUT-conversion-out", false, &TableReader::before_out},
    {"post-LUT-conversion-in", false, &TableReader::after_in},
    {"post-LUT-conversion-out", false, &TableReader::after_out},
    {"distribution", false, &TableReader::distribution},
    {"cc-table", false, &TableReader::cc_table},
};

// Lines end with a line feed, a carriage return or both. False when the line is too long or the
// file ends within it.
bool TableReader::next_line(bool may_end_with_file) {
    number += started;
    started = true;
    const size_t end = std::min(text.find_first_of("\r\n"), text.size());
    if (end > longest_line || (end == text.size() && (!may_end_with_file || end == 0)))
        return false;
    line = text.substr(0, end);
    text.remove_prefix(end);
    if (text.starts_with("\r\n"))
        text.remove_prefix(2);
    else if (!text.empty())
        text.remove_prefix(1);
    return true;
}

Problem TableReader::read() {
    bool header = true;
    while (header || !text.empty()) {
        if (!next_line())
            return bad_line;
        if (line.starts_with('#')) {
            if (!header)
                return bad_syntax;
            continue;
        }
        const size_t space = std::min(line.find(' '), line.size());
        const std::string_view name = line.substr(0, space);
        const std::string_view value = line.substr(std::min(space + 1, line.size()));
        if (name == "endheader") {
            if (!header || !value.empty())
                return bad_syntax;
            header = false;
            if (const Problem problem = end_header())
                return problem;
            continue;
        }
        const auto* key = std::ranges::find(keys, name, &Key::name);
        if (key == std::end(keys)) {
            if (header)
                continue;
            return 0; // the first unknown line ends the body
        }
        if (key->in_header != header)
            return bad_syntax;
        if (const Problem problem = (this->*key->handler)(value))
            return problem;
    }
    return 0;
}

// Everything that follows builds on what the header gave.
Problem TableReader::end_header() {
    if (!table.inputs || !table.outputs)
        return bad_dimensions;
    return table.input_name.empty() || table.output_name.empty() ? bad_syntax : 0;
}

Problem TableReader::read_integer(std::string_view value, int& result) {
    size_t used = 0;
    const auto read = platform::ReadInteger(value, 10, &used);
    if (!read || used != value.size())
        return bad_syntax;
    result = int(std::clamp<long long>(*read, -1, 1 << 30));
    return 0;
}

Problem TableReader::read_pairs(std::string_view value, int count, csc_range* pairs) {
    Numbers numbers(value);
    for (int i = 0; i < count; i++) {
        double first, second;
        if (!numbers.number(first) || !numbers.separator(':') || !numbers.number(second))
            return bad_syntax;
        pairs[i] = {float(first), float(second)};
    }
    return numbers.at_end() ? 0 : bad_syntax;
}

Problem TableReader::read_space(std::string_view value, int& space) {
    space = csc_standard_space_index(value);
    return space ? 0 : bad_syntax;
}

Problem TableReader::input_dimensions(std::string_view value) {
    const Problem problem = read_integer(value, table.inputs);
    return problem ? problem : table.inputs < 1 || table.inputs > 3 ? bad_dimensions : 0;
}

Problem TableReader::output_dimensions(std::string_view value) {
    const Problem problem = read_integer(value, table.outputs);
    return problem                                                 ? problem
           : table.outputs < 1 || table.outputs > csc_max_channels ? bad_dimensions
                                                                   : 0;
}

Problem TableReader::nodes_per_side(std::string_view value) {
    const Problem problem = read_integer(value, table.nodes);
    return problem ? problem : table.nodes < 2 || table.nodes > 65536 ? bad_nodes : 0;
}

Problem TableReader::error_value(std::string_view value) {
    double error;
    Numbers numbers(value);
    return numbers.number(error) && numbers.at_end() ? 0 : bad_syntax;
}

Problem TableReader::input_space(std::string_view value) {
    table.input_name = value;
    table.input_space = csc_standard_space_index(value);
    return 0;
}

Problem TableReader::output_space(std::string_view value) {
    table.output_name = value;
    table.output_space = csc_standard_space_index(value);
    return 0;
}

Problem TableReader::input_bounds(std::string_view value) {
    table.has_input_bounds = true;
    return read_pairs(value, table.inputs, table.input_bounds.data());
}

Problem TableReader::output_bounds(std::string_view value) {
    table.has_output_bounds = true;
    return read_pairs(value, table.outputs, table.output_bounds.data());
}

Problem TableReader::black_white(std::string_view value) {
    table.black_white.resize(size_t(table.inputs));
    return read_pairs(value, table.inputs, table.black_white.data());
}

Problem TableReader::distribution(std::string_view) {
    table.curves.assign(size_t(table.inputs), {});
    for (auto& curve : table.curves)
        if (const Problem problem = read_curve(curve))
            return problem;
    return 0;
}

Problem TableReader::read_curve(std::vector<int16_t>& curve) {
    if (!next_line())
        return bad_line;
    Numbers numbers(line);
    double last = 0;
    for (size_t i = 0; i < curve_entries; i++) {
        double value;
        if ((i > 0 && !numbers.separator(' ')) || !numbers.number(value))
            return bad_syntax;
        if (value < last || (i == 0 && value != 0))
            return bad_curve;
        last = value;
        curve.push_back(sixteenths(value));
    }
    return !numbers.at_end() ? bad_syntax : last != 255 ? bad_curve : 0;
}

Problem TableReader::cc_table(std::string_view value) {
    if (!value.empty())
        return bad_syntax;
    if (!table.nodes)
        return bad_nodes;
    // A value takes a digit and what separates it from the next.
    uint64_t values = uint64_t(table.outputs);
    for (int i = 0; i < table.inputs; i++)
        values *= uint64_t(table.nodes);
    if (values > text.size() / 2 + 1)
        return bad_syntax;
    table.grid.resize(values);
    for (size_t at = 0; at < values; at += size_t(table.outputs))
        if (!csc_read_cc_table_line(&table.grid[at]))
            return bad_syntax;
    return 0;
}

bool TableReader::csc_read_cc_table_line(int16_t* values) {
    if (text.empty() || !next_line(true))
        return false;
    Numbers numbers(line);
    for (int j = 0; j < table.outputs; j++) {
        double value;
        if ((j > 0 && !numbers.separator(':')) || !numbers.number(value))
            return false;
        values[j] = sixteenths(value);
        numbers.skip_blanks();
    }
    return numbers.at_end();
}

} // namespace

bool csc_parse_csc(Core& core, std::string_view name, std::string_view text,
                   csc_table_text& table) {
    table.input_bounds.fill({0, 1});
    table.output_bounds.fill({0, 1});
    TableReader reader(text, table);
    if (const Problem problem = reader.read())
        return error_issue(core, problem, name, reader.line_number());
    if (table.grid.empty() && table.inputs != table.outputs)
        return error_issue(core, 605026, name);
    return true;
}

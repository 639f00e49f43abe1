#include "rxapi11/printer/kvx/definition.h"

#include <algorithm>
#include <charconv>
#include <optional>
#include <set>
#include <utility>

namespace {

// `photo.def 2 "One" "Other"`
std::optional<kvx_listed_printer> read_list_line(std::string_view line) {
    const size_t blank = line.find(' ');
    if (line.starts_with('#') || blank == line.npos || !line.substr(0, blank).ends_with(".def"))
        return std::nullopt;
    kvx_listed_printer printer{std::string(line.substr(0, blank)), {}};
    size_t count = 0;
    std::from_chars(line.data() + blank + 1, line.data() + line.size(), count);
    for (size_t at = blank; printer.models.size() < count;) {
        const size_t first = line.find('"', at + 1);
        at = first == line.npos ? first : line.find('"', first + 1);
        if (at == line.npos)
            break;
        printer.models.emplace_back(line.substr(first + 1, at - first - 1));
    }
    return printer.models.empty() ? std::nullopt : std::optional(printer);
}

// A definition is an image of records that refer to each other. A table in front of it says which
// words are references; any other word refers to nothing.
class definition_reader {
public:
    definition_reader(kvx_bytes file, std::string_view name)
        : data({}, kvx_code::bad_definition, name) {
        const kvx_byte_reader whole(file, kvx_code::bad_definition, name);
        const uint64_t image = 4 + uint64_t(whole.word(0)) * 4;
        data = {whole.bytes(image + 4, whole.word(image)), kvx_code::bad_definition, name};
        for (uint64_t at = 4; at < image; at += 4) {
            data.require(data.word(whole.word(at)) <= data.size());
            references.insert(whole.word(at));
        }
    }

    kvx_definition read() const {
        constexpr uint32_t most_choices = 127, longest_side = 20000;
        kvx_definition definition;
        for (int i = 0, count = data.word_within(28, 1, most_choices); i < count; i++) {
            const uint64_t at = follow(32) + 12 * uint64_t(i);
            definition.papers.push_back({data.word_within(at, 1, longest_side),
                                         data.word_within(at + 4, 1, longest_side), text(at + 8)});
        }
        for (int i = 0, count = data.word_within(36, 1, most_choices); i < count; i++)
            definition.media.push_back(medium(follow(40) + 16 * uint64_t(i)));
        return definition;
    }

private:
    bool refers(uint64_t at) const { return references.contains(at); }
    uint64_t follow(uint64_t at) const {
        data.require(refers(at));
        return data.word(at);
    }

    std::string text(uint64_t at) const {
        constexpr size_t longest = 255;
        std::string characters;
        for (uint64_t next = refers(at) ? follow(at) : 0; refers(at) && data.byte(next); next++) {
            data.require(characters.size() < longest);
            characters += char(data.byte(next));
        }
        return characters;
    }

    kvx_medium medium(uint64_t at) const {
        const uint64_t record = follow(at + 12);
        kvx_medium made = {data.byte(at + 4), int(data.word(record)), mode_set(record + 4),
                           mode_set(record + 8)};
        const auto has_modes = [](const kvx_mode_list& list) { return !list.modes.empty(); };
        data.require(std::ranges::any_of(made.normal, has_modes) ||
                     std::ranges::any_of(made.other, has_modes));
        return made;
    }

    kvx_mode_set mode_set(uint64_t at) const {
        if (!refers(at))
            return {};
        return {mode_list(follow(at)), mode_list(follow(at) + 12)};
    }

    kvx_mode_list mode_list(uint64_t at) const {
        constexpr uint32_t most_modes = 32;
        kvx_mode_list list;
        const int count = data.word_within(at, 0, most_modes);
        for (int i = 0; i < count; i++)
            list.modes.push_back(mode(follow(follow(at + 4) + 4 * uint64_t(i))));
        if (count)
            list.usual = size_t(data.word_within(at + 8, 0, uint32_t(count - 1)));
        return list;
    }

    kvx_mode mode(uint64_t at) const {
        constexpr uint32_t finest = 9600;
        kvx_mode made;
        made.halftone_method = data.word_within(at + 12, 0, INT32_MAX);
        made.quality = data.word_within(at + 20, 0, INT32_MAX);
        uint64_t next = follow(at + 24);
        for (int* dots : {&made.render_x, &made.render_y, &made.print_x, &made.print_y})
            *dots = data.word_within(std::exchange(next, next + 4), 1, finest);
        next = at + 28;
        for (std::string* table :
             {&made.main_table, &made.other_main_table, &made.ink_table, &made.density_table})
            *table = text(std::exchange(next, next + 4));
        for (std::string& matrix : made.matrices)
            matrix = text(std::exchange(next, next + 4));
        std::ranges::copy(data.bytes(at + 84, 3), made.method_bytes.begin());
        if (const uint8_t length = data.byte(at + 87)) {
            const kvx_bytes bytes = data.bytes(follow(at + 88), length);
            made.depth_bytes.assign(bytes.begin(), bytes.end());
        }
        made.bits = data.word_within(at + 92, 1, 8);
        made.levels = data.word_within(at + 96, 0, 256);
        made.inks = data.word_within(at + 100, 0, INT32_MAX);
        made.two_levels = data.word(at + 104) != 0;
        data.require(8 % made.bits == 0);
        return made;
    }

    kvx_byte_reader data;
    std::set<uint64_t> references;
};

template <typename Entry>
const Entry& chosen_or_first(const std::vector<Entry>& entries, int8_t place) {
    return entries[size_t(place) < entries.size() ? size_t(place) : 0];
}

bool is_empty(const kvx_mode_set& set) {
    return set[0].modes.empty() && set[1].modes.empty();
}

} // namespace

std::vector<kvx_listed_printer> kvx_read_printer_list(kvx_bytes file) {
    std::vector<kvx_listed_printer> printers;
    for (std::string_view rest(reinterpret_cast<const char*>(file.data()), file.size());;) {
        std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (line.empty())
            break;
        if (auto printer = read_list_line(line))
            printers.push_back(std::move(*printer));
    }
    if (printers.empty())
        throw kvx_failure(kvx_code::no_printers);
    return printers;
}

kvx_definition kvx_read_definition(kvx_bytes file, std::string_view name) {
    return definition_reader(file, name).read();
}

const kvx_medium& kvx_chosen_medium(const kvx_definition& definition,
                                    const kvx_selection& selection) {
    return chosen_or_first(definition.media, selection.medium);
}

const kvx_paper& kvx_chosen_paper(const kvx_definition& definition,
                                  const kvx_selection& selection) {
    return chosen_or_first(definition.papers, selection.paper);
}

const kvx_mode& kvx_chosen_mode(const kvx_definition& definition, const kvx_selection& selection) {
    const kvx_medium& medium = kvx_chosen_medium(definition, selection);
    const bool other =
        is_empty(medium.normal) ||
        (!is_empty(medium.other) && (selection.mode_set == 1 || selection.mode_set == 2));
    const kvx_mode_set& set = other ? medium.other : medium.normal;
    const bool second = set[0].modes.empty() || (selection.mode_list == 1 && !set[1].modes.empty());
    const kvx_mode_list& list = set[second];
    if (selection.quality < 0 || selection.quality > 4)
        return list.modes[list.usual];
    // The nearest that is good enough, or else the best.
    const auto distance = [&](const kvx_mode& mode) {
        return std::pair(mode.quality < selection.quality,
                         std::abs(mode.quality - selection.quality));
    };
    return *std::ranges::min_element(list.modes, {}, distance);
}

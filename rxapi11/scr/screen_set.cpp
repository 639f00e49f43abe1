#include "rxapi11/scr/screen_set.h"

#include "rxapi11/general/local_settings.h"
#include "rxapi11/general/stream.h"

#include <algorithm>
#include <charconv>
#include <cmath>

scr_transform scr_transform::then(const scr_transform& next) const {
    return {a * next.a + b * next.c,          a * next.b + b * next.d,
            c * next.a + d * next.c,          c * next.b + d * next.d,
            e * next.a + f * next.c + next.e, e * next.b + f * next.d + next.f};
}

const scr_set_screen& scr_set::definition(size_t screen, double& factor) const {
    for (factor = 1; screens[screen].like; screen = *screens[screen].like)
        factor *= screens[screen].factor;
    return screens[screen];
}

double scr_set::effective_size(size_t screen) const {
    double factor;
    const double size = definition(screen, factor).size;
    return size * factor;
}

namespace {

constexpr int32_t most_entries = 256; // screens of a set, separations of a screen
constexpr int32_t longest_side = 1 << 14;
constexpr double largest_size = 1e5;

struct syntax_error {};

// Whether following the relations from every entry ends at a definition.
template <typename Entry>
bool relations_end(const std::vector<Entry>& entries) {
    return std::ranges::all_of(entries, [&](const Entry& first) {
        const Entry* entry = &first;
        for (size_t steps = 0; entry->like && steps < entries.size(); steps++)
            entry = &entries[*entry->like];
        return !entry->like;
    });
}

class set_reader {
public:
    explicit set_reader(std::string_view file) : rest(file) {}

    void read(scr_set& set) {
        next_line();
        expect(line == "##ss");
        line = {};
        next_line();
        const scr_transform global = optional_transform("globaltransform ", {});
        expect(take("screens "));
        set.screens.resize(size_t(number(1, most_entries)));
        next_line();
        for (scr_set_screen& screen : set.screens)
            read_screen(screen, set.screens.size(), global);
        expect(relations_end(set.screens) && line == "endheader" && rest.starts_with('\f'));
        set.data.assign(rest.begin() + 1, rest.end());
    }

    int line_number = 0;

private:
    static void expect(bool found) {
        if (!found)
            throw syntax_error();
    }

    // The line before must have been used up.
    void next_line() {
        constexpr size_t longest_line = 1023;
        expect(line.empty());
        do {
            line_number++;
            const size_t end = rest.find('\n');
            expect(end != rest.npos);
            line = rest.substr(0, std::min(end, longest_line));
            rest.remove_prefix(end + 1);
        } while (line_number > 1 && line.starts_with('#'));
    }

    bool take(std::string_view word) {
        const bool found = line.starts_with(word);
        if (found)
            line.remove_prefix(word.size());
        return found;
    }

    template <typename Number>
    Number number(Number least, Number most) {
        Number value = 0;
        const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), value);
        expect(error == std::errc() && value >= least && value <= most);
        line.remove_prefix(size_t(end - line.data()));
        return value;
    }
    template <typename Number>
    Number number_and_blank(Number least, Number most) {
        const Number value = number(least, most);
        expect(take(" "));
        return value;
    }

    scr_transform transform(scr_transform so_far) {
        while (!line.empty()) {
            if (take("r"))
                so_far = so_far.then({0, -1, 1, 0, 0, 0});
            else if (take("m"))
                so_far = so_far.then({-1, 0, 0, 1, 0, 0});
            else if (!take(" "))
                so_far = so_far.then({1, 0, 0, 1, number(INT32_MIN, INT32_MAX), 0});
        }
        return so_far;
    }

    scr_transform optional_transform(std::string_view word, const scr_transform& start) {
        if (!take(word))
            return start;
        const scr_transform result = transform(start);
        next_line();
        return result;
    }

    void read_screen(scr_set_screen& screen, size_t count, const scr_transform& global) {
        if (take("screen rel ")) {
            screen.like = number_and_blank<size_t>(0, count - 1);
            screen.factor = number(1, int32_t(largest_size));
            return next_line();
        }
        expect(take("screen def "));
        screen.size = number_and_blank(1.0, largest_size);
        screen.separations.resize(size_t(number(1, most_entries)));
        next_line();
        screen.transform = optional_transform("screentransform ", global);
        for (scr_separation& separation : screen.separations)
            read_separation(separation, screen.separations.size());
        expect(relations_end(screen.separations));
    }

    void read_separation(scr_separation& separation, size_t count) {
        if (take("sep rel ")) {
            separation.like = number_and_blank<size_t>(0, count - 1);
            separation.transform = transform({});
            return next_line();
        }
        expect(take("sep def "));
        scr_cell& cell = separation.cell;
        cell.width = number_and_blank(1, longest_side);
        cell.height = number_and_blank(1, longest_side);
        cell.offset = number_and_blank<size_t>(0, INT32_MAX);
        cell.shifts_in_y = take("y");
        expect(cell.shifts_in_y || take("x"));
        const double side = cell.shifts_in_y ? cell.height : cell.width;
        const double shift = number(-1e9, 1e9);
        cell.shift = shift - std::floor(shift / side) * side;
        take(" c"); // a mark of whoever made the file
        next_line();
    }

    std::string_view rest;
    std::string_view line;
};

// Every frequency must find a screen that is near enough.
bool is_usable(const scr_set& set) {
    constexpr size_t inks = 4;
    double before = 1;
    for (size_t i = 0; i < set.screens.size(); i++) {
        const double size = set.effective_size(i);
        const bool follows = i == 0
                                 ? std::fabs(size - 1) <= 0.00001
                                 : size >= before && (size <= 1.25 * before || size <= before + 1);
        if (!follows || size > largest_size ||
            (!set.screens[i].like && set.screens[i].separations.size() < inks))
            return false;
        before = size;
    }
    return before >= 20;
}

std::unique_ptr<scr_set> read_from(Core& core, std::string_view name, decltype(stream_open)* open) {
    std::optional<std::vector<uint8_t>> bytes;
    {
        const ErrorsAside aside(core);
        if (const auto file = open(core, name, "rb"))
            bytes = stream_load(core, *file);
    }
    if (!bytes) {
        error_issue(core, 601013, name);
        return nullptr;
    }
    return scr_parse(core, name, {reinterpret_cast<const char*>(bytes->data()), bytes->size()});
}

} // namespace

std::unique_ptr<scr_set> scr_parse(Core& core, std::string_view name, std::string_view file) {
    auto set = std::make_unique<scr_set>();
    set->name = name;
    set_reader reader(file);
    try {
        reader.read(*set);
    } catch (const syntax_error&) {
        error_issue(core, 605085, name, reader.line_number);
        return nullptr;
    }
    if (is_usable(*set))
        return set;
    error_issue(core, 605084, name);
    return nullptr;
}

std::unique_ptr<scr_set> scr_read_default(Core& core, std::string_view name) {
    return read_from(core, name, stream_open);
}

std::unique_ptr<scr_set> scr_read(Core& core, std::string_view name) {
    return read_from(core, name, stream_open_data);
}

std::optional<std::string> scr_get_screen(Core& core, int index) {
    if (index == 0 || index == 1)
        return default_screen_file(index);
    error_issue(core, 1301040, index);
    return std::nullopt;
}

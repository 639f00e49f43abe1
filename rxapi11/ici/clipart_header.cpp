#include "rxapi11/ici/clipart_header.h"

#include "platform/base/number.h"
#include "rxapi11/general/file_system.h"
#include "rxapi11/general/stream.h"

#include <algorithm>
#include <cctype>

namespace {

constexpr std::string_view blanks = " \t";
constexpr size_t longest_path = 260;

bool is_blank(std::string_view text) {
    return text.find_first_not_of(blanks) == text.npos;
}

// The next line without its end, which may be CR, LF or CR LF. False at the end of the file.
bool read_line(ici::File& file, std::string& line) {
    line.clear();
    int c = file.get();
    if (c < 0)
        return false;
    for (; c >= 0 && c != '\n' && c != '\r'; c = file.get())
        line += char(c);
    if (c == '\r' && (c = file.get()) != '\n')
        file.unget(c);
    return true;
}

// Takes a number, which a blank or the end follows, off the front of a text.
bool take_number(std::string_view& text, double& number) {
    size_t used = 0;
    const auto value = platform::ReadNumber(text, &used);
    if (!value || (used < text.size() && blanks.find(text[used]) == blanks.npos))
        return false;
    number = *value;
    text.remove_prefix(used);
    return true;
}

bool take_box(std::string_view& text, rx_clipart_box& box) {
    return take_number(text, box.min_x) && take_number(text, box.min_y) &&
           take_number(text, box.max_x) && take_number(text, box.max_y);
}

bool is_empty(const rx_clipart_box& box) {
    return !(box.min_x < box.max_x && box.min_y < box.max_y);
}

void skip_blanks(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
}

std::string_view take_word(std::string_view& text) {
    skip_blanks(text);
    const std::string_view word = text.substr(0, text.find_first_of(blanks));
    text.remove_prefix(word.size());
    return word;
}

// A name in a language; a later one in the same language takes its place.
bool add_name(rx_clipart_names& names, std::string_view name) {
    skip_blanks(name);
    if (name.size() < 3 || blanks.find(name[2]) == blanks.npos)
        return false;
    const auto old = std::ranges::find_if(
        names, [&](const std::string& other) { return other.starts_with(name.substr(0, 2)); });
    if (old == names.end())
        names.emplace_back(name);
    else
        *old = name;
    return true;
}

// Names of files are compared without regard to case.
size_t common_prefix(std::string_view a, std::string_view b) {
    size_t count = 0;
    while (count < a.size() && count < b.size() &&
           std::tolower(uint8_t(a[count])) == std::tolower(uint8_t(b[count])))
        count++;
    return count;
}

size_t common_suffix(std::string_view a, std::string_view b) {
    size_t count = 0;
    while (count < a.size() && count < b.size() &&
           std::tolower(uint8_t(a[a.size() - 1 - count])) ==
               std::tolower(uint8_t(b[b.size() - 1 - count])))
        count++;
    return count;
}

// Clip-art is copied from place to place together with its files. What is known of a file, where it
// was and where it is, tells where to look for the others.
struct Move {
    std::string from, to;

    std::string apply(const std::string& path) const {
        const size_t shared = common_prefix(from, path);
        const size_t same_end = common_suffix(to, std::string_view(from).substr(shared));
        return to.substr(0, to.size() - same_end) + path.substr(shared);
    }
};

class HeaderReader {
public:
    HeaderReader(Core& core, ici::File& file, const std::string& path, const rx_file_finder& find,
                 rx_clipart& clipart)
        : core(core), file(file), path(path), find(find), clipart(clipart) {}

    bool read() {
        if (!next_line() || !line.starts_with("#RXC1"))
            return fail(605184);
        while (next_line()) {
            if (line.starts_with("#end-header"))
                return has_size ? !clipart.files.empty() || fail(605181) : fail(605180);
            if (!is_blank(line) && !read_entry())
                return false;
        }
        return fail(605183);
    }

private:
    bool fail(int32_t number) { return error_issue(core, number, "clipart"); }

    bool next_line() { return std::exchange(line_waits, false) || read_line(file, line); }

    // Whether the line has this key, and then what stands behind it.
    bool has_key(std::string_view key) {
        if (!line.starts_with(key))
            return false;
        value = std::string_view(line).substr(key.size());
        return true;
    }

    bool read_entry() {
        if (has_key("#dim"))
            return read_size();
        if (has_key("#name"))
            return (starts_blank(value) && add_name(clipart.names, value)) || fail(605170);
        if (has_key("#files"))
            return read_files();
        if (has_key("#fonts"))
            return true; // says nothing that is needed
        if (has_key("#arg-name"))
            return read_argument_name();
        if (has_key("#arg"))
            return read_argument();
        if (has_key("#icon"))
            return read_icon();
        return fail(605182);
    }

    static bool starts_blank(std::string_view text) {
        return !text.empty() && blanks.find(text[0]) != blanks.npos;
    }

    bool read_size() {
        if (has_size)
            return fail(605167);
        if (!starts_blank(value) || !take_box(value, clipart.box) || !is_blank(value))
            return fail(605169);
        has_size = true;
        return !is_empty(clipart.box) || fail(605168);
    }

    bool read_files() {
        if (!clipart.files.empty())
            return fail(605185);
        if (!is_blank(value))
            return fail(605171);
        if (!next_line() || !line.starts_with('/'))
            return fail(605172);
        if (line.size() > longest_path)
            return fail(605174);
        if (const std::string before = w32_native_path(line); before != path)
            moves.push_back({before, path});
        clipart.files.push_back(path);
        while (next_line()) {
            if (line.starts_with('#')) {
                line_waits = true;
                break;
            }
            if (!line.starts_with('/'))
                return fail(605173);
            if (line.size() > longest_path)
                return fail(605174);
            std::string found = w32_native_path(line);
            if (!locate(found))
                return false;
            clipart.files.push_back(std::move(found));
        }
        define_files();
        return true;
    }

    bool exists(const std::string& name) {
        ErrorsAside aside(core);
        return stream_open(core, name, "rb") != nullptr;
    }

    // Turns the place where a file was into the place where it is.
    bool locate(std::string& name) {
        for (auto move = moves.rbegin(); move != moves.rend(); ++move)
            if (std::string moved = move->apply(name); exists(moved)) {
                name = std::move(moved);
                return true;
            }
        if (exists(name))
            return true;
        const std::string before = name;
        if (!find || !find(name) || !exists(name))
            return error_cannot_open(core, name);
        moves.push_back({before, name});
        return true;
    }

    // The script knows its files too.
    void define_files() {
        rx_script& script = rx_script_of(core);
        const ici::Value files = script.make_array(clipart.files.size());
        for (const std::string& name : clipart.files)
            script.push(files, script.make_string(name));
        script.define(clipart.scope, "files", files);
    }

    // The argument whose number comes next, or none with an error pending.
    rx_clipart_argument* take_argument(int32_t malformed) {
        constexpr long long most = 1000;
        size_t used = 0;
        const auto number = platform::ReadInteger(value, 10, &used);
        if (!starts_blank(value) || !number || *number < 0 || !starts_blank(value.substr(used)))
            fail(malformed);
        else if (*number > most)
            fail(605175);
        if (error_pending(core))
            return nullptr;
        value.remove_prefix(used);
        if (clipart.arguments.size() <= size_t(*number))
            clipart.arguments.resize(size_t(*number) + 1);
        return &clipart.arguments[size_t(*number)];
    }

    bool read_argument_name() {
        rx_clipart_argument* argument = take_argument(605186);
        if (!argument)
            return false;
        skip_blanks(value);
        if (value.size() < 3)
            return fail(605177);
        return add_name(argument->names, value) || fail(605186);
    }

    bool read_argument() {
        constexpr std::string_view kinds[] = {"gob", "string", "num"};
        rx_clipart_argument* argument = take_argument(605175);
        if (!argument)
            return false;
        const auto kind = std::ranges::find(kinds, take_word(value));
        if (kind == std::end(kinds) || !take_box(value, argument->box))
            return fail(605175);
        argument->kind = int(kind - kinds) + 1;
        if (is_empty(argument->box))
            return fail(605176);
        const std::string_view placement = take_word(value);
        return (placement.empty() || place(*argument, placement)) && is_blank(value) ? true
                                                                                     : fail(605175);
    }

    // Two letters, such as "lt" for left and top.
    static bool place(rx_clipart_argument& argument, std::string_view letters) {
        constexpr std::string_view horizontal = "clr**x", vertical = "c**tbx";
        if (letters.size() != 2 || letters.find('*') != letters.npos)
            return false;
        const size_t x = horizontal.find(char(std::tolower(uint8_t(letters[0]))));
        const size_t y = vertical.find(char(std::tolower(uint8_t(letters[1]))));
        argument.horizontal_placement = int(x);
        argument.vertical_placement = int(y);
        return x != horizontal.npos && y != vertical.npos;
    }

    // One digit a pixel, over as many lines as it takes.
    bool read_icon() {
        constexpr size_t pixels = 4096;
        if (!value.empty() && !starts_blank(value))
            return fail(605179);
        std::vector<uint8_t> icon;
        for (;;) {
            for (char c : value) {
                if (blanks.find(c) != blanks.npos)
                    continue;
                const auto digit = platform::ReadInteger({&c, 1}, 16);
                if (!digit || icon.size() == pixels)
                    return fail(605179);
                icon.push_back(uint8_t(*digit * 17));
            }
            if (icon.size() == pixels)
                break;
            if (!next_line())
                return fail(605179);
            value = line;
        }
        clipart.icon = std::move(icon);
        return true;
    }

    Core& core;
    ici::File& file;
    const std::string& path;
    const rx_file_finder& find;
    rx_clipart& clipart;
    std::string line;
    std::string_view value;  // what stands behind the key of the line
    bool line_waits = false; // it ended a list and is still to be read
    bool has_size = false;
    std::vector<Move> moves;
};

} // namespace

bool clipart_read_header(Core& core, ici::File& file, const std::string& path,
                         const rx_file_finder& find, rx_clipart& clipart) {
    return HeaderReader(core, file, path, find, clipart).read();
}

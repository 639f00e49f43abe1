// Data inside the text of a job, and files that a job makes for itself.
//
// A script reads the data behind its statement in pieces, usually to feed them to load_local_file:
//
//     load_local_file("font", read_data, read_data_init());
//     #data 5
//     *12345
//     #end_data
#include "rxapi11/general/local_files.h"
#include "rxapi11/general/stream.h"
#include "rxapi11/ici/functions.h"
#include "rxapi11/ici/job.h"

#include <algorithm>
#include <cstring>

namespace {

using ici::Call;
using ici::Kind;
using ici::Value;

constexpr int32_t largest_piece = 4000;
constexpr int32_t first_piece = 120;

// What a script keeps between the pieces is an array of these five.
enum Place { source, bytes_left, source_is_elsewhere, is_raw, piece_size, place_count };
constexpr int32_t before_the_first = -1;
constexpr int32_t after_the_last = -2;

Value read_data_init(Call& call) {
    if (call.count() > 1)
        call.bad_count(1);
    const Value text = call.ici.current_file();
    const Value file = call.count() ? call[0] : text;
    if (!file.is(Kind::File)) {
        if (call.count())
            call.bad_argument(0);
        rx_fail(core_of(call), 1301185);
    }
    return call.ici.make_array(
        {file, before_the_first, ici::same(file, text) ? 0 : 1, 0, first_piece});
}

[[noreturn]] void refuse(Call& call, int32_t number) {
    rx_fail(core_of(call), number, "");
}

bool is_blank(int c) {
    return c == ' ' || c == '\t' || c == '\r' || c == '\n';
}

struct DataReader {
    DataReader(Call& function) : call(function) {
        call.take("o");
        const Value& state = call[0];
        bool right =
            state.is(Kind::Array) && state.size() == place_count && state.at(source).is(Kind::File);
        for (size_t i = bytes_left; right && i < place_count; i++)
            right = state.at(i).is(Kind::Int);
        if (!right || state.at(bytes_left).integer() < after_the_last)
            rx_fail(core_of(call), 1301186);
        file = &state.at(source).file();
        left = state.at(bytes_left).integer();
        raw = state.at(is_raw).integer() != 0;
    }

    // The next piece; NULL at the end.
    Value read() {
        unsigned char piece[largest_piece];
        int32_t size = 0, done = 0;
        while (left != after_the_last) {
            if (left <= 0 && !read_header())
                break;
            if (size == 0) {
                size =
                    std::clamp(std::max(call[0].at(piece_size).integer(), left), 1, largest_piece);
                keep(piece_size, size);
            }
            const int32_t count = std::min(size - done, left);
            if (raw)
                read_raw(piece + done, size_t(count));
            else
                read_hexadecimal(piece + done, size_t(count));
            done += count;
            left -= count;
            if (done == size) {
                keep(piece_size, std::min(2 * size, largest_piece));
                keep(bytes_left, left);
                break;
            }
        }
        if (done == 0)
            return {};
        const Value result = call.ici.make_memory(size_t(done));
        std::memcpy(result.bytes().data(), piece, size_t(done));
        return result;
    }

private:
    void keep(Place place, int32_t value) { call.ici.assign(call[0], int32_t(place), value); }

    void read_raw(unsigned char* to, size_t count) {
        if (file->read(to, count) < count)
            refuse(call, 605001);
    }

    void read_hexadecimal(unsigned char* to, size_t count) {
        for (size_t i = 0; i < count; i++) {
            const int high = digit();
            to[i] = uint8_t(high * 16 + digit());
        }
    }

    int digit() {
        int c = file->get();
        while (is_blank(c))
            c = file->get();
        if (c < 0)
            refuse(call, 605001);
        if (c >= '0' && c <= '9')
            return c - '0';
        const int letter = c | 0x20;
        if (letter < 'a' || letter > 'f')
            refuse(call, 605196);
        return letter - 'a' + 10;
    }

    // The line that announces a block or ends the data, which begins a line of its own.
    std::string header_line() {
        constexpr size_t longest = 99;
        int before = 0;
        int c = file->get();
        for (; is_blank(c); c = file->get())
            before = c;
        const bool may_be_anywhere =
            left == before_the_first && call[0].at(source_is_elsewhere).integer() == 1;
        std::string line;
        for (; c != '\n' && c != '\r'; c = file->get()) {
            if (c < 0 || line.size() == longest)
                refuse(call, 605195);
            line += char(c == '\t' ? ' ' : c);
        }
        if (before != '\n' && before != '\r' && !may_be_anywhere)
            refuse(call, 605195);
        return line;
    }

    // False at the end of the data.
    bool read_header() {
        const std::string line = header_line();
        raw = line.starts_with("#data ");
        if (!raw && !line.starts_with("#hex ")) {
            constexpr std::string_view end = "#end_data";
            if (left == before_the_first || !line.starts_with(end))
                refuse(call, 605194);
            if (line.find_first_not_of(' ', end.size()) != line.npos)
                refuse(call, 605195);
            left = after_the_last;
            keep(bytes_left, left);
            return false;
        }
        left = count_in(line);
        keep(is_raw, raw);
        if (raw)
            for (int c = file->get(); c != '*'; c = file->get())
                if (!is_blank(c))
                    refuse(call, 605194);
        return true;
    }

    int32_t count_in(std::string_view line) {
        line.remove_prefix(line.find(' '));
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        int64_t count = 0;
        size_t digits = 0;
        for (; digits < line.size() && line[digits] >= '0' && line[digits] <= '9'; digits++)
            if ((count = count * 10 + line[digits] - '0') > INT32_MAX)
                refuse(call, 605194);
        if (digits == 0 || line.find_first_not_of(' ', digits) != line.npos)
            refuse(call, 605194);
        return int32_t(count);
    }

    Call& call;
    ici::File* file;
    int32_t left;
    bool raw;
};

Value read_data(Call& call) {
    return DataReader(call).read();
}

// What a source function answers, as bytes.
std::string_view bytes_of(Call& call, const Value& piece) {
    if (piece.is(Kind::String))
        return piece.text();
    if (!piece.is(Kind::Memory))
        rx_fail(core_of(call), 1301179);
    const auto bytes = piece.bytes();
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

Value load_local_file(Call& call) {
    std::string_view name;
    Value function, argument;
    if (call.count() == 2)
        call.take("so", name, function);
    else
        call.take("soo", name, function, argument);
    if (!function.is(Kind::Function))
        call.bad_argument(1);

    Core& core = core_of(call);
    const int level = rx_current_job(core).level;
    need(call, lf_create(core, name, level));
    try {
        const auto file = need(call, stream_open(core, name, "wb"));
        for (;;) {
            const ici::Turn turn(call.ici);
            const Value piece = call.ici.call(function, {argument});
            if (piece.is_null())
                break;
            const std::string_view bytes = bytes_of(call, piece);
            if (file->write(bytes.data(), bytes.size()) != bytes.size())
                rx_fail(core, 604011, name);
        }
        if (!file->close())
            rx_fail(core, 604011, name);
    } catch (...) {
        lf_delete(core, name, level);
        throw;
    }
    return {};
}

Value delete_local_file(Call& call) {
    std::string_view name;
    call.take("s", name);
    Core& core = core_of(call);
    need(call, lf_delete(core, name, rx_current_job(core).level));
    return {};
}

constexpr rx_function table[] = {
    {"read_data_init", read_data_init, 0, everywhere},
    {"read_data", read_data, 0, everywhere},
    {"load_local_file", load_local_file, 0, everywhere},
    {"delete_local_file", delete_local_file, 0, everywhere},
};

} // namespace

constinit const std::span<const rx_function> data_functions = table;

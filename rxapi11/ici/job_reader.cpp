#include "rxapi11/ici/job_reader.h"

#include "platform/base/number.h"

#include <algorithm>
#include <cstring>

job_reader::job_reader(Core& core, stream& input) : core(core), input(input) {
    constexpr size_t room = 32768;
    buffer.resize(room);
}

int job_reader::peek(size_t distance) {
    while (next + distance >= end) {
        if (next > 0) {
            std::memmove(buffer.data(), buffer.data() + next, end - next);
            end -= next;
            next = 0;
        }
        const size_t count = input.read(buffer.data() + end, buffer.size() - end);
        if (count == 0) {
            input.check_error(core); // a job that cannot be read to its end has failed
            return -1;
        }
        end += std::min(count, buffer.size() - end);
    }
    return uint8_t(buffer[next + distance]);
}

size_t job_reader::read(char* to, size_t size) {
    if (data_left > 0)
        return read_data(to, size);
    size_t done = 0;
    while (done < size && data_left == 0) {
        // Only the first byte is worth waiting for.
        if (next == end && (done > 0 || peek(0) < 0))
            break;
        if (after_return) {
            after_return = false;
            next += buffer[next] == '\n';
            continue;
        }
        if (line_start && buffer[next] == '#' && !in_header) {
            if (done > 0 || at_section_line())
                break;
            find_data_header();
        }
        done += read_line(to + done, size - done);
    }
    return done;
}

// Copies what there is of one line.
size_t job_reader::read_line(char* to, size_t size) {
    const char* from = buffer.data() + next;
    size_t count = std::min(size, end - next);
    if (const void* found = std::memchr(from, '\n', count))
        count = size_t(static_cast<const char*>(found) - from) + 1;
    if (const void* found = std::memchr(from, '\r', count)) {
        count = size_t(static_cast<const char*>(found) - from) + 1;
        after_return = true;
    }
    if (in_header)
        if (const void* found = std::memchr(from, '*', count)) {
            count = size_t(static_cast<const char*>(found) - from) + 1;
            after_return = in_header = false;
            data_left = data_size;
        }
    std::memcpy(to, from, count);
    if (after_return)
        to[count - 1] = '\n';
    line_start = to[count - 1] == '\n';
    lines += line_start;
    next += count;
    return count;
}

size_t job_reader::read_data(char* to, size_t size) {
    size = std::min(size, data_left);
    size_t done = std::min(size, end - next);
    if (done > 0) {
        std::memcpy(to, buffer.data() + next, done);
        next += done;
    } else {
        done = std::min(input.read(to, size), size);
        if (done == 0)
            input.check_error(core);
    }
    data_left -= done;
    return done;
}

bool job_reader::at_section_line() {
    const int second = peek(1);
    return second == '[' || second == ']';
}

// Looks whether the line announces data.
void job_reader::find_data_header() {
    constexpr std::string_view keyword = "#data ";
    constexpr size_t longest = 100;
    std::string line;
    for (int c; line.size() <= longest && (c = peek(line.size())) >= 0 && c != '\n' && c != '\r';) {
        line += char(c);
        if (line.size() <= keyword.size() && !keyword.starts_with(line))
            return;
    }
    if (line.size() <= keyword.size() || line.size() > longest)
        return;
    const std::string_view number = std::string_view(line).substr(keyword.size());
    size_t used = 0;
    const auto count = platform::ReadInteger(number, 10, &used);
    if (count && *count >= 0 && number.find_first_not_of(" \t", used) == number.npos) {
        data_size = size_t(*count);
        in_header = true;
    }
}

void job_reader::skip_section() {
    char text[4096];
    while (read(text, sizeof text) > 0)
        ;
}

std::optional<std::string> job_reader::next_section_line() {
    int c = peek(0);
    if (c < 0)
        return std::nullopt;
    std::string line;
    for (; c >= 0 && c != '\n' && c != '\r'; c = peek(0)) {
        line += char(c);
        next++;
    }
    if (c >= 0) {
        next++;
        lines++;
        after_return = c == '\r';
    }
    line_start = true;
    return line;
}

// Files: opening, reading and closing them, and texts and memory blocks that read like files.
#include "ici/library.h"

#include <algorithm>

namespace ici {

size_t TextStream::read(void* to, size_t size) {
    size_t count = std::min(size, text_.size() - std::min(at_, text_.size()));
    if (count)
        std::memcpy(to, text_.data() + at_, count);
    at_ += count;
    return count;
}

long TextStream::seek(long offset, int whence) {
    long base = whence == 0 ? 0 : whence == 1 ? long(at_) : long(text_.size());
    if (whence < 0 || whence > 2 || offset < -base || offset > INT32_MAX)
        return -1;
    at_ = size_t(base + offset);
    return long(at_);
}

File& standard_file(Call& call, std::string_view name, const char* when_closed) {
    Value file;
    if (!call.ici.look_up(name, file) || !file.is(Kind::File))
        throw Error(std::string(name) + " is not a file");
    if (!file.file().is_open())
        throw Error(when_closed);
    return file.file();
}

File& open_file(Call& call, size_t index) {
    if (index >= call.count() || !call[index].is(Kind::File))
        call.bad_argument(index);
    if (!call[index].file().is_open())
        throw Error("attempt to use closed file");
    return call[index].file();
}

std::string system_path(Call& call, const std::string& name) {
    const auto& convert = call.ici.options().system_path;
    return convert ? convert(name) : name;
}

namespace {

// The one file that may be given, or the standard one.
File& file_or(Call& call, const char* standard) {
    call.take(call.count() ? "u" : "");
    return call.count() ? open_file(call, 0) : standard_file(call, standard);
}

Value open(Call& call) {
    std::string_view path, mode = "r";
    if (call.count() < 2)
        call.take("s", path);
    else
        call.take("ss", path, mode);
    std::string name(path);
    const Options& options = call.ici.options();
    auto stream = options.open ? options.open(name, std::string(mode))
                               : open_system_file(system_path(call, name), std::string(mode));
    if (!stream)
        throw Error("could not open \"" + name + "\"");
    return call.ici.make_file(std::move(stream), name);
}

Value close(Call& call) {
    File* file;
    call.take("u", file);
    int result = open_file(call, 0).close();
    // A script that does not look at the answer would take a full disk for a saved album.
    if (result != 0 && call.ici.options().dialect == Dialect::Album)
        throw Error("could not write \"" + file->name() + "\"");
    return result;
}

Value get_char(Call& call) {
    int c = file_or(call, "stdin").get();
    return c < 0 ? Value() : value_of(call.ici.core().letters[c]);
}

Value get_line(Call& call) {
    File& file = file_or(call, "stdin");
    std::string line;
    bool is_first = file.line() == 1;
    int c = file.get();
    if (c < 0)
        return {};
    for (; c >= 0 && c != '\n'; c = file.get())
        line += char(c);
    if (call.ici.options().dialect == Dialect::Album) {
        constexpr std::string_view byte_order_mark = "\xEF\xBB\xBF";
        if (is_first && line.starts_with(byte_order_mark))
            line.erase(0, byte_order_mark.size());
        if (c == '\n' && line.ends_with('\r'))
            line.pop_back();
    }
    return call.ici.make_string(line);
}

Value get_file(Call& call) {
    File& file = file_or(call, "stdin");
    std::string text;
    char part[4096];
    while (size_t count = file.read(part, sizeof part)) {
        text.append(part, count);
        call.ici.core().heap.check_room(text.size()); // an endless file is an error, not the end
    }
    return call.ici.make_string(text);
}

Value flush(Call& call) {
    if (!file_or(call, "stdout").flush())
        throw Error("flush failed");
    return {};
}

Value seek(Call& call) {
    File* file;
    int32_t offset, whence;
    call.take("uii", file, offset, whence);
    return int32_t(open_file(call, 0).seek(offset, whence));
}

Value at_end(Call& call) {
    call.take("u");
    return open_file(call, 0).at_end() ? 1 : 0;
}

void check_mode(Call& call, const char* function) {
    if (call.count() > 1 && call[1].text() != "r" && call[1].text() != "rb")
        throw Error(std::string("bad open mode for ") + function);
}

Value open_text(Call& call) {
    call.take(call.count() < 2 ? "s" : "ss");
    check_mode(call, "sopen");
    return call.ici.make_text_file(std::string(call[0].text()));
}

Value open_memory(Call& call) {
    call.take(call.count() < 2 ? "o" : "os");
    if (!call[0].is(Kind::Memory))
        call.bad_argument(0);
    check_mode(call, "mopen");
    if (call[0].unit() != 1)
        throw Error("memory object must have access size of 1 to be opened");
    auto bytes = call[0].bytes();
    return call.ici.make_text_file(std::string(bytes.begin(), bytes.end()));
}

constexpr Native table[] = {
    {"getchar", get_char}, {"getfile", get_file}, {"getline", get_line},
    {"flush", flush},      {"close", close},      {"seek", seek},
    {"eof", at_end},       {"sopen", open_text},  {"mopen", open_memory},
};
constexpr Native opening[] = {{"fopen", open}};

} // namespace

constinit const std::span<const Native> file_functions = table;
constinit const std::span<const Native> open_functions = opening;

} // namespace ici

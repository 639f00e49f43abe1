// The built-in functions: one table for each of the library_*.cpp files.
#pragma once

#include "ici/core.h"
#include "ici/parser.h"
#include "ici/regexp.h"

namespace ici {

void define_library(Core& core);

extern const std::span<const Native> value_functions;
extern const std::span<const Native> text_functions;
extern const std::span<const Native> number_functions;
extern const std::span<const Native> script_functions;
extern const std::span<const Native> file_functions;
extern const std::span<const Native> open_functions; // what reaches files by name
extern const std::span<const Native> token_functions;
extern const std::span<const Native> format_functions;
extern const std::span<const Native> album_functions;
extern const std::span<const Native> folder_functions; // what else reaches files by name
extern const Native base64_decode;

inline constexpr std::string_view base64_alphabet =
    "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

Value read_data(Core& core, File& file);
// What `read_data` gives the value for, indented by `depth`. Without memory, blocks are NULL.
Value data_text(Core& core, const Value& value, int depth, bool with_memory);
Value data_declaration(Core& core, std::string_view name, const Value& value);
// Takes out of a tree what its text would lack, and puts its texts in UTF-8. Those under the keys
// of the set `exact` stay as they are, and nothing but texts stands there.
Value clean_data(Core& core, const Value& value, const Value& exact);
inline void check_data_depth(int depth) {
    constexpr int deepest = 256;
    if (depth > deepest)
        throw Error("too deeply nested");
}
Value deep_atom(Core& core, const Value& value, const Value& like = {});
Value deep_copy(Core& core, const Value& value);
Value restore(Core& core, const Value& value);

// Reads a text, its own or one that outlives it.
class TextStream final : public Stream {
public:
    explicit TextStream(std::string text) : own_(std::move(text)), text_(own_) {}
    explicit TextStream(std::string_view text) : text_(text) {}
    size_t read(void* to, size_t size) override;
    bool write(const void*, size_t) override { return true; }
    long seek(long offset, int whence) override;

private:
    std::string own_;
    std::string_view text_;
    size_t at_ = 0;
};

// The argument of a function that takes exactly one value of any kind.
const Value& only(Call& call);
// The file that a function uses when it is given none: "stdin" or "stdout" of the running script.
File& standard_file(Call& call, std::string_view name,
                    const char* when_closed = "attempt to use closed file");
std::string system_path(Call& call, const std::string& name);
// An argument that must be an open file.
File& open_file(Call& call, size_t index);

} // namespace ici

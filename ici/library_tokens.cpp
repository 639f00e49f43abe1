// Reading a file or string token by token.
#include "ici/library.h"

namespace ici {

namespace {

// Where the tokens come from: nothing given, a file, or a string, which starts anew at each call.
File& source(Call& call) {
    if (call.count() == 0)
        return standard_file(call, "stdin");
    if (call[0].is(Kind::String))
        return call.ici.make_text_file(std::string(call[0].text())).file();
    return open_file(call, 0);
}

bool holds(std::string_view letters, int c) {
    return c >= 0 && letters.find(char(c)) != letters.npos;
}

std::string_view letters(Call& call, size_t index) {
    if (!call[index].is(Kind::String))
        call.bad_argument(index);
    return call[index].text();
}

Value get_token(Call& call) {
    if (call.count() > 2)
        call.bad_count(2);
    File& file = source(call);
    std::string_view delimiters = call.count() > 1 ? letters(call, 1) : " \t\n";
    int c = file.get();
    while (holds(delimiters, c))
        c = file.get();
    if (c < 0)
        return {};
    std::string token;
    for (; c >= 0 && !holds(delimiters, c); c = file.get())
        token += char(c);
    file.unget(c);
    return call.ici.make_string(token);
}

Value get_tokens(Call& call) {
    if (call.count() > 4)
        call.bad_count(4);
    File& file = source(call);
    std::string_view separators = " \t", terminators = "\n", delimiters;
    char separator;
    bool every_separator = call.count() > 1 && call[1].is(Kind::Int);
    if (every_separator) {
        separator = char(call[1].integer());
        separators = {&separator, 1};
    } else if (call.count() > 1) {
        separators = letters(call, 1);
    }
    if (call.count() == 4) {
        terminators = letters(call, 2);
        delimiters = letters(call, 3);
    }
    Heap& heap = call.ici.core().heap;
    ArrayObject* tokens = heap.array(0);
    std::string token;
    bool inside = false;
    auto add = [&] {
        heap.append(tokens, value_of(heap.string(token)));
        token.clear();
    };
    for (;;) {
        int c = file.get();
        if (c < 0 || (!holds(separators, c) && holds(terminators, c))) {
            if (c < 0 && !inside && tokens->count == 0)
                return {};
            if (inside || (c >= 0 && every_separator))
                add();
            return value_of(tokens);
        }
        if (holds(separators, c)) {
            if (inside || every_separator)
                add();
            inside = every_separator;
        } else if (holds(delimiters, c)) {
            if (inside)
                add();
            token = char(c);
            add();
            inside = false;
        } else {
            token += char(c);
            inside = true;
        }
    }
}

constexpr Native table[] = {{"gettoken", get_token}, {"gettokens", get_tokens}};

} // namespace

constinit const std::span<const Native> token_functions = table;

} // namespace ici

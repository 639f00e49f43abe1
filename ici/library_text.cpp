// Strings: taking apart, putting together, searching and replacing.
#include "ici/library.h"

namespace ici {

namespace {

Value explode(Call& call) {
    std::string_view text;
    call.take("s", text);
    ArrayObject* codes = call.ici.core().heap.array(text.size());
    for (char c : text)
        codes->elements[codes->count++] = int32_t(uint8_t(c));
    return value_of(codes);
}

Value implode(Call& call) {
    Value array;
    call.take("a", array);
    size_t length = 0;
    const Value* first = array_of(array)->elements;
    const Value* last = first + array.size();
    for (const Value* one = first; one != last; one++)
        length += one->is(Kind::String) ? string_of(*one)->length : one->is(Kind::Int);
    Heap& heap = call.ici.core().heap;
    char few[40];
    StringObject* text = length > sizeof few ? heap.new_string(length) : nullptr;
    char* to = text ? text->characters : few;
    for (const Value* one = first; one != last; one++) {
        if (one->is(Kind::Int)) {
            *to++ = char(one->integer());
        } else if (one->is(Kind::String)) {
            std::memcpy(to, string_of(*one)->characters, string_of(*one)->length);
            to += string_of(*one)->length;
        }
    }
    return value_of(text ? text : heap.string({few, length}));
}

Value smash(Call& call) {
    std::string_view text, delimiter;
    call.take("ss", text, delimiter);
    if (delimiter.empty() || !delimiter[0])
        throw Error("bad delimiter string");
    text = text.substr(0, text.find('\0'));
    Heap& heap = call.ici.core().heap;
    ArrayObject* pieces = heap.array(0);
    for (;;) {
        size_t end = text.find(delimiter[0]);
        heap.append(pieces, value_of(heap.string(text.substr(0, end))));
        if (end == text.npos)
            return value_of(pieces);
        text.remove_prefix(end + 1);
    }
}

Value regexp(Call& call) {
    std::string_view pattern;
    call.take("s", pattern);
    return value_of(compile_regexp(call.ici.core(), pattern));
}

void expand(std::string& out, std::string_view replacement, std::string_view text,
            const Match& match) {
    auto insert = [&](const Span& span) {
        if (span.start >= 0)
            out += text.substr(size_t(span.start), size_t(span.end - span.start));
    };
    for (size_t i = 0; i < replacement.size(); i++) {
        char c = replacement[i];
        if (c != '\\') {
            out += c;
            continue;
        }
        if (++i == replacement.size())
            return;
        c = replacement[i];
        if (c == '&') {
            insert(match.groups[0]);
        } else if (c >= '0' && c <= '9') {
            insert(match.groups[c - '0']);
        } else {
            out += '\\';
            if (c != '\\')
                out += c;
        }
    }
}

// The text behind a match stays as it was, so each further match is looked for in the original.
Value substitute(Call& call) {
    Core& core = call.ici.core();
    Value given, pattern;
    std::string_view replacement;
    call.take("oos", given, pattern, replacement);
    if (!given.is(Kind::String))
        call.bad_argument(0);
    if (!pattern.is(Kind::String) && !pattern.is(Kind::Regexp))
        call.bad_argument(1);
    const RegexpObject* regexp =
        pattern.is(Kind::Regexp) ? as<RegexpObject>(pattern) : compile_regexp(core, pattern.text());
    std::string_view text = given.text();
    bool all = call.native.variant;
    std::string out;
    size_t from = 0;
    Match found;
    bool replaced = false;
    while (match(regexp, text, from, found) && found.groups[0].end > found.groups[0].start) {
        out += text.substr(from, size_t(found.groups[0].start) - from);
        expand(out, replacement, text, found);
        from = size_t(found.groups[0].end);
        replaced = true;
        if (!all)
            break;
        core.heap.check_room(out.size());
    }
    if (!replaced)
        return given;
    return value_of(core.heap.string(out.append(text.substr(from))));
}

constexpr Native table[] = {
    {"explode", explode}, {"implode", implode},   {"smash", smash},
    {"regexp", regexp},   {"sub", substitute, 0}, {"gsub", substitute, 1},
};

} // namespace

constinit const std::span<const Native> text_functions = table;

} // namespace ici

// Writes a value as the text that data_reader.cpp makes the same value of. Albums and the summary
// of the artwork are stored like this:
//
//     [struct
//      min_app_version=[array 2,0,],
//      title="Untitled",
//     ]
//
// Keys are sorted. Those that begin or end with "_" mean something only while the program runs and
// are left out, like all that text cannot hold: NULL, functions, handles, sets. Another program may
// have written them all the same, so what was read can be cleaned.
#include "ici/library.h"
#include "ici/table.h"
#include "platform/base/text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace ici {

namespace {

bool is_written(const Entry& entry) {
    if (!entry.key.is(Kind::String))
        return false;
    const std::string_view key = string_of(entry.key)->view();
    const Kind value = entry.value.kind();
    return !key.starts_with('_') && !key.ends_with('_') &&
           (value == Kind::Int || value == Kind::Float || value == Kind::String ||
            value == Kind::Array || value == Kind::Struct || value == Kind::Memory);
}

struct Member {
    std::string_view key;
    Value value;
};

// Whether a key can stand as it is.
bool is_word(std::string_view text) {
    const auto is_letter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
    return !text.empty() && is_letter(text[0]) && std::ranges::all_of(text, [&](char c) {
        return is_letter(c) || (c >= '0' && c <= '9') || c == '_';
    });
}

constexpr char octal(int bits) {
    return char('0' + (bits & 7));
}

// The heap keeps large blocks for the next time. An album's text is written again and again, and
// fresh memory from the system takes longer than the text.
template <class T>
struct HeapMemory {
    using value_type = T;
    T* allocate(size_t count) { return static_cast<T*>(heap->allocate(count * sizeof(T))); }
    void deallocate(T* block, size_t count) { heap->release(block, count * sizeof(T)); }
    bool operator==(const HeapMemory&) const = default;

    Heap* heap;
};

class DataWriter {
public:
    DataWriter(Core& core, bool with_memory)
        : text(HeapMemory<char>{&core.heap}), with_memory_(with_memory) {}

    Value result() const { return value_of(text.get_allocator().heap->string(text)); }

    std::basic_string<char, std::char_traits<char>, HeapMemory<char>> text;

    void write(const Value& value, int depth) {
        check_data_depth(depth);
        switch (value.kind()) {
        case Kind::Int:
            return number(value.integer());
        case Kind::Float:
            // What is not finite could not be read again.
            return number(std::isfinite(value.real()) ? value.real() : 0.0,
                          std::chars_format::fixed, 6);
        case Kind::String:
            return string(value.text());
        case Kind::Array:
            return array(*array_of(value), depth);
        case Kind::Struct:
            return structure(struct_of(value)->table, depth);
        case Kind::Memory:
            if (with_memory_)
                return memory(value, depth);
            [[fallthrough]];
        default:
            text += "NULL";
        }
    }

private:
    void line(int depth) {
        text += '\n';
        text.append(size_t(depth), ' ');
    }

    template <class Number, class... Format>
    void number(Number number, Format... format) {
        char digits[400]; // The largest number has 309 before the point.
        text.append(digits, std::to_chars(digits, std::end(digits), number, format...).ptr);
    }

    // After a line feed a text goes on in a new literal.
    void string(std::string_view characters) {
        text += '"';
        for (const char c : characters) {
            const uint8_t byte = uint8_t(c);
            if (c == '\\' || c == '"')
                (text += '\\') += c;
            else if (c == '\t')
                text += "\\t";
            else if (c == '\n')
                text += "\\n\"\n\"";
            else if (byte < ' ' || byte > 127)
                text += {'\\', octal(byte >> 6), octal(byte >> 3), octal(byte)};
            else
                text += c;
        }
        text += '"';
    }

    void array(const ArrayObject& list, int depth) {
        constexpr uint32_t values_a_line = 7;
        const std::span elements(list.elements, list.count);
        const bool is_row = elements.empty() || elements[0].is_null() || elements[0].is_number() ||
                            elements[0].is(Kind::String);
        depth++;
        text += is_row ? "[array " : "[array";
        for (uint32_t i = 0; i < list.count; i++) {
            if (!is_row || (i + 1) % values_a_line == 0)
                line(depth);
            write(elements[i], depth);
            text += ',';
        }
        if (!is_row)
            line(depth - 1);
        text += ']';
    }

    // A struct with a value under "mx" is a point. Those of an edge are many and small, so each
    // stays on one line.
    void structure(const Table& table, int depth) {
        std::vector<Member> members;
        members.reserve(table.live);
        bool is_point = false;
        for (size_t position = 0; const Entry* entry = next_entry(table, position);) {
            if (is_written(*entry))
                members.push_back({string_of(entry->key)->view(), entry->value});
            is_point |= entry->key.is(Kind::String) && string_of(entry->key)->view() == "mx" &&
                        !entry->value.is_null();
        }
        std::ranges::sort(members, {}, &Member::key);
        depth++;
        text += is_point ? "[struct " : "[struct";
        for (const Member& member : members) {
            if (!is_point)
                line(depth);
            key(member.key);
            write(member.value, depth);
            text += ',';
        }
        if (!is_point)
            line(depth - 1);
        text += ']';
    }

    void key(std::string_view name) {
        if (is_word(name)) {
            text += name;
        } else {
            text += '(';
            string(name);
            text += ')';
        }
        text += '=';
    }

    // A call of the one function that data may call, on a run of literals.
    void memory(const Value& block, int depth) {
        constexpr size_t bytes_a_line = 54;
        text.append(size_t(depth), ' ') += base64_decode.name;
        line(depth);
        text += '(';
        line(depth + 1);
        text += '"';
        const size_t size = block.size();
        const auto byte = [&](size_t i) {
            return i < size ? uint32_t(block.bytes()[i * block.unit()]) : 0;
        };
        for (size_t at = 0; at < size; at += 3) {
            const uint32_t bits = byte(at) << 16 | byte(at + 1) << 8 | byte(at + 2);
            for (size_t i = 0; i < 4; i++)
                text += at + i <= size ? base64_alphabet[bits >> (18 - 6 * i) & 63] : '=';
            if ((at + 3) % bytes_a_line == 0 && at + 3 <= size) {
                text += "\\n\"";
                line(depth + 1);
                text += '"';
            }
        }
        text += "\\n\"";
        line(depth);
        text += ')';
    }

    const bool with_memory_;
};

// Makes what was read as if this program had written it, in place.
class DataCleaner {
public:
    DataCleaner(Core& core, const SetObject& exact) : core_(core), exact_(exact) {}

    Value clean(const Value& value) {
        switch (value.kind()) {
        case Kind::String:
            if (platform::IsValidUtf8(value.text()))
                return value;
            return value_of(core_.heap.string(platform::SoundText(std::string(value.text()))));
        case Kind::Array:
            begin_to_write(value);
            for (Value& element : std::span(array_of(value)->elements, value.size()))
                element = clean(element);
            return value;
        case Kind::Struct:
            begin_to_write(value);
            members(struct_of(value));
            return value;
        case Kind::Set:
            return {};
        default:
            return value;
        }
    }

private:
    void begin_to_write(const Value& container) {
        core_.check_native_stack();
        if (container.is_atomic())
            throw Error("attempt to write on constant data");
        core_.heap.kept_atoms.written(container.object());
    }

    void members(StructObject* record) {
        std::vector<Value> unwanted;
        for (size_t position = 0; Entry* entry = next_entry(record->table, position);) {
            const bool is_exact = find(exact_.table, entry->key);
            if (!is_written(*entry) || (is_exact && !entry->value.is(Kind::String)))
                unwanted.push_back(entry->key);
            else if (!is_exact)
                entry->value = clean(entry->value);
        }
        for (const Value& key : unwanted)
            remove(core_, record, key);
    }

    Core& core_;
    const SetObject& exact_;
};

} // namespace

Value clean_data(Core& core, const Value& value, const Value& exact) {
    return DataCleaner(core, *as<SetObject>(exact)).clean(value);
}

Value data_text(Core& core, const Value& value, int depth, bool with_memory) {
    DataWriter writer(core, with_memory);
    writer.write(value, depth);
    return writer.result();
}

Value data_declaration(Core& core, std::string_view name, const Value& value) {
    DataWriter writer(core, true);
    writer.text.append("auto ").append(name) += '=';
    writer.write(value, 0);
    writer.text += ";\n";
    return writer.result();
}

} // namespace ici

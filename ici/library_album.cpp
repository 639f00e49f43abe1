// What album scripts have beyond the core: sorting, whole trees of values, texts of other people.
#include "ici/library.h"
#include "ici/machine.h"
#include "ici/operators.h"
#include "ici/table.h"
#include "platform/base/text.h"

#include <algorithm>
#include <array>

namespace ici {

namespace {

// A stable merge sort that stands any compare function, also one that contradicts itself.
template <class Less>
void merge_sort(Value* first, Value* spare, size_t count, const Less& less) {
    if (count <= 8) {
        for (size_t i = 1; i < count; i++) {
            Value one = first[i];
            size_t at = i;
            for (; at > 0 && less(one, first[at - 1]); at--)
                first[at] = first[at - 1];
            first[at] = one;
        }
        return;
    }
    size_t half = count / 2;
    merge_sort(first, spare, half, less);
    merge_sort(first + half, spare, count - half, less);
    if (!less(first[half], first[half - 1]))
        return;
    std::copy(first, first + half, spare);
    size_t left = 0, right = half, to = 0;
    while (left < half && right < count)
        first[to++] = less(first[right], spare[left]) ? first[right++] : spare[left++];
    std::copy(spare + left, spare + half, first + to);
}

bool natural_less(const Value& a, const Value& b) {
    if (a.is_number() && b.is_number())
        return a.number() < b.number();
    if (a.is(Kind::String) && b.is(Kind::String))
        return a.text().compare(b.text()) < 0;
    throw Error("attempt to sort " + describe(a) + " and " + describe(b) +
                " without a compare function");
}

Value sort(Call& call) {
    Core& core = call.ici.core();
    Value array, compare;
    if (call.count() < 2)
        call.take("a", array);
    else
        call.take("ao", array, compare);
    if (array.is_atomic())
        throw Error("attempt to write on constant array");
    size_t count = array.size();
    // The compare function may touch the array: the work is done on a copy, with room to merge.
    ArrayObject* work = core.heap.array(count + count / 2 + 1);
    core.pin(work);
    std::copy_n(array_of(array)->elements, count, work->elements);
    std::fill(work->elements + count, work->elements + work->room, Value());
    work->count = work->room;
    auto sorted = [&](const auto& less) {
        merge_sort(work->elements, work->elements + count, count, less);
    };
    if (compare.is_null()) {
        sorted(natural_less);
    } else {
        Caller caller(core, compare);
        // During a merge a value can stand in neither half for a moment; this holds them all.
        ArrayObject* all = core.heap.array(count);
        core.pin(all);
        std::copy_n(work->elements, count, all->elements);
        all->count = uint32_t(count);
        sorted([&](const Value& a, const Value& b) {
            Value result = caller.call(a, b);
            if (!result.is_number())
                throw Error("compare function gave " + describe(result));
            return result.number() < 0;
        });
    }
    core.heap.kept_atoms.written(array.object());
    std::copy_n(work->elements, std::min<size_t>(count, array.size()), array_of(array)->elements);
    return array;
}

Value ticks(Call& call) {
    call.take("");
    auto passed = std::chrono::steady_clock::now() - call.ici.core().started;
    return int32_t(uint32_t(std::chrono::duration_cast<std::chrono::milliseconds>(passed).count()));
}

Value compare_without_case(Call& call) {
    call.take("ss");
    int difference = platform::CompareNoCase(call[0].text(), call[1].text());
    return difference < 0 ? -1 : difference > 0;
}

// ICI_deep_atom(value [, an earlier atom of it]): the second changes only how long it takes.
Value whole_atom(Call& call) {
    call.take(call.count() == 2 ? "oo" : "o");
    return deep_atom(call.ici.core(), call[0], call.count() == 2 ? call[1] : Value());
}
Value whole_copy(Call& call) {
    call.take("o");
    return deep_copy(call.ici.core(), call[0]);
}
Value whole_restored(Call& call) {
    call.take("o");
    return restore(call.ici.core(), call[0]);
}
Value handle_copy(Call& call) {
    call.take("h");
    return call[0].type()->deep_copy(call.ici, call[0]);
}

Value parse_data(Call& call) {
    Value source;
    call.take("o", source);
    if (source.is(Kind::String))
        source = call.ici.make_text_file(std::string(source.text()));
    else
        open_file(call, 0);
    return call.ici.run_data(source);
}

// See data_writer.cpp for these three.
Value write_data(Call& call) {
    Value value;
    int32_t depth, with_memory;
    call.take("oii", value, depth, with_memory);
    if (depth < 0)
        call.bad_argument(1);
    return data_text(call.ici.core(), value, depth, with_memory != 0);
}

Value declare_data(Call& call) {
    std::string_view name;
    Value value;
    call.take("so", name, value);
    return data_declaration(call.ici.core(), name, value);
}

Value clean(Call& call) {
    call.take("oo");
    if (!call[1].is(Kind::Set))
        call.bad_argument(1);
    return clean_data(call.ici.core(), call[0], call[1]);
}

Value decode(Call& call) {
    static constexpr auto values = [] {
        std::array<int8_t, 256> all{};
        all.fill(-1);
        for (size_t i = 0; i < 64; i++)
            all[uint8_t(base64_alphabet[i])] = int8_t(i);
        for (char blank : {' ', '\n', '\r', '\t'})
            all[uint8_t(blank)] = -2;
        all[uint8_t('=')] = -3;
        return all;
    }();
    std::string_view text;
    call.take("s", text);
    size_t letters = 0;
    bool padded = false;
    for (char c : text) {
        int value = values[uint8_t(c)];
        if (value == -1)
            throw Error("Invalid character in Base64 data");
        if (value >= 0 && padded)
            throw Error("Base64 data after = padding");
        padded |= value == -3;
        letters += value >= 0;
    }
    if (letters % 4 == 1)
        throw Error("Invalid Base64 ending, short byte");
    Value memory = call.ici.make_memory(letters * 3 / 4);
    unsigned char* to = memory.bytes().data();
    uint32_t bits = 0;
    int held = 0;
    for (char c : text) {
        int value = values[uint8_t(c)];
        if (value < 0)
            continue;
        bits = bits << 6 | uint32_t(value);
        held += 6;
        if (held >= 8) {
            held -= 8;
            *to++ = uint8_t(bits >> held);
        }
    }
    return memory;
}

constexpr Native table[] = {
    {"sort", sort},
    {"tick_count", ticks},
    {"compare_nocase", compare_without_case},
    {"ICI_deep_atom", whole_atom},
    {"ICI_deep_copy", whole_copy},
    {"restore_object_from_atomic_form", whole_restored},
    {"HandleDeepCopy", handle_copy},
    {"parse_data", parse_data},
    {"data_text", write_data},
    {"data_declaration", declare_data},
    {"clean_data", clean},
    {"BASE64_decode", decode},
};

} // namespace

constinit const std::span<const Native> album_functions = table;
constinit const Native base64_decode = {"BASE64_decode", decode};

} // namespace ici

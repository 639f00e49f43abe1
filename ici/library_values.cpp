// Making, measuring, changing and taking apart values.
#include "ici/library.h"
#include "ici/numbers.h"
#include "ici/operators.h"
#include "ici/table.h"

#include <algorithm>

namespace ici {

const Value& only(Call& call) {
    if (call.count() != 1)
        call.bad_count(1);
    return call[0];
}

namespace {

Value make_array(Call& call) {
    ArrayObject* array = call.ici.core().heap.array(call.count());
    for (const Value& value : call.arguments())
        array->elements[array->count++] = value;
    return value_of(array);
}

Value make_struct(Call& call) {
    Core& core = call.ici.core();
    size_t first = call.count() % 2;
    if (first && !call[0].is(Kind::Struct))
        call.bad_argument(0);
    StructObject* made = core.heap.structure(first ? struct_of(call[0]) : nullptr);
    for (size_t i = first; i < call.count(); i += 2)
        define(core, made, core.heap.key(call[i]), call[i + 1]);
    return value_of(made);
}

Value make_set(Call& call) {
    Core& core = call.ici.core();
    SetObject* set = core.heap.set();
    for (const Value& value : call.arguments())
        put_in_set(core, set, core.heap.key(value), 1);
    return value_of(set);
}

Value keys(Call& call) {
    Core& core = call.ici.core();
    Value structure;
    call.take("d", structure);
    ArrayObject* array = core.heap.array(structure.size());
    size_t at = 0;
    while (const Entry* entry = next_entry(struct_of(structure)->table, at))
        core.heap.append(array, entry->key);
    return value_of(array);
}

Value copy(Call& call) {
    Core& core = call.ici.core();
    const Value& value = only(call);
    switch (value.kind()) {
    case Kind::Array: {
        ArrayObject* made = core.heap.array(value.size());
        std::copy(array_of(value)->elements, array_of(value)->elements + value.size(),
                  made->elements);
        made->count = uint32_t(value.size());
        return value_of(made);
    }
    case Kind::Struct: {
        StructObject* made = core.heap.structure(struct_of(value)->super);
        copy_table(core, made->table, struct_of(value)->table);
        return value_of(made);
    }
    case Kind::Set: {
        SetObject* made = core.heap.set();
        copy_table(core, made->table, as<SetObject>(value)->table);
        return value_of(made);
    }
    default:
        return value;
    }
}

Value type_of(Call& call) {
    return call.ici.make_string(type_name(only(call)));
}
Value count(Call& call) {
    return int32_t(only(call).size());
}

Value is_atom(Call& call) {
    Value value;
    call.take("o", value);
    return value.is_atomic() ? 1 : 0;
}

Value are_same(Call& call) {
    call.take("oo");
    return same(call[0], call[1]) ? 1 : 0;
}

ArrayObject* changeable(Core& core, const Value& array, const char* action) {
    if (array.object()->has(Object::Atomic))
        throw Error(std::string("attempt to ") + action + " atomic array");
    core.heap.kept_atoms.written(array.object());
    return array_of(array);
}

Value push(Call& call) {
    if (call.count() != 2 || !call[0].is(Kind::Array)) // the usual call needs no more checks
        call.take("ao");
    Core& core = call.ici.core();
    core.heap.append(changeable(core, call[0], "push"), call[1]);
    return call[1];
}

Value pop(Call& call) {
    call.take("a");
    ArrayObject* array = changeable(call.ici.core(), call[0], "pop");
    return array->count ? array->elements[--array->count] : Value();
}

Value top(Call& call) {
    int32_t from_end = 0;
    Value array;
    if (call.count() < 2)
        call.take("a", array);
    else
        call.take("ai", array, from_end);
    int64_t at = int64_t(array.size()) - 1 + from_end;
    return from_end <= 0 && at >= 0 ? array.at(size_t(at)) : Value();
}

Value interval(Call& call) {
    Core& core = call.ici.core();
    Value whole;
    int32_t from;
    call.take("oi*", whole, from);
    if (!whole.is(Kind::String) && !whole.is(Kind::Array))
        call.bad_argument(0);
    int64_t size = int64_t(whole.size());
    int64_t length = size;
    if (call.count() > 2) {
        if (!call[2].is(Kind::Int) || call[2].integer() < 0)
            call.bad_argument(2);
        length = call[2].integer();
    }
    int64_t start = from < 0 ? std::max<int64_t>(from + size, 0) : std::min<int64_t>(from, size);
    length = std::min(length, size - start);
    if (whole.is(Kind::String))
        return value_of(core.heap.string(whole.text().substr(size_t(start), size_t(length))));
    ArrayObject* part = core.heap.array(size_t(length));
    std::copy_n(array_of(whole)->elements + start, length, part->elements);
    part->count = uint32_t(length);
    return value_of(part);
}

Value del(Call& call) {
    call.take("do");
    Core& core = call.ici.core();
    remove(core, struct_of(call[0]), core.heap.key(call[1]));
    return {};
}

Value assign_own(Call& call) {
    call.take("doo");
    Core& core = call.ici.core();
    define(core, struct_of(call[0]), core.heap.key(call[1]), call[2]);
    return call[2];
}

Value fetch_own(Call& call) {
    call.take("do");
    Entry* entry = find(struct_of(call[0])->table, call.ici.core().heap.key(call[1]));
    return entry ? entry->value : Value();
}

Value super(Call& call) {
    Value structure;
    call.take("d*", structure);
    Value old = value_of(struct_of(structure)->super);
    if (call.count() > 1) {
        if (!call[1].is(Kind::Struct) && !call[1].is_null())
            call.bad_argument(1);
        set_super(call.ici.core(), struct_of(structure),
                  call[1].is_null() ? nullptr : struct_of(call[1]));
    }
    return old;
}

Value alloc(Call& call) {
    int32_t units;
    call.take("i*", units);
    int32_t unit = 1;
    if (call.count() > 1) {
        if (!call[1].is(Kind::Int))
            call.bad_argument(1);
        unit = call[1].integer();
        if (unit != 1 && unit != 2 && unit != 4)
            call.bad_argument(1);
    }
    if (units < 0)
        throw Error("can't allocate negative space");
    return call.ici.make_memory(size_t(units), unsigned(unit));
}

constexpr Native table[] = {
    {"array", make_array}, {"struct", make_struct}, {"set", make_set}, {"keys", keys},
    {"copy", copy},        {"typeof", type_of},     {"nels", count},   {"sizeof", count},
    {"isatom", is_atom},   {"eq", are_same},        {"push", push},    {"pop", pop},
    {"top", top},          {"interval", interval},  {"del", del},      {"assign", assign_own},
    {"fetch", fetch_own},  {"super", super},        {"alloc", alloc},
};

} // namespace

constinit const std::span<const Native> value_functions = table;

} // namespace ici

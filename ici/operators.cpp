#include "ici/operators.h"

#include "ici/lexer.h"
#include "ici/numbers.h"
#include "ici/regexp.h"
#include "ici/table.h"

#include <algorithm>

namespace ici {

const char* type_name(const Value& value) {
    constexpr const char* names[] = {"NULL",   "int", "float", "string", "regexp", "array",
                                     "struct", "set", "func",  "ptr",    "mem",    "file"};
    return value.is(Kind::Handle) ? value.type()->name : names[size_t(value.kind())];
}

std::string describe(const Value& value) {
    switch (value.kind()) {
    case Kind::Int:
        return std::to_string(value.integer());
    case Kind::Float:
        return real_text(value.real());
    case Kind::String: {
        std::string_view text = value.text();
        bool fits = text.size() <= 10;
        return "\"" + std::string(text.substr(0, 10)) + (fits ? "\"" : "...\"");
    }
    case Kind::Function: {
        StringObject* name = value.is_native_function() ? as<NativeObject>(value)->name
                             : as<FunctionObject>(value)->code
                                 ? as<FunctionObject>(value)->code->name
                                 : nullptr;
        if (name && name->length)
            return std::string(name->view().substr(0, 29)) + "()";
        break;
    }
    default:
        break;
    }
    std::string name = type_name(value);
    bool vowel = std::string_view("aeiou").find(name[0]) != std::string_view::npos;
    return ((vowel ? "an " : "a ") + name).substr(0, 31);
}

bool equal(const Value& left, const Value& right) {
    if (left.is_number() && right.is_number())
        return left.is(Kind::Int) && right.is(Kind::Int) ? left.integer() == right.integer()
                                                         : left.number() == right.number();
    if (left.kind() != right.kind())
        return false;
    switch (left.kind()) {
    case Kind::Null:
        return true;
    case Kind::Array: {
        const ArrayObject *a = array_of(left), *b = array_of(right);
        return a == b || (a->count == b->count &&
                          std::equal(a->elements, a->elements + a->count, b->elements, same));
    }
    case Kind::Struct:
        return left.object() == right.object() ||
               (struct_of(left)->super == struct_of(right)->super &&
                equal_tables(struct_of(left)->table, struct_of(right)->table));
    case Kind::Set:
        return equal_tables(as<SetObject>(left)->table, as<SetObject>(right)->table);
    default:
        return same(left, right);
    }
}

Value join(Core& core, std::string_view left, std::string_view right) {
    if (left.size() + right.size() <= 40) {
        char text[40];
        if (!left.empty())
            std::memcpy(text, left.data(), left.size());
        if (!right.empty())
            std::memcpy(text + left.size(), right.data(), right.size());
        return value_of(core.heap.string({text, left.size() + right.size()}));
    }
    StringObject* whole = core.heap.new_string(left.size() + right.size());
    std::memcpy(whole->characters, left.data(), left.size());
    std::memcpy(whole->characters + left.size(), right.data(), right.size());
    return value_of(whole);
}

namespace {

Value truth(bool value) {
    return Value(value ? 1 : 0);
}

[[noreturn]] void refuse(uint8_t op, const Value& left, const Value& right) {
    throw Error("attempt to perform \"" + describe(left) + " " + BinaryOperators[op].text + " " +
                describe(right) + "\"");
}

bool ints(uint8_t op, int32_t left, int32_t right, Value& result) {
    uint32_t a = uint32_t(left), b = uint32_t(right);
    switch (op) {
    case op::Multiply:
        result = int32_t(a * b);
        return true;
    case op::Add:
        result = int32_t(a + b);
        return true;
    case op::Subtract:
        result = int32_t(a - b);
        return true;
    case op::Divide:
        if (right == 0)
            throw Error("division by 0");
        result = right == -1 ? int32_t(0 - a) : left / right;
        return true;
    case op::Modulo:
        if (right == 0)
            throw Error("modulus by 0");
        result = right == -1 ? 0 : left % right;
        return true;
    case op::ShiftRight:
        result = left >> (b & 31);
        return true;
    case op::ShiftLeft:
        result = int32_t(a << (b & 31));
        return true;
    case op::BitAnd:
        result = left & right;
        return true;
    case op::BitXor:
        result = left ^ right;
        return true;
    case op::BitOr:
        result = left | right;
        return true;
    case op::Less:
        result = truth(left < right);
        return true;
    case op::Greater:
        result = truth(left > right);
        return true;
    case op::LessEqual:
        result = truth(left <= right);
        return true;
    case op::GreaterEqual:
        result = truth(left >= right);
        return true;
    default:
        return false;
    }
}

bool numbers(uint8_t op, const Value& left, const Value& right, Value& result) {
    double a = left.number(), b = right.number();
    switch (op) {
    case op::Multiply:
        result = a * b;
        return true;
    case op::Add:
        result = a + b;
        return true;
    case op::Subtract:
        result = a - b;
        return true;
    case op::Divide:
        if (b == 0)
            throw Error(right.is(Kind::Int) ? "division by 0" : "division by 0.0");
        result = a / b;
        return true;
    case op::Less:
        result = truth(a < b);
        return true;
    case op::Greater:
        result = truth(a > b);
        return true;
    case op::LessEqual:
        result = truth(a <= b);
        return true;
    case op::GreaterEqual:
        result = truth(a >= b);
        return true;
    default:
        return false;
    }
}

bool order(uint8_t op, int difference, Value& result) {
    switch (op) {
    case op::Less:
        result = truth(difference < 0);
        return true;
    case op::Greater:
        result = truth(difference > 0);
        return true;
    case op::LessEqual:
        result = truth(difference <= 0);
        return true;
    case op::GreaterEqual:
        result = truth(difference >= 0);
        return true;
    default:
        return false;
    }
}

bool matching(Core& core, uint8_t op, std::string_view text, const RegexpObject* regexp,
              Value& result) {
    if (op < op::Match || op > op::MatchTexts)
        return false;
    Match found;
    bool matches = match(regexp, text, 0, found);
    auto group = [&](const Span& span) {
        return value_of(
            core.heap.string(text.substr(size_t(span.start), size_t(span.end - span.start))));
    };
    if (op == op::Match || op == op::NoMatch) {
        result = truth(matches == (op == op::Match));
    } else if (op == op::MatchText) {
        result = matches && found.groups[1].start >= 0 ? group(found.groups[1]) : Value();
    } else if (!matches) {
        result = Value();
    } else {
        ArrayObject* texts = core.heap.array(9);
        for (int i = 1; i < 10 && found.groups[i].start >= 0; i++)
            core.heap.append(texts, group(found.groups[i]));
        result = value_of(texts);
    }
    return true;
}

bool pointers(Core& core, uint8_t op, const Value& left, const Value& right, Value& result) {
    if (op == op::Add && (left.is(Kind::Int) || right.is(Kind::Int))) {
        auto* pointer = as<PointerObject>(left.is(Kind::Int) ? right : left);
        int32_t distance = left.is(Kind::Int) ? left.integer() : right.integer();
        if (!pointer->key.is(Kind::Int))
            return false;
        result = make_pointer(core, pointer->aggregate,
                              int32_t(uint32_t(pointer->key.integer()) + uint32_t(distance)));
        return true;
    }
    if (!left.is(Kind::Pointer) || !right.is(Kind::Pointer))
        return false;
    const Value &a = as<PointerObject>(left)->key, &b = as<PointerObject>(right)->key;
    if (!a.is(Kind::Int) || !b.is(Kind::Int))
        return false;
    if (op == op::Subtract) {
        result = int32_t(uint32_t(a.integer()) - uint32_t(b.integer()));
        return true;
    }
    return order(op, a.integer() < b.integer() ? -1 : a.integer() > b.integer(), result);
}

bool holds_all(const Table& outer, const Table& inner) {
    size_t at = 0;
    while (const Entry* entry = next_entry(inner, at))
        if (!find(outer, entry->key))
            return false;
    return true;
}

bool sets(Core& core, uint8_t op, const Value& left, const Value& right, Value& result) {
    const Table &a = as<SetObject>(left)->table, &b = as<SetObject>(right)->table;
    if (op >= op::Less && op <= op::GreaterEqual) {
        bool below = op == op::Less || op == op::LessEqual;
        bool proper = op == op::Less || op == op::Greater;
        result =
            truth((!proper || a.live != b.live) && (below ? holds_all(b, a) : holds_all(a, b)));
        return true;
    }
    if (op != op::Add && op != op::Subtract && op != op::Multiply)
        return false;
    SetObject* made = core.heap.set();
    size_t at = 0;
    while (const Entry* entry = next_entry(a, at))
        if (op == op::Add || (find(b, entry->key) != nullptr) == (op == op::Multiply))
            put(core, made->table, entry->key, Value(1));
    at = 0;
    while (const Entry* entry = op == op::Add ? next_entry(b, at) : nullptr)
        put(core, made->table, entry->key, Value(1));
    result = value_of(made);
    return true;
}

bool arrays(Core& core, uint8_t op, const Value& left, const Value& right, Value& result) {
    const ArrayObject* a = array_of(left);
    size_t from = 0;
    const ArrayObject* b = nullptr;
    if (op == op::Add && right.is(Kind::Array))
        b = array_of(right);
    else if (op == op::ShiftLeft && right.is(Kind::Int))
        from = std::min<size_t>(a->count, size_t(std::max(right.integer(), 0)));
    else
        return false;
    ArrayObject* made = core.heap.array(a->count - from + (b ? b->count : 0));
    auto copy = [&](const Value* elements, size_t count) {
        std::copy(elements, elements + count, made->elements + made->count);
        made->count += uint32_t(count);
    };
    copy(a->elements + from, a->count - from);
    if (b)
        copy(b->elements, b->count);
    result = value_of(made);
    return true;
}

Value joined_structs(Core& core, const StructObject* left, const StructObject* right) {
    StructObject* made = core.heap.structure(left->super);
    copy_table(core, made->table, left->table);
    size_t at = 0;
    while (const Entry* entry = next_entry(right->table, at))
        put(core, made->table, entry->key, entry->value);
    return value_of(made);
}

} // namespace

Value binary(Core& core, uint8_t written, const Value& left, const Value& right) {
    uint8_t op = plain_operator(written);
    Kind a = left.kind(), b = right.kind();
    Value result;
    bool done = false;
    if (a == Kind::Handle || b == Kind::Handle) {
        PinScope pins(core);
        for (const Type* type : {left.type(), right.type()})
            if (type && !done)
                done = type->binary(core.face, Operator(op), left, right, result);
    } else if (op == op::Equal || op == op::NotEqual)
        done = false;
    else if (a == Kind::Int && b == Kind::Int)
        done = ints(op, left.integer(), right.integer(), result);
    else if (left.is_number() && right.is_number())
        done = numbers(op, left, right, result);
    else if (a == Kind::String && b == Kind::String)
        done = op == op::Add ? (result = join(core, left.text(), right.text()), true)
                             : order(op, left.text().compare(right.text()), result);
    else if (a == Kind::String && b == Kind::Regexp)
        done = matching(core, op, left.text(), as<RegexpObject>(right), result);
    else if (a == Kind::Regexp && b == Kind::String)
        done = matching(core, op, right.text(), as<RegexpObject>(left), result);
    else if (a == Kind::Pointer || b == Kind::Pointer)
        done = pointers(core, op, left, right, result);
    else if (a == Kind::Array)
        done = arrays(core, op, left, right, result);
    else if (a == Kind::Set && b == Kind::Set)
        done = sets(core, op, left, right, result);
    else if (a == Kind::Struct && b == Kind::Struct && op == op::Add)
        return joined_structs(core, struct_of(left), struct_of(right));
    if (done)
        return result;
    if (op == op::Equal || op == op::NotEqual)
        return truth(equal(left, right) == (op == op::Equal));
    refuse(written, left, right);
}

static Value refuse_unary(const char* op, const Value& value) {
    throw Error("attempt to perform \"" + std::string(op) + " " + type_name(value) + "\"");
}

Value negate(Core&, const Value& value) {
    if (value.is(Kind::Int))
        return int32_t(0 - uint32_t(value.integer()));
    return value.is(Kind::Float) ? Value(-value.real()) : refuse_unary("-", value);
}

Value complement(Core&, const Value& value) {
    return value.is(Kind::Int) ? Value(~value.integer()) : refuse_unary("~", value);
}

Value make_pointer(Core& core, const Value& aggregate, const Value& key) {
    auto* pointer = core.heap.make<PointerObject>(Kind::Pointer);
    pointer->aggregate = aggregate;
    pointer->key = core.heap.key(key);
    return value_of(core.heap.atom(pointer));
}

const PointerObject* need_pointer(Core&, const Value& value) {
    if (!value.is(Kind::Pointer))
        throw Error("pointer required, but " + describe(value) + " given");
    return as<PointerObject>(value);
}

// Where a key leads that is applied to a pointer: its own element for 0, its neighbours else.
static bool pointed(const PointerObject* pointer, const Value& key, Value& place) {
    if (!key.is(Kind::Int))
        return false;
    if (key.integer() == 0) {
        place = pointer->key;
        return true;
    }
    if (!pointer->key.is(Kind::Int))
        return false;
    place = int32_t(uint32_t(pointer->key.integer()) + uint32_t(key.integer()));
    return true;
}

static Value function_part(Core& core, const Value& function, const Value& key) {
    if (!key.is(Kind::String))
        return {};
    std::string_view part = key.text();
    if (function.is_native_function())
        return part == "name" ? value_of(as<NativeObject>(function)->name) : Value();
    const Code* code = as<FunctionObject>(function)->code;
    if (!code)
        return {};
    if (part == "autos") {
        StructObject* autos = core.heap.structure(as<FunctionObject>(function)->statics);
        for (uint32_t i = 0; i < code->slots; i++)
            put(core, autos->table, code->slot_names[i], code->slot_values[i]);
        return value_of(core.heap.atom(autos));
    }
    if (part == "args") {
        ArrayObject* names = core.heap.array(code->parameters);
        for (uint32_t i = 0; i < code->parameters; i++)
            core.heap.append(names, code->slot_names[i]);
        return value_of(core.heap.atom(names));
    }
    return {};
}

static uint32_t unit_at(const MemoryObject* memory, size_t index) {
    uint32_t value = 0;
    std::memcpy(&value, memory->base + index * memory->unit, memory->unit);
    return value;
}

Value fetch(Core& core, const Value& aggregate, const Value& given) {
    Value key = core.heap.key(given);
    bool whole = key.is(Kind::Int);
    switch (aggregate.kind()) {
    case Kind::Struct: {
        StructObject* holder = struct_of(aggregate);
        Entry* entry = find_in_chain(holder, key);
        return entry ? entry->value : Value();
    }
    case Kind::Array:
        if (!whole)
            break;
        return uint32_t(key.integer()) < array_of(aggregate)->count
                   ? array_of(aggregate)->elements[key.integer()]
                   : Value();
    case Kind::String:
        if (!whole)
            break;
        return value_of(uint32_t(key.integer()) < string_of(aggregate)->length
                            ? core.letters[uint8_t(aggregate.text()[size_t(key.integer())])]
                            : core.empty);
    case Kind::Set:
        return find(as<SetObject>(aggregate)->table, key) ? Value(1) : Value();
    case Kind::Function:
        return function_part(core, aggregate, key);
    case Kind::Memory: {
        auto* memory = as<MemoryObject>(aggregate);
        if (!whole)
            break;
        if (key.integer() < 0 || size_t(key.integer()) >= memory->count)
            return {};
        return int32_t(unit_at(memory, size_t(key.integer())));
    }
    case Kind::Pointer: {
        Value place;
        if (pointed(as<PointerObject>(aggregate), key, place)) {
            core.check_native_stack();
            return fetch(core, as<PointerObject>(aggregate)->aggregate, place);
        }
        break;
    }
    case Kind::Handle: {
        Value result;
        PinScope pins(core);
        if (aggregate.type()->fetch(core.face, as<HandleObject>(aggregate)->native, key, result))
            return result;
        break;
    }
    default:
        break;
    }
    throw Error("attempt to read " + describe(aggregate) + " keyed by " + describe(key));
}

static void assign_element(Core& core, ArrayObject* array, int32_t index, const Value& value) {
    if (array->has(Object::Atomic))
        throw Error("attempt to write on constant array");
    if (index < 0)
        throw Error("attempt to write at array index " + std::to_string(index) + "\n");
    core.heap.kept_atoms.written(array);
    if (uint32_t(index) >= array->count) {
        core.heap.reserve(array, size_t(index) - array->count + 1);
        while (array->count <= uint32_t(index))
            array->elements[array->count++] = Value();
    }
    array->elements[index] = value;
}

void assign(Core& core, const Value& aggregate, const Value& given, Value value) {
    Value key = core.heap.key(given);
    bool whole = key.is(Kind::Int);
    switch (aggregate.kind()) {
    case Kind::Struct:
        return assign(core, struct_of(aggregate), key, value);
    case Kind::Array:
        if (!whole)
            break;
        return assign_element(core, array_of(aggregate), key.integer(), value);
    case Kind::Set:
        return put_in_set(core, as<SetObject>(aggregate), key, value);
    case Kind::Memory: {
        auto* memory = as<MemoryObject>(aggregate);
        if (!whole || !value.is(Kind::Int))
            break;
        if (key.integer() < 0 || size_t(key.integer()) >= memory->count)
            throw Error("attempt to write at mem index " + std::to_string(key.integer()) + "\n");
        uint32_t bits = uint32_t(value.integer());
        std::memcpy(memory->base + size_t(key.integer()) * memory->unit, &bits, memory->unit);
        return;
    }
    case Kind::Pointer: {
        Value place;
        if (pointed(as<PointerObject>(aggregate), key, place)) {
            core.check_native_stack();
            return assign(core, as<PointerObject>(aggregate)->aggregate, place, value);
        }
        break;
    }
    case Kind::Handle: {
        PinScope pins(core);
        if (aggregate.type()->assign(core.face, as<HandleObject>(aggregate)->native, key, value))
            return;
        break;
    }
    default:
        break;
    }
    throw Error("attempt to set " + describe(aggregate) + " keyed by " + describe(key) + " to " +
                describe(value));
}

Value atom(Core& core, const Value& value) {
    if (value.is_atomic())
        return value;
    Object* copy = nullptr;
    if (value.is(Kind::Array)) {
        ArrayObject *from = array_of(value), *array = core.heap.array(from->count);
        std::copy(from->elements, from->elements + from->count, array->elements);
        array->count = from->count;
        copy = array;
    } else if (value.is(Kind::Struct)) {
        StructObject* structure = core.heap.structure(struct_of(value)->super);
        copy_table(core, structure->table, struct_of(value)->table);
        copy = structure;
    } else {
        SetObject* set = core.heap.set();
        copy_table(core, set->table, as<SetObject>(value)->table);
        copy = set;
    }
    return value_of(core.heap.atom(copy));
}

} // namespace ici

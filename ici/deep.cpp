// Whole trees of values at once: copies, and the atomic form that undo and change tests compare.
#include "ici/library.h"
#include "ici/operators.h"
#include "ici/table.h"

#include <unordered_map>

namespace ici {

namespace {

[[noreturn]] void unknown(const char* message, const Value& value) {
    throw Error(message + std::string(type_name(value)));
}

bool begins_with_underscore(const Value& key) {
    return key.is(Kind::String) && string_of(key)->characters[0] == '_';
}

class DeepAtom {
public:
    explicit DeepAtom(Core& core)
        : core_(core), unstored_(core.heap.key(value_of(core.heap.string("_dont_store_in_undo")))) {
    }

    // `like` is an atom that the result is expected to resemble. What equals it is found without
    // making anything, so a large tree that has hardly changed costs one walk.
    Value make(const Value& value, const Value& like = {}) {
        if (value.is_atomic())
            return value;
        core_.check_native_stack();
        switch (value.kind()) {
        case Kind::Struct:
            return structure(struct_of(value), like);
        case Kind::Array:
            return array(array_of(value), like);
        default:
            return set(as<SetObject>(value));
        }
    }

private:
    Value structure(const StructObject* from, const Value& like) {
        bool alike = like.is(Kind::Struct) && like.is_atomic() && !struct_of(like)->super;
        const Table* old = alike ? &struct_of(like)->table : nullptr;
        size_t first = parts_.size(), at = 0;
        while (const Entry* entry = next_entry(from->table, at)) {
            if (begins_with_underscore(entry->key))
                continue;
            const Entry* before = old ? find(*old, entry->key) : nullptr;
            Value part = make(entry->value, before ? before->value : Value());
            alike = alike && before && identical(part, before->value);
            parts_.push_back(entry->key);
            parts_.push_back(part);
        }
        Value result = like;
        if (!alike || parts_.size() - first != 2 * like.size()) {
            StructObject* made = core_.heap.structure();
            for (size_t i = first; i < parts_.size(); i += 2)
                put(core_, made->table, parts_[i], parts_[i + 1]);
            result = value_of(core_.heap.atom(made));
        }
        parts_.resize(first);
        return result;
    }
    Value array(const ArrayObject* from, const Value& like) {
        bool alike = like.is(Kind::Array) && like.is_atomic();
        size_t old_count = alike ? like.size() : 0, first = parts_.size();
        for (uint32_t i = 0; i < from->count; i++) {
            if (is_unstored(from->elements[i]))
                continue;
            size_t place = parts_.size() - first;
            Value before = place < old_count ? like.at(place) : Value();
            Value part = make(from->elements[i], before);
            alike = alike && identical(part, before);
            parts_.push_back(part);
        }
        Value result = like;
        if (!alike || parts_.size() - first != old_count) {
            ArrayObject* made = core_.heap.array(parts_.size() - first);
            for (size_t i = first; i < parts_.size(); i++)
                core_.heap.append(made, parts_[i]);
            result = value_of(core_.heap.atom(made));
        }
        parts_.resize(first);
        return result;
    }
    Value set(const SetObject* from) {
        SetObject* made = core_.heap.set();
        size_t at = 0;
        while (const Entry* entry = next_entry(from->table, at))
            put(core_, made->table, make(entry->key), Value(1));
        return value_of(core_.heap.atom(made));
    }
    bool is_unstored(const Value& value) {
        if (!value.is(Kind::Struct))
            return false;
        StructObject* holder = struct_of(value);
        Entry* entry = find_in_chain(holder, unstored_);
        return entry && entry->value.is_true();
    }

    Core& core_;
    Value unstored_;
    std::vector<Value> parts_; // Of the containers that are being made, the innermost last.
};

class DeepCopy {
public:
    explicit DeepCopy(Core& core) : core_(core) {}

    // Containers are filled after they were made, so that every reference to one shares its copy.
    Value make(const Value& value) {
        Value copy = copy_of(value);
        while (!unfilled_.empty()) {
            auto [from, to] = unfilled_.back();
            unfilled_.pop_back();
            fill(from, to);
        }
        return copy;
    }

private:
    Value copy_of(const Value& value) {
        if (value.is_atomic() && !value.is(Kind::Handle))
            return value;
        auto [place, is_new] = copies_.try_emplace(value.object());
        if (!is_new)
            return place->second;
        Value copy;
        switch (value.kind()) {
        case Kind::Handle:
            copy = value.type()->deep_copy(core_.face, value);
            core_.pin(copy);
            copies_[value.object()] = copy;
            return copy;
        case Kind::Struct:
            copy = value_of(core_.heap.structure(struct_of(value)->super));
            break;
        case Kind::Array:
            copy = value_of(core_.heap.array(value.size()));
            break;
        case Kind::Set:
            copy = value_of(core_.heap.set());
            break;
        default:
            unknown("ICI_deep_copy: unknown type, ", value);
        }
        place->second = core_.pin(copy);
        unfilled_.push_back({value, copy});
        return copy;
    }

    void fill(const Value& from, const Value& to) {
        if (from.is(Kind::Array)) {
            for (uint32_t i = 0; i < array_of(from)->count; i++)
                core_.heap.append(array_of(to), copy_of(array_of(from)->elements[i]));
            return;
        }
        bool is_set = from.is(Kind::Set);
        const Table& table = is_set ? as<SetObject>(from)->table : struct_of(from)->table;
        Table& copy = is_set ? as<SetObject>(to)->table : struct_of(to)->table;
        size_t at = 0;
        while (const Entry* entry = next_entry(table, at))
            put(core_, copy, copy_of(entry->key), copy_of(entry->value));
    }

    Core& core_;
    std::unordered_map<Object*, Value> copies_;
    std::vector<std::pair<Value, Value>> unfilled_;
};

} // namespace

Value deep_atom(Core& core, const Value& value, const Value& like) {
    return DeepAtom(core).make(value, like);
}
Value deep_copy(Core& core, const Value& value) {
    return DeepCopy(core).make(value);
}

Value restore(Core& core, const Value& value) {
    core.check_native_stack();
    switch (value.kind()) {
    case Kind::Struct: {
        StructObject* made = core.heap.structure();
        size_t at = 0;
        while (const Entry* entry = next_entry(struct_of(value)->table, at))
            put(core, made->table, entry->key, restore(core, entry->value));
        return value_of(made);
    }
    case Kind::Set: {
        SetObject* made = core.heap.set();
        size_t at = 0;
        while (const Entry* entry = next_entry(as<SetObject>(value)->table, at))
            put(core, made->table, restore(core, entry->key), Value(1));
        return value_of(made);
    }
    case Kind::Array: {
        ArrayObject* made = core.heap.array(value.size());
        for (uint32_t i = 0; i < array_of(value)->count; i++)
            core.heap.append(made, restore(core, array_of(value)->elements[i]));
        return value_of(made);
    }
    case Kind::Null:
    case Kind::Int:
    case Kind::Float:
    case Kind::String:
    case Kind::Memory:
    case Kind::Handle:
        return value;
    default:
        unknown("Unknown type: ", value);
    }
}

} // namespace ici

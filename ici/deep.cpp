// Whole trees of values at once: copies, and the atomic form that undo and change tests compare.
#include "ici/library.h"
#include "ici/operators.h"
#include "ici/table.h"

#include <algorithm>
#include <span>
#include <unordered_map>
#include <utility>

namespace ici {

namespace {

[[noreturn]] void unknown(const char* message, const Value& value) {
    throw Error(message + std::string(type_name(value)));
}

bool begins_with_underscore(const Value& key) {
    return key.is(Kind::String) && string_of(key)->characters[0] == '_';
}

bool is_container(const Value& value) {
    return value.is(Kind::Struct) || value.is(Kind::Array) || value.is(Kind::Set);
}

// A large tree does not fit the processor's caches, and a walk that waits for each part in turn
// spends most of its time waiting. So parts are asked for ahead: first the head, then the contents.
void prefetch_head(const Value& value) {
    if (value.kind() >= Kind::String)
        __builtin_prefetch(value.object());
}

void prefetch_contents(const Value& value) {
    constexpr size_t EntriesPerLine = 64 / sizeof(Entry), MostEntries = 40;
    if (value.is(Kind::Array)) {
        __builtin_prefetch(array_of(value)->elements);
    } else if (value.is(Kind::Struct)) {
        const Table& table = struct_of(value)->table;
        __builtin_prefetch(table.index);
        for (size_t i = 0; i < std::min<size_t>(table.used, MostEntries); i += EntriesPerLine)
            __builtin_prefetch(&table.entries[i]);
    }
}

// Keys mostly stand in the same order in both tables; `next` follows them.
const Entry* find_in_order(const Table& table, const Value& key, uint32_t& next) {
    const bool is_next = next < table.used && identical(table.entries[next].key, key);
    const Entry* entry = is_next ? &table.entries[next] : find(table, key);
    if (entry)
        next = uint32_t(entry - table.entries) + 1;
    return entry;
}

class DeepAtom {
public:
    explicit DeepAtom(Core& core)
        : core_(core), unstored_(core.heap.key(value_of(core.heap.string("_dont_store_in_undo")))) {
    }

    // `like` is an atom that the result is expected to resemble. What equals it is found without
    // making anything, so a large tree that has hardly changed costs one walk.
    Value make(const Value& value, const Value& like = {}) {
        if (!is_container(value)) // Equal long strings may be two objects.
            return identical(value, like) || !same(value, like) ? value : like;
        if (value.object()->has(Object::Atomic))
            return value;
        if (Object* atom = core_.heap.kept_atoms.find(value.object(), holder_))
            return value_of(atom);
        core_.check_native_stack();
        return make_and_keep(value, like);
    }

private:
    Value make_and_keep(const Value& value, const Value& like) {
        KeptAtoms& kept_atoms = core_.heap.kept_atoms;
        const size_t untold = untold_;
        const KeptAtoms::Place place = kept_atoms.begin(value.object(), holder_);
        const KeptAtoms::Place outer = std::exchange(holder_, place);
        const Value atom = value.is(Kind::Struct)  ? structure(struct_of(value), like)
                           : value.is(Kind::Array) ? array(array_of(value), like)
                                                   : set(as<SetObject>(value));
        holder_ = outer;
        if (untold == untold_)
            kept_atoms.keep(place, atom.object());
        else
            kept_atoms.forget(value.object());
        return atom;
    }

    struct Part {
        const Entry* entry; // Where it stands, when that is in a struct.
        Value value;
        Value before; // What the likeness has in its place.
    };

    // Turns the parts from `first` on into atoms. True when each is what it was before.
    bool make_parts(size_t first) {
        const size_t end = parts_.size();
        for (const Part& part : std::span(parts_).subspan(first)) {
            prefetch_contents(part.value);
            prefetch_contents(part.before);
        }
        bool alike = true;
        for (size_t i = first; i < end; i++) {
            const Part part = parts_[i]; // The list grows meanwhile.
            const Value made = make(part.value, part.before);
            parts_[i].value = made;
            alike = alike && identical(made, part.before);
        }
        return alike;
    }

    // Only the values that are not the likeness's very own become parts.
    Value structure(const StructObject* from, const Value& like) {
        untold_ += from->has(Object::Watched);
        bool alike = like.is(Kind::Struct) && like.is_atomic() && !struct_of(like)->super;
        const Table* old = alike ? &struct_of(like)->table : nullptr;
        const size_t first = parts_.size();
        uint32_t count = 0, next_old = 0;
        for (size_t at = 0; const Entry* entry = next_entry(from->table, at);) {
            if (begins_with_underscore(entry->key))
                continue;
            count++;
            const Entry* before = old ? find_in_order(*old, entry->key, next_old) : nullptr;
            alike = alike && before;
            if (before && identical(entry->value, before->value))
                continue;
            parts_.push_back({entry, entry->value, before ? before->value : Value()});
            prefetch_head(parts_.back().value);
            prefetch_head(parts_.back().before);
        }
        alike = make_parts(first) && alike && count == old->live;
        const Value result = alike ? like : new_structure(from, first);
        parts_.resize(first);
        return result;
    }
    Value new_structure(const StructObject* from, size_t part) {
        StructObject* made = core_.heap.structure();
        for (size_t at = 0; const Entry* entry = next_entry(from->table, at);) {
            const bool is_part = part < parts_.size() && parts_[part].entry == entry;
            if (!begins_with_underscore(entry->key))
                put(core_, made->table, entry->key, is_part ? parts_[part++].value : entry->value);
        }
        return value_of(core_.heap.atom(made));
    }
    Value array(const ArrayObject* from, const Value& like) {
        bool alike = like.is(Kind::Array) && like.is_atomic();
        const size_t old_count = alike ? array_of(like)->count : 0, first = parts_.size();
        const auto living = [&](size_t i) { return i < from->count ? from->elements[i] : Value(); };
        const auto old = [&](size_t i) {
            return i < old_count ? array_of(like)->elements[i] : Value();
        };
        for (size_t i = 0; i < from->count; i++) {
            const size_t place = parts_.size() - first;
            prefetch_head(living(i + 2));
            prefetch_head(old(place + 2));
            prefetch_contents(living(i + 1));
            prefetch_contents(old(place + 1));
            if (is_unstored(living(i))) {
                untold_++;
                continue;
            }
            const Value made = make(living(i), old(place));
            alike = alike && identical(made, old(place));
            parts_.push_back({nullptr, made, {}});
        }
        Value result = like;
        if (!alike || parts_.size() - first != old_count) {
            ArrayObject* made = core_.heap.array(parts_.size() - first);
            for (size_t i = first; i < parts_.size(); i++)
                core_.heap.append(made, parts_[i].value);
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
    std::vector<Part> parts_; // Of the containers that are being made, the innermost last.
    KeptAtoms::Place holder_ = KeptAtoms::Nowhere; // The innermost of them.
    size_t untold_ = 0; // Parts that can change the result without a word to `KeptAtoms`.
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

#include "ici/table.h"

namespace ici {

namespace {

constexpr uint32_t WithoutIndex = 8;

void build_index(Heap& heap, Table& table) {
    if (table.room <= WithoutIndex)
        return;
    uint32_t size = 32;
    while (size < table.room * 2)
        size *= 2;
    table.index = static_cast<uint32_t*>(heap.allocate(size * sizeof(uint32_t)));
    std::memset(table.index, 0, size * sizeof(uint32_t));
    table.index_mask = size - 1;
}

void add_to_index(Table& table, uint32_t entry) {
    uint32_t at = hash_value(table.entries[entry].key) & table.index_mask;
    while (table.index[at])
        at = (at + 1) & table.index_mask;
    table.index[at] = entry + 1;
}

// Moves the entries to new room, closing the gaps of removed ones.
void rebuild(Heap& heap, Table& table, uint32_t room) {
    Table old = table;
    auto* entries = static_cast<Entry*>(heap.allocate(room * sizeof(Entry)));
    Table grown = {entries, nullptr, 0, old.live, room, 0};
    try {
        build_index(heap, grown);
    } catch (...) {
        heap.release(entries, room * sizeof(Entry));
        throw;
    }
    size_t at = 0;
    while (Entry* entry = next_entry(old, at)) {
        grown.entries[grown.used] = *entry;
        if (grown.index)
            add_to_index(grown, grown.used);
        grown.used++;
    }
    table = grown;
    free_table(heap, old);
}

} // namespace

void free_table(Heap& heap, Table& table) {
    heap.release(table.entries, table.room * sizeof(Entry));
    if (table.index)
        heap.release(table.index, (size_t(table.index_mask) + 1) * sizeof(uint32_t));
    table = {};
}

Entry* find_slowly(const Table& table, const Value& key) {
    Entry* found = nullptr;
    if (!table.index) {
        for (uint32_t i = 0; i < table.used && !found; i++)
            if (identical(table.entries[i].key, key))
                found = &table.entries[i];
    } else {
        uint32_t at = hash_value(key) & table.index_mask;
        for (; table.index[at] && !found; at = (at + 1) & table.index_mask)
            if (Entry* entry = &table.entries[table.index[at] - 1]; identical(entry->key, key))
                found = entry;
    }
    if (found && key.kind() >= Kind::String)
        key.object()->hint = uint16_t(found - table.entries);
    return found;
}

void put(Core& core, Table& table, Value key, Value value) {
    if (Entry* entry = find(table, key)) {
        entry->value = value;
        return;
    }
    if (table.used == table.room) {
        if (table.live > uint32_t(INT32_MAX) / 64)
            throw Error("ran out of memory");
        rebuild(core.heap, table,
                std::max<uint32_t>(4, table.live + table.live / 2 >= table.room ? table.room * 2
                                                                                : table.room));
    }
    table.entries[table.used] = {key, value};
    if (table.index)
        add_to_index(table, table.used);
    table.used++;
    table.live++;
}

bool take_out(Table& table, const Value& key) {
    Entry* entry = find(table, key);
    if (!entry)
        return false;
    // The index still leads here, where no key matches any more.
    *entry = {Value(Removed, nullptr), Value()};
    table.live--;
    return true;
}

void copy_table(Core& core, Table& to, const Table& from) {
    if (from.live)
        rebuild(core.heap, to, std::max<uint32_t>(4, from.live));
    size_t at = 0;
    while (Entry* entry = next_entry(from, at)) {
        to.entries[to.used] = *entry;
        if (to.index)
            add_to_index(to, to.used);
        to.used++;
        to.live++;
    }
}

bool equal_tables(const Table& a, const Table& b) {
    if (a.live != b.live)
        return false;
    size_t at = 0;
    while (const Entry* entry = next_entry(a, at)) {
        const Entry* other = find(b, entry->key);
        if (!other || !same(entry->value, other->value))
            return false;
    }
    return true;
}

static void changed_shape(Core& core, const StructObject* structure) {
    if (structure->has(Object::Watched))
        core.version++;
}

static void begin_to_write(Core& core, StructObject* structure) {
    if (structure->has(Object::Atomic))
        throw Error("attempt to write on constant struct");
    core.heap.kept_atoms.written(structure);
}

void define(Core& core, StructObject* structure, Value key, Value value) {
    begin_to_write(core, structure);
    uint32_t live = structure->table.live;
    put(core, structure->table, key, value);
    if (structure->table.live != live)
        changed_shape(core, structure);
}

void remove(Core& core, StructObject* structure, const Value& key) {
    begin_to_write(core, structure);
    if (take_out(structure->table, key))
        changed_shape(core, structure);
}

void assign(Core& core, StructObject* structure, Value key, Value value) {
    if (structure->has(Object::Atomic))
        throw Error("attempt to write on constant struct");
    for (StructObject* holder = structure; holder; holder = holder->super)
        if (!holder->has(Object::Atomic))
            if (Entry* entry = find(holder->table, key)) {
                core.heap.kept_atoms.written(holder);
                entry->value = value;
                return;
            }
    define(core, structure, key, value);
}

void set_super(Core& core, StructObject* structure, StructObject* super) {
    if (structure->has(Object::Atomic))
        throw Error("attempt to set super of an atomic struct");
    for (StructObject* one = super; one; one = one->super)
        if (one == structure)
            throw Error("cycle in structure super chain");
    core.heap.kept_atoms.written(structure);
    structure->super = super;
    core.version++;
}

void put_in_set(Core& core, SetObject* set, Value key, const Value& value) {
    if (set->has(Object::Atomic))
        throw Error("attempt to modify an atomic set");
    core.heap.kept_atoms.written(set);
    if (value.is_true())
        put(core, set->table, key, Value(1));
    else
        take_out(set->table, key);
}

} // namespace ici

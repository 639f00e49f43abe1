// Structs and sets: finding, adding and removing keys, and the rules of supers. Keys must come from
// Heap::key.
#pragma once

#include "ici/core.h"

namespace ici {

Entry* find_slowly(const Table& table, const Value& key);

inline Entry* find(const Table& table, const Value& key) {
    // The same key tends to stand at the same place in many structs.
    if (key.kind() >= Kind::String) {
        uint32_t hint = key.object()->hint;
        if (hint < table.used && identical(table.entries[hint].key, key))
            return &table.entries[hint];
        if (!table.index) { // few entries
            for (uint32_t i = 0; i < table.used; i++)
                if (identical(table.entries[i].key, key)) {
                    key.object()->hint = uint16_t(i);
                    return &table.entries[i];
                }
            return nullptr;
        }
    }
    return find_slowly(table, key);
}

// Finds a key in a struct or the nearest super that has it; `holder` tells which.
inline Entry* find_in_chain(StructObject*& holder, const Value& key) {
    for (; holder; holder = holder->super)
        if (Entry* entry = find(holder->table, key))
            return entry;
    return nullptr;
}

// Values come as copies here and below: the originals may stand in what is about to move.
void put(Core& core, Table& table, Value key, Value value);
bool take_out(Table& table, const Value& key);
void copy_table(Core& core, Table& to, const Table& from);
void free_table(Heap& heap, Table& table);
bool equal_tables(const Table& a, const Table& b); // whatever the order

// In the struct itself, whatever its supers hold.
void define(Core& core, StructObject* structure, Value key, Value value);
void remove(Core& core, StructObject* structure, const Value& key);
// With the rules of the language: a super that is not atomic and holds the key is changed instead.
void assign(Core& core, StructObject* structure, Value key, Value value);
void set_super(Core& core, StructObject* structure, StructObject* super);
void put_in_set(Core& core, SetObject* set, Value key, const Value& value);

// The next entry at or behind a position; none at the end.
inline Entry* next_entry(const Table& table, size_t& position) {
    while (position < table.used) {
        Entry* entry = &table.entries[position++];
        if (!entry->key.is(Removed))
            return entry;
    }
    return nullptr;
}

} // namespace ici

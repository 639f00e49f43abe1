// The objects behind values. Every object starts with the same 16 bytes; the collector finds all of
// them through `next`. Strings of up to 40 characters, and every string used as a key, exist once
// for each content and are compared by address.
#pragma once

#include "ici/ici.h"

#include <cstring>

namespace ici {

struct Code;
struct Pattern;

struct Object {
    enum Flag : uint8_t {
        Marked = 1,    // reached by the running collection
        Atomic = 2,    // can never change; equal contents are one object
        Interned = 4,  // a string in the string table
        Watched = 8,   // a struct that look-ups of names have passed through
        IsNative = 16, // a function of the host
        Keyword = 32,  // a word that begins statements and literals
        Operator = 64, // a word that is an operator when compositing is on
        Kept = 128,    // an array, struct or set whose atom is kept (kept_atoms.h)
    };
    Object* next;
    Kind kind;
    uint8_t flags;
    uint16_t hint; // of a key: the place where it was last found in a struct
    uint32_t hash; // of an interned string or an atom; where `Kept`, the place there
    bool has(Flag flag) const { return flags & flag; }
};

struct StringObject : Object {
    uint32_t length;
    char characters[1]; // `length` of them and a zero byte
    std::string_view view() const { return {characters, length}; }
    static size_t size_for(size_t length) { return sizeof(Object) + sizeof(uint32_t) + length + 1; }
};

struct ArrayObject : Object {
    Value* elements;
    uint32_t count;
    uint32_t room;
};

constexpr Kind Removed = Kind(255);

struct Entry {
    Value key; // of kind `Removed` where an entry was taken out
    Value value;
};

// Entries in the order they were added, with an index over them once there are more than eight.
struct Table {
    Entry* entries;
    uint32_t* index; // of entry number + 1, 0 for a free place
    uint32_t used;   // entries, removed ones included
    uint32_t live;
    uint32_t room;
    uint32_t index_mask;
};

struct StructObject : Object {
    Table table;
    StructObject* super;
};

struct SetObject : Object {
    Table table; // the values are unused
};

struct FunctionObject : Object {
    Code* code;
    StructObject* statics; // where names that the function does not have itself are looked up
};

struct NativeObject : Object {
    Native native;
    StringObject* name;
};

struct PointerObject : Object {
    Value aggregate;
    Value key;
};

struct MemoryObject : Object {
    unsigned char* base;
    size_t count;
    uint32_t unit;
    void (*release)(void*);
    bool owned; // the bytes belong to the heap of the interpreter
};

struct RegexpObject : Object {
    Pattern* pattern;
};

struct FileObject : Object {
    File* file;
};

struct HandleObject : Object {
    const Type* type;
    void* native;
    uint32_t serial;
};

template <class T>
T* as(const Value& value) {
    return static_cast<T*>(value.object());
}
inline StringObject* string_of(const Value& value) {
    return as<StringObject>(value);
}
inline ArrayObject* array_of(const Value& value) {
    return as<ArrayObject>(value);
}
inline StructObject* struct_of(const Value& value) {
    return as<StructObject>(value);
}
inline Value value_of(Object* object) {
    return object ? Value(object->kind, object) : Value();
}

// Equal in kind and bits: identity for everything but long strings outside the string table.
inline bool identical(const Value& a, const Value& b) {
    return a.bits() == b.bits() && a.kind() == b.kind();
}

inline uint32_t hash_bytes(const char* bytes, size_t size) {
    constexpr uint64_t mix = 0x9E3779B97F4A7C15u;
    uint64_t hash = size * mix;
    for (; size >= 8; size -= 8, bytes += 8) {
        uint64_t word;
        std::memcpy(&word, bytes, 8);
        hash = (hash ^ word) * mix;
        hash ^= hash >> 32;
    }
    uint64_t word = 0;
    std::memcpy(&word, bytes, size);
    hash = (hash ^ word) * mix;
    return uint32_t(hash >> 32);
}

inline uint32_t hash_value(const Value& value) {
    if (value.is(Kind::String))
        return value.object()->hash;
    uint64_t bits = (value.bits() ^ (uint64_t(value.kind()) << 56)) * 0x9E3779B97F4A7C15u;
    return uint32_t(bits >> 32);
}

} // namespace ici

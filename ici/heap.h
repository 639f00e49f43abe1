// Memory of one interpreter: blocks by size, the strings and atoms that exist once, and the
// mark-and-sweep collector. A collection happens only between two instructions of a script or when
// somebody calls collect(), so what native code is building is safe until it runs a script.
#pragma once

#include "ici/kept_atoms.h"

#include <bit>
#include <unordered_map>
#include <vector>

namespace ici {

using Core = Interpreter::Core;

class Heap {
public:
    Heap(Core& core, std::pmr::memory_resource* source, size_t limit);
    ~Heap();

    void* allocate(size_t size);
    void release(void* block, size_t size);
    void* resize(void* block, size_t old_size, size_t size); // keeps what is in it
    // Memory that belongs to objects but is not taken here.
    void charge(size_t size);
    void discharge(size_t size) { used_ -= size; }
    // Fails when scripts could not have a text of this size; for one that still grows.
    void check_room(size_t size) {
        charge(size);
        discharge(size);
    }

    StringObject* string(std::string_view text);
    StringObject* new_string(size_t length); // characters to be filled in, not interned
    StringObject* intern(StringObject* string);
    // The form in which a value is a key: long strings become the one of their content.
    Value key(const Value& value) {
        if (value.is(Kind::String) && !value.object()->has(Object::Interned))
            return value_of(intern(string_of(value)));
        return value;
    }
    ArrayObject* array(size_t room);
    StructObject* structure(StructObject* super = nullptr);
    SetObject* set();
    template <class T>
    T* make(Kind kind) {
        T* object = static_cast<T*>(allocate(sizeof(T)));
        std::memset(static_cast<void*>(object), 0, sizeof(T));
        return link(object, kind), object;
    }
    HandleObject* handle(const Type& type, void* native);
    HandleObject* find_handle(uint32_t serial) const;

    // The atom with this content: an older one, or this object made atomic.
    Object* atom(Object* object);
    KeptAtoms kept_atoms;

    void reserve(ArrayObject* array, size_t more);
    void append(ArrayObject* array, Value value) {
        if (array->count == array->room)
            reserve(array, 1);
        array->elements[array->count++] = value;
    }

    void mark(const Value& value) {
        if (value.kind() >= Kind::String)
            mark(value.object());
    }
    void mark(Object* object) {
        if (object && !object->has(Object::Marked)) {
            object->flags |= Object::Marked;
            grey_.push_back(object);
        }
    }
    void collect();
    void free_spares();
    bool wants_collection() const { return used_ + behind_handles_ > threshold_; }
    void collect_always() { threshold_ = 0; }
    bool has_grown() const; // by enough for a collection that disturbs nobody
    size_t used() const { return used_; }

private:
    struct Free {
        Free* next;
    };
    struct Weak { // a table of objects that does not keep them alive, by their hash
        std::vector<Object*> places;
        size_t count = 0;
        // The one with this hash that matches, if there is one.
        template <class Matches>
        Object* find(uint32_t hash, const Matches& matches) const;
        void insert(Object* object);
        void remove(Object* object);
    };
    StringObject* find_string(uint32_t hash, std::string_view text) const;
    void link(Object* object, Kind kind);
    void mark_children(Object* object);
    void mark_all();
    void sweep();
    void retire(Object* object, Object*& of_the_host);
    size_t measure_handles() const;
    void destroy(Object* object);
    // Freed big blocks, one of each size class: programs tend to need the like again, and fresh
    // memory from the system is slow.
    struct Spare {
        void* block = nullptr;
        size_t size = 0;
    };
    static constexpr size_t BigBlock = size_t(64) << 10;
    Spare& spare(size_t size) { return spares_[std::bit_width(size) & 63]; }
    void* from_page(size_t size);
    void* take(size_t size);
    void give_back(void* block, size_t size);
    bool equal_content(const Object* a, const Object* b) const;
    uint32_t content_hash(const Object* object) const;

    Core& core_;
    std::pmr::memory_resource* source_; // none: the ordinary heap
    size_t limit_;
    size_t used_ = 0;
    size_t behind_handles_ = 0;          // bytes of the host's objects
    size_t survivors_ = 0;               // both, after the last collection
    size_t threshold_ = size_t(1) << 20; // for both; 0 stays 0
    Spare spares_[64];
    Free* free_[33] = {}; // by size / 16
    char* page_ = nullptr;
    size_t page_left_ = 0;
    std::vector<std::pair<void*, size_t>> pages_;
    // All objects, dealt in turn to several lists. Along one list each step would wait for memory;
    // the sweep follows all of them side by side.
    static constexpr size_t Lanes = 16;
    Object* all_[Lanes] = {};
    size_t next_lane_ = 0;
    Weak strings_, atoms_;
    std::vector<Object*> grey_;
    std::unordered_map<uint32_t, HandleObject*> handles_;
    uint32_t next_serial_ = 1;
};

} // namespace ici

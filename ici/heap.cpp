#include "ici/heap.h"

#include "ici/core.h"
#include "ici/regexp.h"
#include "ici/table.h"

#include <cstdlib>
#include <new>
#include <utility>

namespace ici {

namespace {
constexpr size_t PageSize = size_t(64) << 10;
constexpr size_t ShortString = 40;
#if defined(ALBUMIST_POOL_ON_MALLOC)
constexpr size_t LargestSmall = 0; // so that the address sanitizer sees every block
#else
constexpr size_t LargestSmall = 512;
#endif
} // namespace

Heap::Heap(Core& core, std::pmr::memory_resource* source, size_t limit)
    : core_(core), source_(source), limit_(limit) {}

Heap::~Heap() {
    for (Object*& lane : all_)
        while (lane)
            destroy(std::exchange(lane, lane->next));
    for (auto [page, size] : pages_)
        give_back(page, size);
    free_spares();
}

void* Heap::take(size_t size) {
    if (source_)
        return source_->allocate(size, 16);
    if (size >= BigBlock && spare(size).size >= size)
        return std::exchange(spare(size), {}).block;
    if (void* block = std::malloc(size))
        return block;
    throw std::bad_alloc();
}

void Heap::give_back(void* block, size_t size) {
    if (source_)
        return source_->deallocate(block, size, 16);
    if (size >= BigBlock && LargestSmall && spare(size).size < size) {
        std::free(spare(size).block);
        spare(size) = {block, size};
    } else {
        std::free(block);
    }
}

void Heap::free_spares() {
    for (Spare& one : spares_)
        std::free(std::exchange(one, {}).block);
}

void Heap::charge(size_t size) {
    if (used_ + size > limit_)
        throw Error("ran out of memory");
    used_ += size;
    if (wants_collection())
        core_.steps_left = 0;
}

void* Heap::from_page(size_t size) {
    if (page_left_ < size) {
        pages_.reserve(pages_.size() + 1);
        page_ = static_cast<char*>(take(PageSize));
        pages_.push_back({page_, PageSize});
        page_left_ = PageSize;
    }
    void* block = page_;
    page_ += size;
    page_left_ -= size;
    return block;
}

void* Heap::allocate(size_t size) {
    size = (size + 15) & ~size_t(15);
    charge(size);
    try {
        if (size > LargestSmall)
            return take(size);
        Free*& free = free_[size / 16];
        if (!free)
            return from_page(size);
        void* block = free;
        free = free->next;
        __builtin_prefetch(free); // freed long ago, as a rule
        return block;
    } catch (const std::bad_alloc&) {
        used_ -= size;
        throw Error("ran out of memory");
    }
}

void Heap::release(void* block, size_t size) {
    if (!block)
        return;
    size = (size + 15) & ~size_t(15);
    used_ -= size;
    if (size > LargestSmall)
        return give_back(block, size);
    Free* free = static_cast<Free*>(block);
    free->next = free_[size / 16];
    free_[size / 16] = free;
}

void* Heap::resize(void* block, size_t old_size, size_t size) {
    constexpr size_t Huge = size_t(32) << 20;
    if (!source_ && old_size >= Huge && size > old_size) {
        // The ordinary heap moves such blocks without copying them.
        size = (size + 15) & ~size_t(15);
        old_size = (old_size + 15) & ~size_t(15);
        charge(size - old_size);
        if (void* larger = std::realloc(block, size))
            return larger;
        used_ -= size - old_size;
        throw Error("ran out of memory");
    }
    void* larger = allocate(size);
    if (block)
        std::memcpy(larger, block, std::min(old_size, size));
    release(block, old_size);
    return larger;
}

void Heap::link(Object* object, Kind kind) {
    object->kind = kind;
    object->flags = 0;
    object->hint = 0;
    object->hash = 0;
    object->next = std::exchange(all_[next_lane_++ % Lanes], object);
}

// Strings and atoms

template <class Matches>
Object* Heap::Weak::find(uint32_t hash, const Matches& matches) const {
    if (places.empty())
        return nullptr;
    Object* const* const all = places.data();
    const size_t mask = places.size() - 1;
    for (size_t at = hash & mask; Object* one = all[at]; at = (at + 1) & mask)
        if (one->hash == hash && matches(one))
            return one;
    return nullptr;
}

void Heap::Weak::insert(Object* object) {
    if (count * 2 >= places.size()) {
        std::vector<Object*> old(std::max<size_t>(64, places.size() * 2));
        old.swap(places);
        count = 0;
        for (Object* one : old)
            if (one)
                insert(one);
    }
    Object** const all = places.data();
    const size_t mask = places.size() - 1;
    size_t at = object->hash & mask;
    while (all[at])
        at = (at + 1) & mask;
    all[at] = object;
    count++;
}

void Heap::Weak::remove(Object* object) {
    size_t mask = places.size() - 1;
    size_t hole = object->hash & mask;
    while (places[hole] != object)
        hole = (hole + 1) & mask;
    places[hole] = nullptr;
    count--;
    // What stands behind moves up, unless it would leave its own place.
    for (size_t at = (hole + 1) & mask; places[at]; at = (at + 1) & mask) {
        size_t home = places[at]->hash & mask;
        if (((at - home) & mask) >= ((at - hole) & mask)) {
            places[hole] = places[at];
            places[at] = nullptr;
            hole = at;
        }
    }
}

StringObject* Heap::new_string(size_t length) {
    if (length > size_t(INT32_MAX) - 64)
        throw Error("ran out of memory");
    auto* string = static_cast<StringObject*>(allocate(StringObject::size_for(length)));
    link(string, Kind::String);
    string->flags = Object::Atomic;
    string->length = uint32_t(length);
    string->characters[length] = 0;
    return string;
}

StringObject* Heap::string(std::string_view text) {
    if (text.size() <= ShortString)
        if (StringObject* string = find_string(hash_bytes(text.data(), text.size()), text))
            return string;
    StringObject* string = new_string(text.size());
    if (!text.empty())
        std::memcpy(string->characters, text.data(), text.size());
    return text.size() <= ShortString ? intern(string) : string;
}

StringObject* Heap::find_string(uint32_t hash, std::string_view text) const {
    return static_cast<StringObject*>(strings_.find(
        hash, [&](Object* one) { return static_cast<StringObject*>(one)->view() == text; }));
}

StringObject* Heap::intern(StringObject* string) {
    if (string->has(Object::Interned))
        return string;
    string->hash = hash_bytes(string->characters, string->length);
    if (StringObject* other = find_string(string->hash, string->view()))
        return other;
    strings_.insert(string);
    string->flags |= Object::Interned;
    return string;
}

uint32_t Heap::content_hash(const Object* object) const {
    uint32_t hash = uint32_t(object->kind) * 0x9E3779B1u;
    switch (object->kind) {
    case Kind::Array: {
        auto* array = static_cast<const ArrayObject*>(object);
        for (uint32_t i = 0; i < array->count; i++)
            hash = (hash ^ hash_value(array->elements[i])) * 0x85EBCA6Bu + (hash >> 15);
        return hash;
    }
    case Kind::Struct: { // whatever the order of the keys
        auto* structure = static_cast<const StructObject*>(object);
        size_t at = 0;
        while (const Entry* entry = next_entry(structure->table, at))
            hash += (hash_value(entry->key) * 31 + 7) * (hash_value(entry->value) | 1);
        return hash;
    }
    case Kind::Set: {
        size_t at = 0;
        while (const Entry* entry = next_entry(static_cast<const SetObject*>(object)->table, at))
            hash += hash_value(entry->key) * 0xC2B2AE35u;
        return hash;
    }
    case Kind::Pointer: {
        auto* pointer = static_cast<const PointerObject*>(object);
        return hash + hash_value(pointer->aggregate) * 31 + hash_value(pointer->key);
    }
    case Kind::Regexp:
        return hash + pattern_hash(*static_cast<const RegexpObject*>(object)->pattern);
    case Kind::Handle:
        return hash + uint32_t(uintptr_t(static_cast<const HandleObject*>(object)->native) >> 4) *
                          0x9E3779B1u;
    default:
        return hash + hash_value(Value(object->kind, const_cast<Object*>(object)));
    }
}

bool Heap::equal_content(const Object* a, const Object* b) const {
    if (a == b)
        return true;
    if (a->kind != b->kind)
        return false;
    switch (a->kind) {
    case Kind::Array: {
        auto *left = static_cast<const ArrayObject*>(a),
             *right = static_cast<const ArrayObject*>(b);
        return left->count == right->count &&
               std::equal(left->elements, left->elements + left->count, right->elements, same);
    }
    case Kind::Struct: {
        auto *left = static_cast<const StructObject*>(a),
             *right = static_cast<const StructObject*>(b);
        return left->super == right->super && equal_tables(left->table, right->table);
    }
    case Kind::Set:
        return equal_tables(static_cast<const SetObject*>(a)->table,
                            static_cast<const SetObject*>(b)->table);
    case Kind::Pointer: {
        auto *left = static_cast<const PointerObject*>(a),
             *right = static_cast<const PointerObject*>(b);
        return same(left->aggregate, right->aggregate) && same(left->key, right->key);
    }
    case Kind::Regexp:
        return same_pattern(*static_cast<const RegexpObject*>(a)->pattern,
                            *static_cast<const RegexpObject*>(b)->pattern);
    case Kind::Handle: {
        auto *left = static_cast<const HandleObject*>(a),
             *right = static_cast<const HandleObject*>(b);
        return left->type == right->type && left->native == right->native;
    }
    default:
        return false;
    }
}

Object* Heap::atom(Object* object) {
    if (object->has(Object::Atomic))
        return object;
    // Equal contents must have equal hashes, so long strings take the one form of their content.
    if (object->kind == Kind::Array) {
        auto* array = static_cast<ArrayObject*>(object);
        for (uint32_t i = 0; i < array->count; i++)
            array->elements[i] = key(array->elements[i]);
    }
    if (object->kind == Kind::Struct) {
        size_t at = 0;
        while (Entry* entry = next_entry(static_cast<StructObject*>(object)->table, at))
            entry->value = key(entry->value);
    }
    object->hash = content_hash(object);
    if (Object* atom =
            atoms_.find(object->hash, [&](Object* one) { return equal_content(one, object); }))
        return atom;
    atoms_.insert(object);
    object->flags |= Object::Atomic;
    return object;
}

// Makers

ArrayObject* Heap::array(size_t room) {
    auto* array = make<ArrayObject>(Kind::Array);
    if (room)
        reserve(array, room);
    return array;
}

StructObject* Heap::structure(StructObject* super) {
    auto* structure = make<StructObject>(Kind::Struct);
    structure->super = super;
    return structure;
}

SetObject* Heap::set() {
    return make<SetObject>(Kind::Set);
}

void Heap::reserve(ArrayObject* array, size_t more) {
    size_t wanted = size_t(array->count) + more;
    if (wanted <= array->room)
        return;
    if (wanted > size_t(INT32_MAX) / 16)
        throw Error("ran out of memory");
    size_t room = std::max(wanted, array->count ? size_t(array->count) * 2 : size_t(4));
    array->elements = static_cast<Value*>(
        resize(array->elements, array->room * sizeof(Value), room * sizeof(Value)));
    array->room = uint32_t(room);
}

HandleObject* Heap::handle(const Type& type, void* native) {
    HandleObject* handle;
    try {
        handle = make<HandleObject>(Kind::Handle);
    } catch (...) {
        type.release(native); // the reference is ours, come what may
        throw;
    }
    handle->type = &type;
    handle->native = native;
    auto* atomic = static_cast<HandleObject*>(atom(handle));
    if (atomic != handle) {
        handle->type = nullptr; // stands for nothing; the older one keeps its own reference
        type.release(native);
        return atomic;
    }
    while (!next_serial_ || handles_.count(next_serial_))
        next_serial_++;
    handle->serial = next_serial_++;
    handles_[handle->serial] = handle;
    behind_handles_ += type.size(native);
    if (wants_collection())
        core_.steps_left = 0;
    return handle;
}

HandleObject* Heap::find_handle(uint32_t serial) const {
    auto found = handles_.find(serial);
    return found == handles_.end() ? nullptr : found->second;
}

// The collector

void Heap::mark_children(Object* object) {
    switch (object->kind) {
    case Kind::Array: {
        auto* array = static_cast<ArrayObject*>(object);
        for (uint32_t i = 0; i < array->count; i++)
            mark(array->elements[i]);
        break;
    }
    case Kind::Struct:
        mark(static_cast<StructObject*>(object)->super);
        [[fallthrough]];
    case Kind::Set: {
        const Table& table = object->kind == Kind::Set ? static_cast<SetObject*>(object)->table
                                                       : static_cast<StructObject*>(object)->table;
        size_t at = 0;
        while (Entry* entry = next_entry(table, at)) {
            mark(entry->key);
            mark(entry->value);
        }
        break;
    }
    case Kind::Function:
        if (object->has(Object::IsNative)) {
            mark(static_cast<NativeObject*>(object)->name);
        } else if (auto* function = static_cast<FunctionObject*>(object); function->code) {
            const Code& code = *function->code;
            mark(function->statics);
            mark(code.name);
            mark(code.file);
            for (auto* values : {&code.constants, &code.slot_names, &code.slot_values})
                for (const Value& value : *values)
                    mark(value);
        }
        break;
    case Kind::Pointer:
        mark(static_cast<PointerObject*>(object)->aggregate);
        mark(static_cast<PointerObject*>(object)->key);
        break;
    case Kind::Handle:
        if (auto* handle = static_cast<HandleObject*>(object); handle->type)
            handle->type->mark(handle->native, [this](const Value& value) { mark(value); });
        break;
    default:
        break;
    }
}

void Heap::mark_all() {
    core_.mark_roots();
    while (!grey_.empty()) {
        Object* object = grey_.back();
        grey_.pop_back();
        mark_children(object);
    }
}

void Heap::collect() {
    core_.version++; // what the cache of names points to may go
    try {
        mark_all();
    } catch (const std::bad_alloc&) {
        // Half marked, nothing may be freed, and the next collection has to start afresh.
        grey_.clear();
        for (Object* lane : all_)
            for (Object* object = lane; object; object = object->next)
                object->flags &= uint8_t(~Object::Marked);
        throw;
    }
    kept_atoms.leave_the_dead();
    sweep();
    behind_handles_ = measure_handles();
    survivors_ = used_ + behind_handles_;
    if (threshold_ != 0)
        threshold_ =
            std::min(std::max(size_t(1) << 20, survivors_ * 2), survivors_ + (limit_ - used_) / 2);
}

// The host's objects grow and shrink without telling.
size_t Heap::measure_handles() const {
    size_t bytes = 0;
    for (auto [serial, handle] : handles_)
        bytes += handle->type->size(handle->native);
    return bytes;
}

bool Heap::has_grown() const {
    return used_ + behind_handles_ > survivors_ + std::max(size_t(256) << 10, survivors_ / 8);
}

// The host's release functions may look into the tables, so they wait until the dead have left
// those.
void Heap::retire(Object* object, Object*& of_the_host) {
    if (object->kind == Kind::String) {
        if (object->has(Object::Interned))
            strings_.remove(object);
    } else if (object->has(Object::Atomic)) {
        atoms_.remove(object);
        if (object->kind == Kind::Handle)
            handles_.erase(static_cast<HandleObject*>(object)->serial);
    }
    if (object->kind == Kind::Handle || object->kind == Kind::File || object->kind == Kind::Memory)
        object->next = std::exchange(of_the_host, object);
    else
        destroy(object);
}

void Heap::sweep() {
    Object** links[Lanes];
    for (size_t lane = 0; lane < Lanes; lane++)
        links[lane] = &all_[lane];
    Object* of_the_host = nullptr;
    for (bool more = true; std::exchange(more, false);) {
        for (Object**& link : links) {
            Object* object = *link;
            if (!object)
                continue;
            more = true;
            __builtin_prefetch(object->next);
            if (object->has(Object::Marked)) {
                object->flags &= uint8_t(~Object::Marked);
                link = &object->next;
            } else {
                *link = object->next;
                retire(object, of_the_host);
            }
        }
    }
    while (of_the_host)
        destroy(std::exchange(of_the_host, of_the_host->next));
}

void Heap::destroy(Object* object) {
    switch (object->kind) {
    case Kind::String:
        return release(object, StringObject::size_for(static_cast<StringObject*>(object)->length));
    case Kind::Array: {
        auto* array = static_cast<ArrayObject*>(object);
        release(array->elements, array->room * sizeof(Value));
        return release(object, sizeof(ArrayObject));
    }
    case Kind::Struct:
        free_table(*this, static_cast<StructObject*>(object)->table);
        return release(object, sizeof(StructObject));
    case Kind::Set:
        free_table(*this, static_cast<SetObject*>(object)->table);
        return release(object, sizeof(SetObject));
    case Kind::Function:
        if (object->has(Object::IsNative))
            return release(object, sizeof(NativeObject));
        if (Code* code = static_cast<FunctionObject*>(object)->code) {
            discharge(code->bytes());
            delete code;
        }
        return release(object, sizeof(FunctionObject));
    case Kind::Pointer:
        return release(object, sizeof(PointerObject));
    case Kind::Memory: {
        auto* memory = static_cast<MemoryObject*>(object);
        if (memory->owned)
            release(memory->base, memory->count * memory->unit);
        else if (memory->release)
            memory->release(memory->base);
        return release(object, sizeof(MemoryObject));
    }
    case Kind::Regexp:
        delete_pattern(static_cast<RegexpObject*>(object)->pattern);
        return release(object, sizeof(RegexpObject));
    case Kind::File:
        delete static_cast<FileObject*>(object)->file;
        return release(object, sizeof(FileObject));
    case Kind::Handle: {
        auto* handle = static_cast<HandleObject*>(object);
        if (handle->type)
            handle->type->release(handle->native);
        return release(object, sizeof(HandleObject));
    }
    default:
        break;
    }
}

} // namespace ici

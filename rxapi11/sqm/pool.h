// The library's memory pool.
//
// Pixels, the script heap, render lists and images live in one pool for each thread that uses the
// library: it takes large chunks from the system, hands out small blocks quickly and gives chunks
// back when they are empty. Code rarely calls it by hand: containers take `pool_allocator` (or the
// shorter `pool_vector`), objects derive from `PoolObject` or `Counted`. When memory runs out these
// throw std::bad_alloc, which becomes the library's out-of-memory error at its public face.
//
// Blocks are freed on the thread that took them.
#pragma once

#include <cstddef>
#include <cstdint>
#include <new>
#include <vector>

class sqm_pool;

extern constinit thread_local sqm_pool* sqm_pool_of_thread;
sqm_pool& sqm_make_thread_pool();

// The pool of the calling thread. It lives as long as the thread's core.
inline sqm_pool& sqm_thread_pool() {
    return sqm_pool_of_thread ? *sqm_pool_of_thread : sqm_make_thread_pool();
}

// A block of at least `size` bytes, aligned to 16, or nullptr. A size of 0 still gives a block.
void* sqm_alloc(sqm_pool& pool, size_t size);
void* sqm_calloc(sqm_pool& pool, size_t count, size_t size);
// Resizes a block, in place when that is possible. When the block has to move, at most `keep` bytes
// of it are copied. On failure the old block stays as it is.
void* sqm_realloc(sqm_pool& pool, void* block, size_t size, size_t keep);
void sqm_free(sqm_pool& pool, void* block);

// What the pool holds of the system's memory now.
size_t sqm_bytes_obtained(const sqm_pool& pool);

// Gives back what is only kept for speed, and tells whether nothing at all is in use.
bool sqm_trim(sqm_pool& pool);

// Where a pool gets its chunks. `grow` answers memory aligned to 16 of at least `size` bytes and
// stores how many there are, or answers nullptr.
struct sqm_system {
    void* (*grow)(size_t& size);
    void (*release)(void* memory, size_t size);
};
// A pool of its own, or nullptr without memory for its first chunk.
sqm_pool* sqm_create_pool(const sqm_system& system);
// Gives back all chunks, whatever is still in them.
void sqm_destroy_pool(sqm_pool* pool);

template <typename T>
struct pool_allocator {
    using value_type = T;

    pool_allocator() = default;
    template <typename U>
    pool_allocator(const pool_allocator<U>&) {}

    T* allocate(size_t count) {
        if (count > PTRDIFF_MAX / sizeof(T))
            throw std::bad_alloc();
        void* block = sqm_alloc(sqm_thread_pool(), count * sizeof(T));
        if (!block)
            throw std::bad_alloc();
        return static_cast<T*>(block);
    }
    void deallocate(T* block, size_t) { sqm_free(sqm_thread_pool(), block); }

    friend bool operator==(const pool_allocator&, const pool_allocator&) { return true; }
};

template <typename T>
using pool_vector = std::vector<T, pool_allocator<T>>;

// Base of objects that live in the pool.
struct PoolObject {
    static void* operator new(size_t size) { return pool_allocator<char>().allocate(size); }
    static void* operator new(size_t, void* place) { return place; }
    static void operator delete(void* block) { sqm_free(sqm_thread_pool(), block); }
    static void operator delete(void*, void*) {}
};

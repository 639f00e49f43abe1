// The pools of threads, and where they get their memory.
#include "rxapi11/sqm/pool.h"

#include <cstdlib>

constinit thread_local sqm_pool* sqm_pool_of_thread = nullptr;

#ifdef ALBUMIST_POOL_ON_MALLOC

// Every block goes to the C library, so that sanitizers and valgrind see each one.
class sqm_pool {};

static sqm_pool everywhere;

sqm_pool& sqm_make_thread_pool() {
    return *(sqm_pool_of_thread = &everywhere);
}

// Sanitizers stop the program when more is asked for than any machine has.
static constexpr size_t most_bytes = size_t(1) << 39;

void* sqm_alloc(sqm_pool&, size_t size) {
    return size > most_bytes ? nullptr : std::malloc(size ? size : 1);
}

void* sqm_realloc(sqm_pool&, void* block, size_t size, size_t) {
    if (size == 0) {
        std::free(block);
        return nullptr;
    }
    return size > most_bytes ? nullptr : std::realloc(block, size);
}

void sqm_free(sqm_pool&, void* block) {
    std::free(block);
}

void* sqm_calloc(sqm_pool&, size_t count, size_t size) {
    if (size && count > most_bytes / size)
        return nullptr;
    return std::calloc(count ? count : 1, size ? size : 1);
}

size_t sqm_bytes_obtained(const sqm_pool&) {
    return 0;
}

sqm_pool* sqm_create_pool(const sqm_system&) {
    return &everywhere;
}

void sqm_destroy_pool(sqm_pool*) {}

bool sqm_trim(sqm_pool&) {
    return true;
}

#else

#include <algorithm>
#include <cstring>
#include <sys/mman.h>

namespace {

constexpr size_t granularity = 65536;

void* map(size_t size) {
    void* memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    return memory == MAP_FAILED ? nullptr : memory;
}

// Regions that were given back, the last one first. Pages come and go in the same sizes again and
// again, and memory that is still mapped costs nothing to fill.
struct Spares {
    struct Region {
        Region* older;
        Region* newer;
        size_t size;
    };
    static constexpr size_t most_bytes = 64 << 20;

    Region* newest = nullptr;
    Region* oldest = nullptr;
    size_t bytes = 0;

    // One of at least `size` bytes that is not much larger than is wanted.
    void* take(size_t& size, size_t wanted) {
        for (Region* region = newest; region; region = region->older)
            if (region->size >= size && region->size / 2 <= wanted) {
                size = region->size;
                remove(region);
                return region;
            }
        return nullptr;
    }

    void keep(void* memory, size_t size) {
        newest = new (memory) Region{newest, nullptr, size};
        (newest->older ? newest->older->newer : oldest) = newest;
        bytes += size;
        while (bytes > most_bytes)
            drop_oldest();
    }

    void drop_oldest() {
        Region* region = oldest;
        size_t size = region->size;
        remove(region);
        munmap(region, size);
    }

    void drop_all() {
        while (oldest)
            drop_oldest();
    }

private:
    void remove(Region* region) {
        (region->newer ? region->newer->older : newest) = region->older;
        (region->older ? region->older->newer : oldest) = region->newer;
        bytes -= region->size;
    }
};

constinit thread_local Spares spares;

// Chunks grow with the pool, so that large things come and go inside one of them. Memory that
// nobody has written to yet costs nothing.
constexpr size_t largest_extra = 16 << 20;
constinit thread_local size_t in_use = 0;

void* grow(size_t& size) {
    const size_t wanted = std::max(size, std::min(in_use, largest_extra));
    void* memory = spares.take(size, wanted);
    if (!memory) {
        size = (wanted + granularity + 1) / granularity * granularity; // always a little more
        memory = map(size);
    }
    if (memory)
        in_use += size;
    return memory;
}

void release(void* memory, size_t size) {
    in_use -= size;
    spares.keep(memory, size);
}

// Ends the thread's pool after everything that was made later, such as the thread's core. A pool
// that still holds something stays: whoever owns it may yet free it.
struct EndOfThread {
    ~EndOfThread() {
        if (sqm_pool_of_thread && sqm_trim(*sqm_pool_of_thread)) {
            sqm_destroy_pool(sqm_pool_of_thread);
            sqm_pool_of_thread = nullptr;
        }
        spares.drop_all();
    }
};

} // namespace

sqm_pool& sqm_make_thread_pool() {
    static thread_local EndOfThread end;
    sqm_pool_of_thread = sqm_create_pool({grow, release});
    if (!sqm_pool_of_thread)
        throw std::bad_alloc();
    return *sqm_pool_of_thread;
}

void* sqm_calloc(sqm_pool& pool, size_t count, size_t size) {
    size_t bytes;
    if (__builtin_mul_overflow(count, size, &bytes))
        return nullptr;
    void* block = sqm_alloc(pool, bytes);
    return block ? std::memset(block, 0, bytes) : nullptr;
}

#endif

#include "rxapi11/sqm/pool.h"

#ifndef ALBUMIST_POOL_ON_MALLOC

#include "rxapi11/sqm/free_blocks.h"
#include "rxapi11/sqm/slabs.h"

#include <algorithm>
#include <cstring>

// A region of the system's memory; its blocks follow the record.
struct Chunk {
    Chunk* next;
    Chunk* previous;
    size_t size;
};
static constexpr size_t chunk_overhead = sizeof(Chunk) + sizeof(Block); // with the 0 at its end
static constexpr size_t first_request = 128 * 1024;

class sqm_pool {
public:
    explicit sqm_pool(const sqm_system& system) : system(system) {}
    ~sqm_pool();
    bool grow(size_t size);

    Block* take(size_t size);
    void give(Block* block);
    bool resize(Block* block, size_t size);

    void* take_small(size_t size);
    void give_small(Block* piece) {
        if (void* slab = slabs.give(piece))
            give(Block::of(slab));
    }

    bool trim();

    size_t bytes_obtained = 0;

private:
    void release(Chunk* chunk);
    void split(Block* block, size_t size);

    sqm_system system;
    Slabs slabs;
    FreeBlocks free_blocks;
    Chunk* chunks = nullptr;
    Chunk* first_chunk = nullptr; // stays until the pool ends
};

sqm_pool::~sqm_pool() {
    while (chunks)
        release(chunks);
}

bool sqm_pool::grow(size_t size) {
    size_t room = std::max(size + chunk_overhead, first_chunk ? first_chunk->size : first_request);
    void* memory = system.grow(room);
    if (!memory)
        return false;
    bytes_obtained += room;
    auto* chunk = new (memory) Chunk{chunks, nullptr, room};
    if (chunks)
        chunks->previous = chunk;
    chunks = chunk;
    if (!first_chunk)
        first_chunk = chunk;

    auto* block = reinterpret_cast<Block*>(chunk + 1);
    block->head = ((room - chunk_overhead) & ~size_t(15)) | Block::first;
    block->after()->head = 0;
    block->mark_free();
    free_blocks.insert(block);
    return true;
}

void sqm_pool::release(Chunk* chunk) {
    (chunk->previous ? chunk->previous->next : chunks) = chunk->next;
    if (chunk->next)
        chunk->next->previous = chunk->previous;
    bytes_obtained -= chunk->size;
    system.release(chunk, chunk->size);
}

Block* sqm_pool::take(size_t size) {
    Block* block = free_blocks.find(size);
    if (!block) {
        if (!grow(size))
            return nullptr;
        block = free_blocks.find(size);
    }
    free_blocks.remove(block);
    size_t left = block->size() - size;
    if (left < Block::smallest) {
        block->mark_used();
        return block;
    }
    // The upper end is handed out; what is left stays where it was.
    block->set_size(left);
    Block* taken = block->after();
    taken->head = size;
    taken->mark_used();
    block->mark_free();
    free_blocks.insert(block);
    return taken;
}

void sqm_pool::give(Block* block) {
    if (block->is(Block::previous_free)) {
        Block* before = block->before();
        free_blocks.remove(before);
        before->set_size(before->size() + block->size());
        block = before;
    }
    if (Block* after = block->after(); after->is(Block::free)) {
        free_blocks.remove(after);
        block->set_size(block->size() + after->size());
    }
    if (block->is(Block::first) && block->after()->size() == 0) {
        Chunk* chunk = reinterpret_cast<Chunk*>(block) - 1;
        if (chunk != first_chunk) {
            release(chunk);
            return;
        }
    }
    block->mark_free();
    free_blocks.insert(block);
}

// Cuts a used block down and frees the rest.
void sqm_pool::split(Block* block, size_t size) {
    size_t left = block->size() - size;
    if (left < Block::smallest)
        return;
    block->set_size(size);
    Block* rest = block->after();
    rest->head = left;
    give(rest);
}

bool sqm_pool::resize(Block* block, size_t size) {
    if (size > block->size()) {
        Block* after = block->after();
        if (!after->is(Block::free) || block->size() + after->size() < size)
            return false;
        free_blocks.remove(after);
        block->set_size(block->size() + after->size());
        block->mark_used();
    }
    split(block, size);
    return true;
}

void* sqm_pool::take_small(size_t size) {
    if (Block* piece = slabs.take(size))
        return piece->bytes();
    Block* memory = take(block_size(Slabs::slab_bytes));
    if (!memory)
        return nullptr;
    slabs.add(memory->bytes(), size);
    return slabs.take(size)->bytes();
}

bool sqm_pool::trim() {
    while (void* slab = slabs.take_empty())
        give(Block::of(slab));
    auto* block = reinterpret_cast<Block*>(first_chunk + 1);
    return chunks == first_chunk && !first_chunk->next && block->is(Block::free) &&
           block->after()->size() == 0;
}

void* sqm_alloc(sqm_pool& pool, size_t size) {
    if (size > PTRDIFF_MAX)
        return nullptr;
    size = block_size(size);
    if (size <= Slabs::largest)
        return pool.take_small(size);
    Block* block = pool.take(size);
    return block ? block->bytes() : nullptr;
}

void sqm_free(sqm_pool& pool, void* bytes) {
    if (!bytes)
        return;
    Block* block = Block::of(bytes);
    if (block->is(Block::small))
        pool.give_small(block);
    else
        pool.give(block);
}

void* sqm_realloc(sqm_pool& pool, void* bytes, size_t size, size_t keep) {
    if (!bytes)
        return sqm_alloc(pool, size);
    if (size == 0) {
        sqm_free(pool, bytes);
        return nullptr;
    }
    if (size > PTRDIFF_MAX)
        return nullptr;
    Block* block = Block::of(bytes);
    bool small = block->is(Block::small);
    size_t old_size = small ? Slabs::size_of(block) : block->size();
    size_t new_size = block_size(size);
    if (small ? new_size <= old_size : pool.resize(block, new_size))
        return bytes;

    void* moved = sqm_alloc(pool, size);
    if (!moved)
        return nullptr;
    std::memcpy(moved, bytes, std::min({size, keep, old_size - sizeof(Block)}));
    sqm_free(pool, bytes);
    return moved;
}

size_t sqm_bytes_obtained(const sqm_pool& pool) {
    return pool.bytes_obtained;
}

sqm_pool* sqm_create_pool(const sqm_system& system) {
    auto* pool = new (std::nothrow) sqm_pool(system);
    if (pool && !pool->grow(0)) {
        delete pool;
        pool = nullptr;
    }
    return pool;
}

void sqm_destroy_pool(sqm_pool* pool) {
    delete pool;
}

bool sqm_trim(sqm_pool& pool) {
    return pool.trim();
}

#endif

// How blocks lie in a chunk: one behind the other, each with its size in front.
//
//     chunk | size bytes... | size bytes... | size bytes... | 0
//
// The size counts its own word, is a multiple of 16, and stands 8 bytes behind one, so that the
// bytes are aligned to 16. Its low bits are marks. A free block repeats its size in its last word,
// where the block behind it finds it: neighbours are merged without any search.
#pragma once

#include <cstddef>
#include <cstdint>

struct Block {
    enum Mark : uint64_t {
        previous_free = 1,
        free = 2,
        first = 4, // of its chunk
        small = 8, // belongs to a slab, see slabs.h
        marks = 15,
    };
    static constexpr size_t smallest = 32; // holds the size twice and two links

    uint64_t head;

    size_t size() const { return head & ~uint64_t(marks); }
    bool is(Mark mark) const { return head & mark; }
    void set_size(size_t size) { head = size | (head & marks); }

    void* bytes() { return this + 1; }
    static Block* of(void* bytes) { return static_cast<Block*>(bytes) - 1; }

    Block* after() { return at(this, int64_t(size())); }
    // Only when it is free.
    Block* before() { return at(this, -int64_t(this[-1].head)); }
    static Block* at(void* place, int64_t offset) {
        return reinterpret_cast<Block*>(static_cast<char*>(place) + offset);
    }

    void mark_free() {
        head |= free;
        Block* next = after();
        next[-1].head = size();
        next->head |= previous_free;
    }
    void mark_used() {
        head &= ~uint64_t(free);
        after()->head &= ~uint64_t(previous_free);
    }
};

// The block for so many bytes.
constexpr size_t block_size(size_t bytes) {
    size_t size = (bytes + sizeof(Block) + 15) & ~size_t(15);
    return size < Block::smallest ? Block::smallest : size;
}

// Small blocks come from slabs: larger blocks that are cut into pieces of one size.
//
// Taking and freeing a piece touches nothing but its slab. A slab whose pieces are all free becomes
// an ordinary free block again, so small things never keep memory from larger ones for long.
#pragma once

#include "rxapi11/sqm/block.h"

struct Slab {
    Slab* next = nullptr; // of those with free pieces
    Slab* previous = nullptr;
    Block* free = nullptr; // pieces that were used before, linked through their bytes
    char* fresh = nullptr; // pieces that never were
    char* end = nullptr;
    uint32_t used = 0;
    uint32_t piece = 0; // size
};

class Slabs {
public:
    static constexpr size_t largest = 512;
    static constexpr size_t slab_bytes = 16384 - sizeof(Block);

    // A piece of the size, or nullptr when a new slab is needed.
    Block* take(size_t size) {
        Slab* slab = open[size / 16];
        if (!slab)
            return nullptr;
        slab->used++;
        Block* piece = slab->free;
        if (piece) {
            slab->free = next_free(piece);
        } else {
            piece = reinterpret_cast<Block*>(slab->fresh);
            // The way back to the slab stands above the size.
            piece->head =
                size | Block::small | uint64_t(slab->fresh - reinterpret_cast<char*>(slab)) << 32;
            slab->fresh += size;
        }
        if (!slab->free && slab->fresh == slab->end)
            close(slab);
        return piece;
    }

    // The slab's memory when its last piece was freed and others have room; else nullptr.
    void* give(Block* piece) {
        auto* slab = reinterpret_cast<Slab*>(Block::at(piece, -int64_t(piece->head >> 32)));
        if (!slab->free && slab->fresh == slab->end)
            reopen(slab);
        next_free(piece) = slab->free;
        slab->free = piece;
        if (--slab->used || (!slab->next && !slab->previous))
            return nullptr;
        close(slab);
        return slab;
    }

    void add(void* memory, size_t size);
    // The empty slabs that are still kept for the next piece, one at a time.
    void* take_empty();

    static size_t size_of(const Block* piece) { return uint32_t(piece->head) & ~uint32_t(15); }

private:
    static Block*& next_free(Block* piece) { return *static_cast<Block**>(piece->bytes()); }
    void reopen(Slab* slab);
    void close(Slab* slab);

    Slab* open[largest / 16 + 1] = {}; // slabs with free pieces, by size
};

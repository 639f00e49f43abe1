#include "rxapi11/sqm/slabs.h"

#include <new>

void Slabs::add(void* memory, size_t size) {
    auto* slab = new (memory) Slab;
    slab->piece = uint32_t(size);
    // Pieces begin 8 bytes behind a multiple of 16, as all blocks do.
    slab->fresh = reinterpret_cast<char*>(slab + 1) + 8;
    size_t room = slab_bytes - sizeof(Slab) - 8;
    slab->end = slab->fresh + room / size * size;
    reopen(slab);
}

void* Slabs::take_empty() {
    for (Slab* first : open)
        for (Slab* slab = first; slab; slab = slab->next)
            if (!slab->used) {
                close(slab);
                return slab;
            }
    return nullptr;
}

void Slabs::reopen(Slab* slab) {
    Slab*& first = open[slab->piece / 16];
    slab->next = first;
    slab->previous = nullptr;
    if (first)
        first->previous = slab;
    first = slab;
}

void Slabs::close(Slab* slab) {
    if (slab->next)
        slab->next->previous = slab->previous;
    (slab->previous ? slab->previous->next : open[slab->piece / 16]) = slab->next;
    slab->next = slab->previous = nullptr;
}

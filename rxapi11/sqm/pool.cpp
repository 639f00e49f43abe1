#include "rxapi11/sqm/pool.h"

#include <cstdlib>

class sqm_pool {};

sqm_pool& sqm_thread_pool() {
    static sqm_pool pool;
    return pool;
}

void* sqm_alloc(sqm_pool&, size_t size) {
    return std::malloc(size ? size : 1);
}
void* sqm_calloc(sqm_pool&, size_t count, size_t size) {
    return std::calloc(count, size);
}
void* sqm_realloc(sqm_pool&, void* block, size_t size, size_t) {
    return std::realloc(block, size);
}
void sqm_free(sqm_pool&, void* block) {
    std::free(block);
}

// Large free blocks, ordered by size and then by address: the first one that is large enough fits
// best.
//
// It is a skip list. Each block carries links for one or more levels; a level links about a quarter
// of the blocks of the level below, so a search takes few steps however many there are.
#pragma once

#include "rxapi11/sqm/block.h"

class SizeList {
public:
    void insert(Block* block);
    void remove(Block* block);
    // The best fit, which stays in the list; nullptr when all are smaller.
    Block* find(size_t size) const;

private:
    static constexpr int levels = 16;

    struct Node : Block {
        Node* next[levels]; // a small block has room for the first ones only
    };
    static int most_levels(const Block* block);
    int random_level();
    // Stores for each level the last node before the block.
    void find_previous(const Block* block, Node* (&previous)[levels]) const;

    Node start{};
    int used_levels = 1;
    uint32_t random = 1;
};

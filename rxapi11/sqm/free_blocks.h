// The free blocks of a pool. The smallest one that is large enough is found at once: there is a
// list for each size up to 32 KB, and a bit tells whether it holds any. Only larger blocks need a
// search.
#pragma once

#include "rxapi11/sqm/size_list.h"

#include <array>
#include <bit>

class FreeBlocks {
public:
    void insert(Block* block) {
        size_t bin = block->size() / 16;
        if (bin >= bins) {
            large.insert(block);
            return;
        }
        auto* node = static_cast<Node*>(block);
        node->next = first[bin];
        node->previous = nullptr;
        if (node->next)
            node->next->previous = node;
        first[bin] = node;
        filled[bin / 64] |= uint64_t(1) << bin % 64;
        filled_words |= uint64_t(1) << bin / 64;
    }

    void remove(Block* block) {
        size_t bin = block->size() / 16;
        if (bin >= bins) {
            large.remove(block);
            return;
        }
        auto* node = static_cast<Node*>(block);
        if (node->next)
            node->next->previous = node->previous;
        if (node->previous) {
            node->previous->next = node->next;
            return;
        }
        first[bin] = node->next;
        if (first[bin])
            return;
        filled[bin / 64] &= ~(uint64_t(1) << bin % 64);
        if (!filled[bin / 64])
            filled_words &= ~(uint64_t(1) << bin / 64);
    }

    // The best fit, which stays here; nullptr when all are smaller.
    Block* find(size_t size) const {
        size_t bin = size / 16;
        if (bin >= bins)
            return large.find(size);
        size_t word = bin / 64;
        uint64_t bits = filled[word] >> bin % 64 << bin % 64;
        if (!bits) {
            uint64_t words = filled_words >> (word + 1) << (word + 1);
            if (!words)
                return large.find(size);
            word = size_t(std::countr_zero(words));
            bits = filled[word];
        }
        return first[word * 64 + size_t(std::countr_zero(bits))];
    }

private:
    struct Node : Block {
        Node* next;
        Node* previous;
    };
    static constexpr size_t bins = 2048;

    std::array<Node*, bins> first{};
    std::array<uint64_t, bins / 64> filled{};
    uint64_t filled_words = 0;
    SizeList large;
};

#include "rxapi11/sqm/size_list.h"

#include <algorithm>
#include <functional>

int SizeList::most_levels(const Block* block) {
    size_t links = (block->size() - 2 * sizeof(uint64_t)) / sizeof(Node*);
    return int(std::min(links, size_t(levels)));
}

int SizeList::random_level() {
    random = random * 1664525 + 1013904223;
    int level = 1;
    for (uint32_t bits = random >> 16; (bits & 3) == 0 && level < levels; bits >>= 2)
        level++;
    return level;
}

void SizeList::find_previous(const Block* block, Node* (&previous)[levels]) const {
    const size_t size = block->size();
    auto* node = const_cast<Node*>(&start);
    for (int level = used_levels - 1; level >= 0; level--) {
        for (Node* next; (next = node->next[level]); node = next)
            if (next->size() > size ||
                (next->size() == size && std::greater_equal<const Block*>()(next, block)))
                break;
        previous[level] = node;
    }
}

void SizeList::insert(Block* block) {
    Node* previous[levels];
    find_previous(block, previous);
    int count = std::min(random_level(), most_levels(block));
    if (count > used_levels) {
        count = ++used_levels;
        previous[count - 1] = &start;
    }
    auto* node = static_cast<Node*>(block);
    for (int level = 0; level < count; level++) {
        node->next[level] = previous[level]->next[level];
        previous[level]->next[level] = node;
    }
}

void SizeList::remove(Block* block) {
    Node* previous[levels];
    find_previous(block, previous);
    auto* node = static_cast<Node*>(block);
    for (int level = 0; level < used_levels && previous[level]->next[level] == node; level++)
        previous[level]->next[level] = node->next[level];
    while (used_levels > 1 && !start.next[used_levels - 1])
        used_levels--;
}

Block* SizeList::find(size_t size) const {
    const Node* node = &start;
    for (int level = used_levels - 1; level >= 0; level--)
        while (node->next[level] && node->next[level]->size() < size)
            node = node->next[level];
    return node->next[0];
}

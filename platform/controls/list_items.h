// The contents of a list box. Items stay where they are in memory, so adding to a long sorted list
// moves pointers only.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct ListItem {
    std::string text;
    uintptr_t data = 0;
    int height = 0; // Where items differ.
    bool selected = false;
};

class ListItems {
public:
    int size() const { return static_cast<int>(items_.size()); }
    bool Has(int index) const { return index >= 0 && index < size(); }
    ListItem& operator[](int index) { return *items_[static_cast<size_t>(index)]; }
    const ListItem& operator[](int index) const { return *items_[static_cast<size_t>(index)]; }

    void Insert(int index, ListItem item) {
        items_.insert(items_.begin() + index, std::make_unique<ListItem>(std::move(item)));
    }
    void Remove(int index) { items_.erase(items_.begin() + index); }
    void Clear() { items_.clear(); }

    // Where a text belongs in a sorted list, behind its equals.
    int SortedPlace(std::string_view text) const;
    // The next item after a position that begins with a text or is it; -1 when there is none.
    int Find(std::string_view text, int after, bool whole) const;

private:
    std::vector<std::unique_ptr<ListItem>> items_;
};

} // namespace platform

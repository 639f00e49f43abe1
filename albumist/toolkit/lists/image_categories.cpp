#include "albumist/toolkit/lists/image_categories.h"

#include <algorithm>

#include "platform/base/text.h"

using namespace platform;

namespace {

template <class Named>
Named* InsertByName(std::vector<std::unique_ptr<Named>>& list, Named named) {
    const auto place = std::ranges::upper_bound(list, named.name, {}, &Named::name);
    return list.insert(place, std::make_unique<Named>(std::move(named)))->get();
}

template <class Owned>
auto PositionIn(const std::vector<std::unique_ptr<Owned>>& list, const Owned* wanted) {
    return std::ranges::find(list, wanted, &std::unique_ptr<Owned>::get);
}

} // namespace

VQK_ImageCategory* VQK_ImageCategories::AddCategory(std::string name) {
    return InsertByName(categories_, {std::move(name)});
}

VQK_CategoryEntry VQK_ImageCategories::AddItem(VQK_ImageCategory* category,
                                               VQK_ImageCategoryItem item) {
    return {category, InsertByName(category->items, std::move(item))};
}

void VQK_ImageCategories::Remove(VQK_CategoryEntry entry) {
    if (entry.item)
        std::erase_if(entry.category->items, [&](auto& item) { return item.get() == entry.item; });
    else
        std::erase_if(categories_,
                      [&](auto& category) { return category.get() == entry.category; });
}

VQK_CategoryEntry VQK_ImageCategories::FindItemByData(std::string_view data) const {
    for (const auto& category : categories_)
        for (const auto& item : category->items)
            if (EqualNoCase(item->data, data))
                return {category.get(), item.get()};
    return {};
}

// ---- Places

void VQK_ImageCategories::SetMeasures(int width, int header_height) {
    width_ = width;
    header_height_ = header_height;
}

int VQK_ImageCategories::HeightOf(const VQK_ImageCategory& category) const {
    const int rows = (static_cast<int>(category.items.size()) + columns - 1) / columns;
    return header_height_ + (category.expanded ? rows * cell_size() : 0);
}

int VQK_ImageCategories::ContentHeight() const {
    int height = 0;
    for (const auto& category : categories_)
        height += HeightOf(*category);
    return height;
}

Rect VQK_ImageCategories::CellRect(int header_top, size_t index) const {
    const int cell = cell_size();
    const int column = static_cast<int>(index % columns);
    const int row = static_cast<int>(index / columns);
    return MakeRect({column * cell, header_top + header_height_ + row * cell}, {cell, cell});
}

std::vector<VQK_ImageCategories::Placed> VQK_ImageCategories::Between(int top, int bottom) const {
    std::vector<Placed> found;
    int y = 0;
    for (const auto& category : categories_) {
        const int cells_top = y + header_height_;
        if (y < bottom && cells_top > top)
            found.push_back({{category.get()}, {0, y, width_, cells_top}});
        if (category->expanded && cell_size() > 0) {
            const int first_row = std::max(top - cells_top, 0) / cell_size();
            for (size_t i = static_cast<size_t>(first_row * columns);
                 i < category->items.size() && CellRect(y, i).top < bottom; i++)
                found.push_back({{category.get(), category->items[i].get()}, CellRect(y, i)});
        }
        y += HeightOf(*category);
    }
    return found;
}

VQK_CategoryEntry VQK_ImageCategories::At(Point point) const {
    for (const Placed& placed : Between(point.y, point.y + 1))
        if (placed.rect.Contains(point))
            return placed.entry;
    return {};
}

Rect VQK_ImageCategories::RectOf(VQK_CategoryEntry entry) const {
    int y = 0;
    for (auto before = categories_.begin(), end = PositionIn(categories_, entry.category);
         before != end; ++before)
        y += HeightOf(**before);
    if (!entry.item)
        return {0, y, width_, y + header_height_};
    const auto& items = entry.category->items;
    return CellRect(y, static_cast<size_t>(PositionIn(items, entry.item) - items.begin()));
}

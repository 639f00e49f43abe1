// What an image category list holds, and where all of it lies: categories in the order of their
// names, each a header with, while it is expanded, a grid of square cells below it.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "albumist/screen/bridge/picture.h"

struct VQK_ImageCategoryItem {
    std::string name;
    std::string data; // The owner's own, such as the path of a piece of artwork.
    bool has_badge = false;
    RC_Ptr<VWDC_Image> thumbnail = {};
};

struct VQK_ImageCategory {
    std::string name;
    std::vector<std::unique_ptr<VQK_ImageCategoryItem>> items = {};
    bool expanded = false;
    bool is_choice = false; // A click on its header chooses its only item.
};

// An item with its category, a category alone, or nothing. It is valid until that is removed.
struct VQK_CategoryEntry {
    VQK_ImageCategory* category = nullptr;
    VQK_ImageCategoryItem* item = nullptr;

    explicit operator bool() const { return category != nullptr; }
    bool operator==(const VQK_CategoryEntry&) const = default;
};

class VQK_ImageCategories {
public:
    static constexpr int columns = 2;

    // Each comes after those whose name is not greater.
    VQK_ImageCategory* AddCategory(std::string name);
    VQK_CategoryEntry AddItem(VQK_ImageCategory* category, VQK_ImageCategoryItem item);
    void Remove(VQK_CategoryEntry entry);
    void Clear() { categories_.clear(); }

    const std::vector<std::unique_ptr<VQK_ImageCategory>>& categories() const {
        return categories_;
    }
    VQK_CategoryEntry FindItemByData(std::string_view data) const; // Without regard to case.

    // ---- Places, from the upper left corner of the first header.
    void SetMeasures(int width, int header_height);
    int header_height() const { return header_height_; }
    int cell_size() const { return width_ / columns; }
    int ContentHeight() const;

    struct Placed {
        VQK_CategoryEntry entry;
        platform::Rect rect;
    };
    // The headers and the cells that reach in between two heights, from the top down.
    std::vector<Placed> Between(int top, int bottom) const;
    VQK_CategoryEntry At(platform::Point point) const;
    platform::Rect RectOf(VQK_CategoryEntry entry) const;

private:
    int HeightOf(const VQK_ImageCategory& category) const;
    platform::Rect CellRect(int header_top, size_t index) const;

    std::vector<std::unique_ptr<VQK_ImageCategory>> categories_;
    int width_ = 0;
    int header_height_ = 0;
};

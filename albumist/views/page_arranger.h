// Where the pages of an album stand in a view: in one row, in columns, or one to a screen. An
// arranger only computes. Its cells count from the corner of the scene.
#pragma once

#include "albumist/views/page_geometry.h"

struct AV_Binding {
    bool bound = false;
    bool at_top = false;
    bool spreads = false; // Pages face each other.
};

struct AV_Arrangement {
    std::vector<AV_Cell> cells;
    platform::Size extent;
};

// All pages in one row, as high as the window.
class AV_PageArranger {
public:
    using Pages = std::span<const AV_PageSize>;

    virtual ~AV_PageArranger() = default;
    virtual AV_Arrangement Arrange(Pages pages, platform::Size client, AV_Binding binding) const;

    virtual bool SnapsToPages() const { return false; }
    virtual int GetPageScrollSize(platform::Size client) const { return client.width * 3 / 4; }
    int GetLineScrollSize(platform::Size client) const;
};

// Facing pages share a column.
class AV_PageArrangerColumns : public AV_PageArranger {
public:
    explicit AV_PageArrangerColumns(int columns) : columns_(columns) {}
    AV_Arrangement Arrange(Pages pages, platform::Size client, AV_Binding binding) const override;
    int GetPageScrollSize(platform::Size client) const override { return client.height; }

private:
    AV_Arrangement ArrangeGrid(Pages pages, int width, AV_Marks marks) const;
    AV_Arrangement ArrangeStacked(Pages pages, int width) const;
    AV_Arrangement ArrangeSideBySide(Pages pages, int width) const;
    int SpreadWidth(int width) const;

    int columns_;
};

class AV_PageArrangerSingle : public AV_PageArranger {
public:
    AV_Arrangement Arrange(Pages pages, platform::Size client, AV_Binding binding) const override;
    bool SnapsToPages() const override { return true; }
    int GetPageScrollSize(platform::Size client) const override { return client.height; }
};

// The coloured line around an item, three pixels wide at any size.
#pragma once

#include "albumist/screen/bridge/node.h"
#include "albumist/views/selectable_item.h"

class AV_ItemOutline {
public:
    enum class Style { hover, drop_target, selection, count };

    AV_ItemOutline(VWDX_Node& parent, int slot); // Hidden at first.

    // Null hides it, and so does hovering over an item that is selected.
    void Show(const AV_SelectableItem* item, Style style);
    void Hide() { Show(nullptr, Style::hover); }
    void SetDragTransform(const UT_Matrix& matrix);

    // Which of the items under the mouse gets one; null for none.
    static AV_SelectableItem* FindHighlightItem(const AV_HitItems& items, AV_DragKind dragged);
    static AV_DragKind DragKind(const AV_SelectableItem& item);

private:
    VWDX_Node line_;
    std::array<UT_Point, 4> corners_ = {};
    std::optional<Style> style_; // None while it is hidden.
};

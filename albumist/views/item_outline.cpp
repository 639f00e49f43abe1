#include "albumist/views/item_outline.h"

#include "albumist/skins/colours.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/nodes.h"

AV_ItemOutline::AV_ItemOutline(VWDX_Node& parent, int slot) {
    constexpr double width = 3;
    const VWDX_Display& display = parent.display();
    line_ = AV_MakeLine(display, platform::white, width);
    VWDX_Check(display, vwd_set_antialias(display, line_, VWD_RENDER_ANTIALIAS));
    parent.SetChild(slot, line_, false);
}

void AV_ItemOutline::Show(const AV_SelectableItem* item, Style style) {
    if (!item || (style == Style::hover && item->IsSelected())) {
        if (std::exchange(style_, std::nullopt))
            line_.Show(false);
        return;
    }
    const UT_Matrix& shape =
        style == Style::drop_target ? item->own_unit_square() : item->GetUnitSquareMatrix();
    if (corners_ != shape.GetUnitSquareCorners()) {
        corners_ = shape.GetUnitSquareCorners();
        AV_SetPath(line_, corners_, VWD_CONTOUR_CLOSED);
    }
    VWDX_SetTransform(line_, AV_view_level, item->view_matrix());
    if (std::exchange(style_, style) != style) {
        constexpr platform::Colour colours[] = {skins::hover_outline, skins::drop_outline,
                                                skins::selected_outline};
        static_assert(std::size(colours) == static_cast<size_t>(Style::count));
        line_.SetColour(colours[static_cast<size_t>(style)]);
        line_.Show(true);
    }
}

void AV_ItemOutline::SetDragTransform(const UT_Matrix& matrix) {
    VWDX_SetTransform(line_, AV_drag_level, matrix);
}

AV_SelectableItem* AV_ItemOutline::FindHighlightItem(const AV_HitItems& items,
                                                     AV_DragKind dragged) {
    for (const RC_Ptr<AV_ClickableItem>& hit : items) {
        const AV_Highlight answer = hit->QueryHighlight(dragged);
        if (answer == AV_Highlight::look_below)
            continue;
        auto* item = dynamic_cast<AV_SelectableItem*>(hit.get());
        const bool shown = answer == AV_Highlight::this_item && item &&
                           !item->view().animations().IsAnimating(*item);
        return shown ? item : nullptr;
    }
    return nullptr;
}

AV_DragKind AV_ItemOutline::DragKind(const AV_SelectableItem& item) {
    if (dynamic_cast<const AV_Photo*>(&item))
        return AV_DragKind::photo;
    return dynamic_cast<const AV_TextArt*>(&item) ? AV_DragKind::text_or_art : AV_DragKind::none;
}

// A list of named choices, each with an optional picture. The plain list box underneath keeps the
// texts and the selection, takes the keys and tells the parent; it is filled by its usual messages.
#pragma once

#include "albumist/toolkit/lists/row_list_window.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/picture_slot.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "platform/classes/control_objects.h"

struct VQK_ListBoxLook {
    const VQK_FrameIds* frame = &skins::list_frame;
    // The selected row has the state VQK_CHECKED; without this frame no selection shows.
    const VQK_FrameIds* item_frame = &skins::list_item_frame;
    const VQK_ScrollBarIds* bar = &VQK_list_bar;
    platform::Colour text = skins::ink;
    platform::Colour disabled_text = skins::off;
    int margin = 3;
};

class VQK_ListBox : public VQK_RowListWindow<platform::CListBox> {
public:
    // Before the window is subclassed.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_ListBoxLook& look = {});

    // Gives the item of this text a picture, or takes it away; its text moves to the opposite side.
    // All rows grow as high as that needs, and never shrink.
    void SetItemImage(std::string_view text, RC_Ptr<VWDC_Image> picture, VQK_Align horizontal,
                      VQK_Align vertical);

protected:
    void PreSubclassWindow() override;

private:
    struct ItemPicture {
        RC_Ptr<VWDC_Image> picture;
        VQK_Align horizontal = VQK_Align::end;
        VQK_Align vertical = VQK_Align::end;
    };
    struct RowView {
        RowView(const VWDX_Display& display, const VQK_FrameIds* frame_ids);
        VQK_TextLeaf text;
        VWDX_Node group;
        VQK_PictureSlot picture;
        std::optional<VQK_FrameSkin> frame;
    };

    void ShowRows(std::span<const VQK_Row> rows) override;
    void ShowRow(const VQK_Row& row, const ItemPicture& item);
    void OnRowInserted(int index) override;
    void OnRowsRemoved(int first, int count) override;

    VQK_ListBoxLook look_;
    platform::FontHandle font_ = nullptr;
    std::vector<ItemPicture> pictures_; // One for each item.
    VQK_ViewPool<RowView> views_;
};

// A list whose items have a check box each. A click anywhere on an item turns its check over, and
// the parent gets LBN_SELCHANGE. The list is filled by the messages of a plain one.
#pragma once

#include "albumist/toolkit/lists/row_list_window.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "platform/classes/control_objects.h"

struct VQK_CheckListLook {
    const VQK_FrameIds* frame = &skins::list_frame;
    const VQK_StateIds* checks = &skins::check_pictures;
    const VQK_FrameIds* highlight = nullptr; // Behind the current item, in the state VQK_HOVER.
    const VQK_ScrollBarIds* bar = &VQK_list_bar;
    platform::Colour text = skins::ink;
    platform::Colour disabled_text = skins::off;
    int margin = 2;
};

class VQK_CheckListBox : public VQK_RowListWindow<platform::CCheckListBox> {
public:
    // Before the window is subclassed or made.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_CheckListLook& look = {});
    bool Create(uint32_t style, const platform::Rect& place, platform::WindowHandle parent,
                uintptr_t id) override;

    void SetCheck(int index, int check);
    int GetItemId(int index) const { return GetCheck(index); } // -1 outside the list.
    int GetCurrentItem() const { return current_item_; }       // The one last clicked.

    // The plain check list is not to draw, nor to choose the height of the rows.
    void DrawItem(platform::DrawItem&) override {}
    void MeasureItem(platform::MeasureItem&) override {}

protected:
    void PreSubclassWindow() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    struct RowView {
        RowView(const VWDX_Display& display, const VQK_StateIds& check_ids);
        VQK_TextLeaf text;
        VQK_StateImageSet check;
        VWDX_Node group;
    };

    void OnClick(uint32_t keys, platform::Point point);
    void OnKey(uint32_t key, uint32_t count, uint32_t bits);
    platform::LResult OnGetObject(platform::WParam, platform::LParam object);
    void TurnOver(int index);

    VQK_State GetBarState() const override;
    void ShowRows(std::span<const VQK_Row> rows) override;
    void OnRowInserted(int index) override;
    void OnRowsRemoved(int first, int count) override;

    VQK_CheckListLook look_;
    platform::FontHandle font_ = nullptr;
    VQK_ViewPool<RowView> views_;
    std::optional<VQK_FrameSkin> highlight_;
    int current_item_ = -1;
};

// The list that a skinned combo box opens: a top-level window, and so a root of its own. The plain
// list underneath chooses, closes and tells its combo box.
#pragma once

#include "albumist/toolkit/lists/row_list.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/scene/root.h"

struct VQK_DropDownLook {
    const VQK_FrameIds* frame = &skins::drop_down_frame;
    const VQK_FrameIds* highlight = &skins::drop_down_highlight;
    const VQK_ScrollBarIds* bar = &VQK_list_bar;
    platform::Colour text = skins::ink;
};

class VQK_ComboDropDown : public platform::CWnd, public VQK_Root, public VQK_RowList {
public:
    void Init(const VQK_FontDesc& font, const VQK_DropDownLook& look);
    // Takes the list of a combo box over.
    bool AttachToCombo(platform::WindowHandle combo);

protected:
    void PreSubclassWindow() override;
    void BeforeDraw() override { LayOutRowsIfDue(); }
    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    struct RowView {
        explicit RowView(const VWDX_Display& display) : text(display) {}
        VQK_TextLeaf text;
        VWDX_Node& group = text.GetNode();
    };

    void OnPaint();
    void OnNcPaint() {}
    bool OnEraseBkgnd() { return true; }
    void OnPrintClient(platform::WParam target, platform::LParam);
    void OnSize();

    platform::Rect GetListRect() const override;
    void ShowRows(std::span<const VQK_Row> rows) override;

    VQK_DropDownLook look_;
    platform::FontHandle font_ = nullptr;
    VQK_ViewPool<RowView> views_;
    std::optional<VQK_FrameSkin> highlight_;
};

// A choice that opens as a list, which the mouse does and no key. The plain combo box underneath
// keeps the items and tells the parent; it is filled by its usual messages. Its window text is not
// the chosen item's: it is what shows while nothing is chosen.
//
//     VQK_SkinControl<VQK_ComboBox>(root, dialog, IDC_PAPER, GetUIFontDesc());
#pragma once

#include "albumist/toolkit/controls/combo_drop_down.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

struct VQK_ComboLook {
    const VQK_FrameIds* frame = &skins::combo_frame;
    const VQK_StateIds* button = &skins::combo_arrow_pictures;
    platform::Colour text = skins::ink;
    platform::Colour disabled_text = skins::off;
    VQK_DropDownLook list = {};
    std::optional<VQK_FontDesc> list_font = {}; // Else that of the box.
};

class VQK_ComboBox : public VQK_ChildWindow<platform::CComboBox> {
public:
    // Before the window is subclassed or made.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_ComboLook& look = {});
    bool Create(uint32_t style, const platform::Rect& place, platform::WindowHandle parent,
                uintptr_t id) override;

    VQK_State state() const { return frame_skin_->state(); }
    const std::string& GetShownText() const { return shown_text_; }
    VQK_ComboDropDown* GetDropDown() { return drop_down_.get(); } // Null until it first opens.

    void MeasureItem(platform::MeasureItem& item) override;

protected:
    void PreSubclassWindow() override;
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    platform::LResult OnChange();
    void OnPaintRequest();
    void OnMouseMove();
    void OnLButtonDown();
    platform::LResult OnShowDropDown();
    void OnKey();
    void OnSysKeyDown(uint32_t key, uint32_t count, uint32_t bits);
    void OnSetText(platform::WParam, platform::LParam text);
    size_t OnGetText(platform::WParam size, platform::LParam buffer);
    size_t OnGetTextLength() { return stored_text_.size(); }

    int HeightOfItem(int index) const;
    void PrepareDropDown();
    VQK_State CurrentState() const;
    void UpdateText();
    void Update();

    VQK_ComboLook look_;
    platform::FontHandle font_ = nullptr;
    int row_height_ = 1;
    VQK_TextLeaf text_;
    VWDX_Node text_area_;
    VWDX_Node clipped_text_;
    std::optional<VQK_StateImageSet> button_;
    std::optional<VQK_FrameSkin> frame_skin_;
    std::unique_ptr<VQK_ComboDropDown> drop_down_;
    std::string stored_text_;
    std::string shown_text_;
};

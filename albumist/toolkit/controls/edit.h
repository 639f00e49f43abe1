// A field for one line of text. The plain edit underneath does all the editing and tells the
// parent, who only never hears EN_UPDATE; text, selection and caret are read back from it and shown
// here, and so is the text that an input method is still making up.
//
//     VQK_SkinControl<VQK_Edit>(root, dialog, IDC_COPIES, GetUIFontDesc(), VQK_spin_edit);
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

struct VQK_EditLook {
    const VQK_FrameIds* frame = &skins::push_frame;
    int margin = 2;
    platform::Colour text = skins::ink;
    platform::Colour disabled_text = skins::off;
    platform::Colour selected_text = skins::white;
    platform::Colour selection = skins::ink;
    platform::Colour caret = skins::ink;
};
// For the buddy of a spin control.
inline constexpr VQK_EditLook VQK_spin_edit = {.frame = &skins::spin_edit_frame};

class VQK_Edit : public VQK_ChildWindow<platform::CEdit> {
public:
    // Before the window is subclassed.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_EditLook& look = {});

    // Of the character at a byte of the text, in the client area; (-1, -1) at the end.
    platform::Point GetCharPos(size_t index) const;

protected:
    void PreSubclassWindow() override;
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    enum Run { before_selection, in_selection, after_selection, run_count };
    struct Contents {
        std::string text;
        size_t start = 0; // Of the selection, which only shows with the focus.
        size_t end = 0;
    };

    platform::LResult OnChange();
    void OnPaintRequest();
    void OnSetFocus();
    void OnKillFocus();
    void OnTimer(uintptr_t id);
    void OnComposition(platform::WParam, platform::LParam composition);

    Contents ReadContents() const;
    platform::Rect TextArea() const;
    int CharacterX(const std::string& text, size_t index) const;
    int WidthOf(std::string_view text) const;
    void SetRun(Run run, std::string_view text, int left, platform::Colour colour);
    void UpdateText(const Contents& contents);
    void ShowComposition(const Contents& contents);
    void PlaceSelection(const Contents& contents);
    void PlaceCaret(std::optional<int> x);
    void Update();

    VQK_EditLook look_;
    platform::FontHandle font_ = nullptr;
    std::array<VQK_TextLeaf, run_count> runs_;
    VWDX_Node caret_;
    VWDX_Node selection_;
    VWDX_Node text_group_;
    VWDX_Node text_area_;
    VWDX_Node clipped_text_;
    std::optional<VQK_FrameSkin> frame_skin_;
    platform::Composition composition_;
    bool has_focus_ = false;
    bool has_caret_ = false;
    bool caret_lit_ = false;
};

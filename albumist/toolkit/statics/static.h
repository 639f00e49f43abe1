// A label: its window text, with a picture beside or behind it and a frame behind both if it likes.
// The style of the window says how the text is aligned and whether it wraps; "&" is a plain letter.
//
//     VQK_SkinControl<VQK_Static>(root, dialog, IDC_PAPER_LABEL, GetUIFontDesc());
//     VQK_SkinControl<VQK_Static>(root, dialog, IDC_LINE, GetUIFontDesc(), VQK_separator);
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

struct VQK_StaticLook {
    platform::Colour text = skins::ink;
    platform::Colour disabled_text = skins::off;
    const VQK_StateIds* pictures = nullptr;
    // Without both of these the picture is stretched. The text keeps clear of one at an edge.
    std::optional<VQK_Align> horizontal = {};
    std::optional<VQK_Align> vertical = {};
    const VQK_FrameIds* frame = nullptr;
    VQK_SizeHint hint = {};
};
inline constexpr VQK_StaticLook VQK_separator = {.frame = &skins::separator_frame};

// What a picture leaves of a label's rectangle for the text: one pixel each way at the least.
platform::Rect VQK_RectBesideImage(platform::Rect rect, const VQK_ImageLayout& image);

class VQK_Static : public VQK_ChildWindow<platform::CStatic> {
public:
    // Before the window is subclassed.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_StaticLook& look = {});

    std::optional<VQK_ImageLayout> GetImageLayout() const override;

protected:
    void PreSubclassWindow() override;
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    platform::LResult OnChange();
    void UpdateText();

    VQK_StaticLook look_;
    platform::FontHandle font_ = nullptr;
    VQK_TextLeaf text_;
    std::optional<VQK_StateImageSet> pictures_;
    std::optional<VQK_FrameSkin> frame_skin_;
};

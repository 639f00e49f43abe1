// The status line of a frame: the text of the first pane, and a grip that sizes the frame. It is a
// member of its frame.
//
// Most of what it shows are hints, which nobody wants to have read out each time. What a person has
// waited for or could not expect is news.
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/command_ids.h"
#include "platform/classes/control_bar.h"

struct VQK_StatusBarLook {
    platform::Colour text = skins::menu_text;
    const VQK_StateIds* grip = &skins::size_grip_pictures;
    const VQK_FrameIds* frame = nullptr;
};

class VQK_StatusBar : public VQK_ChildWindow<platform::CStatusBar> {
public:
    // Before Create.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_StatusBarLook& look = {});
    bool Create(platform::WindowHandle parent,
                uint32_t style = platform::WS_CHILD | platform::WS_VISIBLE | platform::CBRS_BOTTOM,
                uintptr_t id = platform::AFX_IDW_STATUS_BAR);
    void SetNews(std::string news) { news_ = std::move(news); } // Empty when there are none.

protected:
    void PreSubclassWindow() override;
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    platform::LResult OnTextChanged();
    int OnNcHitTest(platform::Point point);
    platform::LResult OnGetObject(platform::WParam, platform::LParam object);

    std::string news_;
    platform::Colour colour_ = 0;
    platform::FontHandle font_ = nullptr;
    VQK_TextLeaf text_;
    std::optional<VQK_StateImageSet> grip_;
    std::optional<VQK_FrameSkin> frame_skin_;
};

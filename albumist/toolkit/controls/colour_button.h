// A button whose face is a colour, seen through the open middle of its frame.
#pragma once

#include <optional>

#include "albumist/toolkit/controls/enter_mark.h"
#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

class VQK_ColourButton : public VQK_ChildWindow<platform::CButton> {
public:
    void Init(VQK_Root& root, const VQK_FrameIds& frame_ids, platform::Colour colour,
              bool hide_when_disabled = true, const VQK_SizeHint& hint = {});
    void SetColour(platform::Colour colour);
    platform::Colour colour() const { return colour_; }

protected:
    void PreSubclassWindow() override;
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnMouseMove(uint32_t keys, platform::Point point);
    void OnLButtonDown(uint32_t keys, platform::Point point);
    void OnLButtonUp(uint32_t keys, platform::Point point);
    void OnMouseGone();
    platform::LResult OnGetDlgCode();
    void OnSetStyle(platform::WParam style, platform::LParam);
    void UpdateSwatch();

    std::optional<VQK_FrameSkin> frame_skin_;
    VWDX_Node swatch_;
    platform::Colour colour_ = platform::black;
    VQK_EnterMark enter_mark_;
    bool hide_when_disabled_ = true;
    bool over_ = false;
    bool pressed_ = false;
};

// A skinned bar of controls along an edge of a frame. The tool tip of a control is the text with
// the control's id.
#pragma once

#include "albumist/toolkit/scene/child_window.h"
#include "albumist/toolkit/scene/container.h"
#include "platform/classes/control_bar.h"

class VQK_DialogBar : public VQK_ChildWindow<platform::CDialogBar, VQK_Container> {
public:
    ~VQK_DialogBar() override;

    // Before Create.
    void AttachToRoot(VQK_Root& root, const VQK_FrameIds* frame_ids);
    bool Create(platform::WindowHandle parent, unsigned template_id, uint32_t style,
                uintptr_t id) override;
    // What it asks of its frame, which places its bars anew.
    void SetDefaultSize(platform::Size size);

protected:
    const platform::MessageMap& GetMessageMap() const override;
    bool OnToolTipText(platform::NotifyHeader& notice);
};

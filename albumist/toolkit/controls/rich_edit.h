// A rich edit in a skinned window. It has no skin and paints itself, so it has its rectangle cut
// out of the area on which the scene is drawn. It is a member of its dialog.
#pragma once

#include "albumist/toolkit/scene/control.h"
#include "platform/classes/control_objects.h"

class VQK_RichEditCtrl : public platform::CRichEditCtrl, public VQK_Control {
public:
    // Before the window is subclassed or made.
    void Init(VQK_Root& root) { VQK_Control::Attach(root, true); }
    bool Create(uint32_t style, const platform::Rect& place, platform::WindowHandle parent,
                uintptr_t id) override;

    // After a window around it was moved, shown or hidden, of which it hears nothing.
    void RefreshPlacement();

protected:
    void PreSubclassWindow() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnWindowPosChanged();
    void OnDestroy();
    void OnSysCommand(uint32_t command, platform::LParam);
    void CarveOutput(platform::Region& area) const;

    bool carves_ = false;
};

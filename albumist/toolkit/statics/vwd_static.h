// A static of a plain dialog whose whole client area the screen renderer draws, from a scene of its
// own. It shows the dialog's colour until it is given another scene. Its owner keeps it.
#pragma once

#include "albumist/screen/bridge/node.h"
#include "platform/classes/window_object.h"

class UT_VwdStatic : public platform::CWnd {
public:
    // Hidden at first.
    virtual bool Create(const platform::Rect& place, platform::WindowHandle parent);
    // In place of the scene before.
    void SetRoot(VWDX_Node root);

protected:
    const VWDX_Display& display() const { return display_; }
    VWDX_Node MakeBackground() const;
    const platform::MessageMap& GetMessageMap() const override;

private:
    int OnCreate();
    void OnNcDestroy();
    void OnPaint();
    void OnSize(uint32_t kind, int width, int height);
    void OnSysColorChange();
    void Render();

    VWDX_Display display_;
    VWDX_Node root_;
};

// The container at the top of a window, which draws for everything in it. A dialog that lies in
// another window is a root too, but shares the scene of the one around it: either may be given to
// its controls.
#pragma once

#include "albumist/toolkit/scene/container.h"

class VQK_Root : public VQK_Container {
public:
    ~VQK_Root() override;

    // For a top-level window. The caller fills the content, with the group of the children too.
    void CreateDisplay(platform::WindowHandle window);
    platform::CWnd* GetWindow() const; // The top-level one.
    const VQK_Scene& GetScene() const { return *scene_; }

    // For locks that last beyond a function; all others are a VQK_RedrawLock.
    void LockRedraw();
    void UnlockRedraw();

    // Shows again a part of the top-level window, counted from its outer corner, or all of it;
    // in the window or in `target`.
    void Expose(const platform::Rect* rect = nullptr, platform::DeviceContext* target = nullptr);
    // After the window changed its size, or one with a VQK_ClipHook its place: the scene is drawn
    // everywhere but over those.
    void UpdateOutputArea();

private:
    bool owns_scene_ = false;
};

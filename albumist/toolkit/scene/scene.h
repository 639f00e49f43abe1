// What a top-level window and all skinned things in it share: the renderer's context, and the
// decision when to draw. Controls reach it through VQK_Control and VQK_Root.
//
// Nothing is drawn while the scene is locked or its window hidden; it is made up for afterwards.
#pragma once

#include <vector>

#include "albumist/screen/bridge/node.h"
#include "platform/draw/region.h"
#include "platform/windows/messages.h"
#include "platform/windows/types.h"

// Asks a window that paints itself to take its rectangle out of the scene's area.
// l: platform::Region*, on the screen.
constexpr uint32_t VQK_clip_request = platform::WM_USER + 1020;

class VQK_Control;

class VQK_Scene : public std::enable_shared_from_this<VQK_Scene> {
public:
    explicit VQK_Scene(platform::WindowHandle window);

    const VWDX_Display& display() const { return display_; }
    platform::WindowHandle window() const { return window_; }
    void SetTop(vwd_node* top) { top_ = top; } // Null ends all drawing.
    int frames_drawn() const { return frames_drawn_; }

    void Redraw();
    void RedrawSoon(VQK_Control& outdated);
    void Forget(VQK_Control& control) { std::erase(outdated_, &control); }
    void Lock() { ++locks_; }
    void Unlock(bool draw = true);
    void Expose(const platform::Rect* rect, platform::DeviceContext* target);
    void UpdateOutputArea();
    bool IsAreaOutdated() const { return area_outdated_; }

private:
    void Render();
    void AskForArea();
    void CatchUpControls();

    platform::WindowHandle window_;
    VWDX_Display display_;
    vwd_node* top_ = nullptr;
    platform::Region area_;
    std::vector<VQK_Control*> outdated_;
    unsigned locks_ = 0;
    bool redraw_posted_ = false;
    bool redraw_pending_ = false;
    bool area_outdated_ = false;
    bool asking_for_area_ = false;
    int frames_drawn_ = 0;
};

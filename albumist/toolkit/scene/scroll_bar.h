// The scroll bar of all skinned things: two arrows, the track on either side of the thumb, and the
// thumb. It answers the mouse: it shows which part the mouse is on or holds, repeats a part that is
// held, and drags the thumb. Where the thumb lies and what moves by all that is for its owner to
// say.
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/scene/control.h"
#include "platform/windows/types.h"

// Also the hit codes of a bar that lies in a window's frame.
enum VQK_ScrollPart {
    VQK_LINE_BACK = 100, // The arrow up or to the left.
    VQK_LINE_FORWARD,
    VQK_PAGE_BACK, // The track before the thumb.
    VQK_PAGE_FORWARD,
    VQK_THUMB,
    VQK_NO_PART = 110,
};

struct VQK_ScrollBarIds {
    const VQK_StateIds& line_back;
    const VQK_StateIds& line_forward;
    const VQK_StateIds& track;
    const VQK_FrameIds& thumb;
};
inline constexpr VQK_ScrollBarIds VQK_list_bar = {
    skins::list_up_pictures, skins::list_down_pictures, skins::list_track_pictures,
    skins::list_thumb_frame};
inline constexpr VQK_ScrollBarIds VQK_view_bar = {
    skins::view_up_pictures, skins::view_down_pictures, skins::view_track_pictures,
    skins::view_thumb_frame};
inline constexpr VQK_ScrollBarIds VQK_tray_bar = {
    skins::tray_left_pictures, skins::tray_right_pictures, skins::tray_track_pictures,
    skins::tray_thumb_frame};

enum class VQK_Axis { vertical, horizontal };

// What a bar scrolls. Positions count as the owner likes.
class VQK_Scrolled {
public:
    virtual int GetBarPosition(VQK_Axis axis) const = 0;
    virtual void StepBar(VQK_Axis axis, VQK_ScrollPart part) = 0; // For any part but the thumb.
    // The thumb has been dragged this far along the bar since the position was `start`.
    virtual void DragBar(VQK_Axis axis, int start, int distance) = 0;

protected:
    ~VQK_Scrolled() = default;
};

class VQK_ScrollBar {
public:
    static constexpr uintptr_t repeat_timer = 8192;

    // Hidden at first. The nodes are for the content of the control.
    VQK_ScrollBar(VQK_Control& control, VQK_Scrolled& scrolled, const VQK_ScrollBarIds& ids,
                  VQK_Axis axis = VQK_Axis::vertical);
    VWDX_Node& GetNode() { return group_; }

    // The whole bar, and the thumb on the track between the arrows. The two pieces of the track
    // meet under its middle.
    void Place(const platform::Rect& bar, int thumb_offset, int thumb_length);
    // VQK_NORMAL, VQK_DISABLED or VQK_HIDDEN. Only the first answers the mouse.
    void SetRestingState(VQK_State state);
    VQK_ScrollPart HitPart(platform::Point point) const;
    const platform::Rect& GetPartRect(VQK_ScrollPart part) const;

    // ---- The mouse, in the coordinates of the nodes. The owner passes on what its window hears.

    // Does the first step of the part there, and holds it until the release; captures the mouse
    // for the window, unless that has it already. Beside the bar nothing happens.
    void Press(platform::WindowHandle window, platform::Point point);
    // While a part is held, only that can light up; a thumb stays lit.
    void Move(platform::Point point);
    void Leave();
    void Release();                      // Also when another window has taken the mouse.
    void Repeat(platform::Point cursor); // For each WM_TIMER of repeat_timer.
    bool IsHeld() const { return held_ != VQK_NO_PART; }

private:
    void Hover(VQK_ScrollPart part);
    void ShowStates();

    VQK_Control& control_;
    VQK_Scrolled& scrolled_;
    VQK_Axis axis_;
    std::array<VQK_StateImageSet, 4> pictures_; // By part.
    VQK_FrameSkin thumb_;
    VWDX_Node group_;
    VQK_State resting_ = VQK_HIDDEN;
    VQK_ScrollPart hovered_ = VQK_NO_PART;
    VQK_ScrollPart held_ = VQK_NO_PART;
    platform::WindowHandle window_ = 0; // While a part is held.
    bool has_captured_ = false;
    int ticks_ = 0;
    platform::Point press_point_;
    int press_position_ = 0;
};

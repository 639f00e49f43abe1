// The scroll bar of all skinned things: two arrows, the track on either side of the thumb, and the
// thumb. It shows which part the mouse is on or holds, and repeats a part that is held. Where the
// thumb lies and what a part does is for its owner to say.
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/frame_skin.h"
#include "albumist/toolkit/state_image_set.h"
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

constexpr VQK_ScrollPart VQK_ScrollPartOf(int hit_code) {
    return hit_code >= VQK_LINE_BACK && hit_code <= VQK_THUMB ? VQK_ScrollPart(hit_code)
                                                              : VQK_NO_PART;
}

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

class VQK_ScrollBar {
public:
    static constexpr uintptr_t repeat_timer = 8192;

    // Hidden at first.
    VQK_ScrollBar(const VWDX_Display& display, const VQK_ScrollBarIds& ids,
                  VQK_Axis axis = VQK_Axis::vertical);
    VWDX_Node& GetNode() { return group_; }

    // The whole bar, and the thumb on the track between the arrows. The two pieces of the track
    // meet under its middle.
    void Place(const platform::Rect& bar, int thumb_offset, int thumb_length);
    // VQK_NORMAL, VQK_DISABLED or VQK_HIDDEN. Only the first answers the mouse.
    void SetRestingState(VQK_State state);
    VQK_ScrollPart HitPart(platform::Point point) const;
    const platform::Rect& GetPartRect(VQK_ScrollPart part) const;

    // The part that the mouse is on. While one is held, only that can light up; a thumb stays lit.
    void Hover(VQK_ScrollPart part);
    // Holds a part; for all but the thumb this starts the window's repeat timer. The owner does the
    // first step itself, and captures the mouse.
    void Press(platform::WindowHandle window, VQK_ScrollPart part);
    void Release();
    VQK_ScrollPart pressed() const { return pressed_; }
    // For each WM_TIMER of repeat_timer: whether the held part is to do its step again.
    bool Repeats(VQK_ScrollPart under_cursor);

private:
    void ShowStates();

    VQK_Axis axis_;
    std::array<VQK_StateImageSet, 4> pictures_; // By part.
    VQK_FrameSkin thumb_;
    VWDX_Node group_;
    VQK_State resting_ = VQK_HIDDEN;
    VQK_ScrollPart hovered_ = VQK_NO_PART;
    VQK_ScrollPart pressed_ = VQK_NO_PART;
    platform::WindowHandle timer_window_ = 0;
    int ticks_ = 0;
};

// What all skinned lists look like: a frame, a scroll bar at the right, and items that show only in
// the area beside the bar.
//
// A list keeps nodes only for the items in sight, and lays them out when it is next drawn. So
// adding an item costs the same in a list of ten and of ten thousand.
#pragma once

#include <deque>

#include "albumist/toolkit/scene/control.h"
#include "albumist/toolkit/scene/scroll_bar.h"

class VQK_ListPane {
public:
    // Fills the content of an attached control.
    VQK_ListPane(VQK_Control& control, VQK_Scrolled& scrolled, const VQK_FrameIds& frame_ids,
                 const VQK_ScrollBarIds& bar_ids, int margin);

    void Place(const platform::Rect& rect, bool with_bar);
    void SetEnabled(bool enabled);
    const platform::Rect& area() const { return area_; }
    platform::Rect bar_rect() const;
    int track_length() const; // Between the bar's arrows.

    VQK_ScrollBar& bar() { return bar_; }
    VWDX_Node& items() { return items_; } // They count from the corner of the area.

    // The control's BeforeDraw will come, and finds the pane outdated unless LaidOut came first.
    void LayOutLater();
    void LaidOut() { outdated_ = false; }
    bool outdated() const { return outdated_; }

private:
    VQK_Control& control_;
    int margin_;
    VQK_FrameSkin frame_;
    VQK_ScrollBar bar_;
    VWDX_Node items_;
    VWDX_Node clip_;
    VWDX_Node clipped_items_;
    platform::Rect area_;
    bool outdated_ = false;
};

// The nodes of the items in sight, which each layout hands out anew in the same order. A View is
// made from the display and whatever else `Next` is given, and has its nodes in a member `group`.
template <class View>
class VQK_ViewPool {
public:
    void AddTo(VWDX_Node& parent) {
        group_ = VWDX_Node::Group(parent.display());
        parent.AppendChild(group_);
    }

    template <class... Arguments>
    View& Next(const Arguments&... arguments) {
        if (used_ == views_.size())
            group_.SetChild(static_cast<int>(used_),
                            views_.emplace_back(group_.display(), arguments...).group);
        return views_[used_++];
    }

    // Ends a layout, and the views that it did not need.
    void Finish() {
        while (views_.size() > used_)
            views_.pop_back();
        used_ = 0;
    }

private:
    VWDX_Node group_;
    std::deque<View> views_;
    size_t used_ = 0;
};

// Sends a list's parent WM_COMMAND with a notice, and waits for it to be dealt with.
void VQK_TellParent(platform::WindowHandle list, int notice);

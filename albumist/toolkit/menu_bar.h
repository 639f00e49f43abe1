// The titles of a frame's menus, and the highlight behind the one that the mouse is on.
#pragma once

#include "albumist/toolkit/decoration.h"
#include "platform/dialogs/menu.h"

class VQK_MenuBar {
public:
    VQK_MenuBar(const VWDX_Display& display, const VQK_WindowSkin& skin);
    VWDX_Node& GetNode() { return group_; }

    void Layout(platform::MenuHandle menu, const platform::Rect& band);
    int count() const { return static_cast<int>(titles_.size()); }
    int ItemAt(platform::Point point) const; // -1 for none.
    const platform::Rect& GetCell(int item) const;
    void Highlight(int item, VQK_State state); // -1 hides it.

private:
    struct Title {
        VQK_TextLeaf text;
        platform::Rect cell;
    };

    VQK_MenuSkin skin_;
    std::vector<Title> titles_;
    VWDX_Node titles_group_;
    VQK_FrameSkin highlight_;
    VQK_FrameSkin band_;
    VWDX_Node group_;
};

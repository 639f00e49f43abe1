// What a page looks like without anything on it: a white sheet with an outline and a shadow, its
// name, the marks of its binding and the lines of its perforation. Only what has changed is built
// again.
#pragma once

#include <string>

#include "albumist/screen/bridge/node.h"
#include "albumist/views/page_geometry.h"

class AV_PageFrame {
public:
    // The background picture is shown on the sheet and cut to it. `small` is for the page row.
    AV_PageFrame(const VWDX_Node& picture, bool small);

    VWDX_Node& node() { return page_group_; }
    const std::string& name() const { return name_; }
    VWDX_Node& perforation_node() { return perforation_group_; } // It lies over the page's items.

    void Place(const AV_Cell& cell, const AV_PagePlace& place, const std::string& name);
    void Shift(UT_Point pixels); // While the page is dragged or glides.
    void SetPerforationLines(const std::vector<UT_Line>& lines);

private:
    void InitNameFont(bool small);
    void DrawFrame();
    void SetNameText();
    void MoveNodes();
    void MakePerforationNode(const UT_Line& line);

    std::string font_face_;
    vwd_font name_font_;
    AV_Cell cell_;
    AV_PagePlace place_;
    UT_Point shift_;
    std::string name_;
    std::vector<UT_Line> lines_;

    VWDX_Node name_text_;
    VWDX_Node marks_;
    VWDX_Node outline_;
    std::array<VWDX_Node, 4> shadows_;
    VWDX_Node frame_group_;
    VWDX_Node picture_clip_;
    VWDX_Node clipped_picture_;
    VWDX_Node sheet_;
    VWDX_Node page_group_;
    std::vector<VWDX_Node> perforations_;
    VWDX_Node perforation_group_;
};

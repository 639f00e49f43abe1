// A small picture of the album's page with the part inside its margins shaded. Where pages face
// each other it shows two.
#pragma once

#include <array>
#include <vector>

#include "albumist/settings/printer/values.h"
#include "albumist/toolkit/statics/node_static.h"

class ASG_Orchestrator;

struct ASG_PreviewPage {
    platform::Rect page;
    platform::Rect inside;
};

// The first page, and behind it the facing one if there is one. None when there is no room.
std::vector<ASG_PreviewPage> ASG_PlacePreviewPages(const platform::Rect& area, const ASG_Size& page,
                                                   const ASG_Margins& margins, ASG_SwapMode swap);

class ASG_MarginsPreview : public VQK_NodeStatic {
public:
    struct Look {
        int border = 0;
        platform::Colour page;
        platform::Colour outline;
        platform::Colour inside;
    };

    // Before the window is subclassed.
    void Init(VQK_Root& root, const Look& look);
    void UpdatePreview(ASG_Orchestrator& settings);

private:
    struct PageNodes {
        VWDX_Node page;
        VWDX_Node inside;
        VWDX_Node outline;
        VWDX_Node group;
    };

    void InitPreview(const Look& look);
    void Relayout() override;
    void PlacePages();

    int border_ = 0;
    ASG_Size page_;
    ASG_Margins margins_{};
    ASG_SwapMode swap_ = ASG_SwapMode::none;
    std::array<PageNodes, 2> pages_;
    VWDX_Node pages_group_;
    VWDX_Node backdrop_;
};

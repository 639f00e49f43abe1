// One picture for each state, shown by one leaf. The owner puts the leaf into a group, places the
// set and gives it a state, the last two in any order; until then nothing is shown.
#pragma once

#include <optional>

#include "albumist/screen/bridge/node.h"
#include "albumist/screen/bridge/picture.h"
#include "albumist/toolkit/look/states.h"

class VQK_StateImageSet {
public:
    // The normal state must have a picture. With user data, hit tests find the leaf.
    VQK_StateImageSet(const VWDX_Display& display, const VQK_StateIds& ids, bool has_alpha,
                      const VWDX_UserData& user_data = {});
    // The same picture in every state.
    VQK_StateImageSet(const VWDX_Display& display, const RC_Ptr<VWDC_Image>& picture,
                      bool has_alpha, const VWDX_UserData& user_data = {});

    VWDX_Node& GetNode() { return node_; }
    platform::Size GetSize() const { return pictures_[VQK_NORMAL]->size(); }
    const platform::Rect& GetRect() const { return rect_; }
    VQK_State state() const { return state_; }

    void Place(const platform::Rect& rect); // Stretched.
    void PlaceAligned(const platform::Rect& rect, VQK_Align horizontal, VQK_Align vertical);
    void SetState(VQK_State state);

private:
    struct Alignment {
        VQK_Align horizontal;
        VQK_Align vertical;
    };

    void MakeLeaf(const VWDX_Display& display, const VWDX_UserData& user_data);
    void Update();
    vwd_matrix Placement(platform::Size picture) const;

    std::array<RC_Ptr<VWDC_Image>, VQK_state_count> pictures_;
    bool has_alpha_;
    VWDX_Node node_;
    const VWDC_Image* in_leaf_ = nullptr;
    VQK_State state_ = VQK_HIDDEN;
    platform::Rect rect_;
    std::optional<Alignment> alignment_; // Else stretched.
    std::optional<vwd_matrix> placement_;
    platform::Size hit_size_;
};

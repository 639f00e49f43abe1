// A box of any size from nine pictures for each state: the corners keep their size, the edges are
// stretched along, the centre both ways. Any piece may be missing. It is shown once it has a place
// and a state.
#pragma once

#include <optional>

#include "albumist/screen/bridge/node.h"
#include "albumist/screen/bridge/picture.h"
#include "albumist/toolkit/look/states.h"

// Where the pieces lie, given their sizes; a missing piece has the size 0 by 0. Where corners
// disagree about a margin, the later one in reading order holds.
std::array<platform::Rect, VQK_piece_count>
VQK_PlacePieces(const std::array<platform::Size, VQK_piece_count>& sizes,
                const platform::Rect& rect);

class VQK_FrameSkin {
public:
    // With user data, hit tests find the whole rectangle.
    VQK_FrameSkin(const VWDX_Display& display, const VQK_FrameIds& ids, bool has_alpha = false,
                  const VWDX_UserData& user_data = {});

    VWDX_Node& GetNode() { return group_; }
    const platform::Rect& GetRect() const { return rect_; }
    VQK_State state() const { return state_; }

    void Place(const platform::Rect& rect);
    void SetState(VQK_State state);

private:
    struct Piece {
        VWDX_Node leaf; // Made when the piece is first shown.
        RC_Ptr<VWDC_Image> picture;
        bool is_flat = false; // The leaf is a rectangle in the colour of the picture.
        std::optional<vwd_matrix> placement;
    };

    void Update();
    void ShowPiece(size_t index, const RC_Ptr<VWDC_Image>& picture, const platform::Rect& place);

    VQK_FrameIds ids_;
    bool has_alpha_;
    std::array<Piece, VQK_piece_count> pieces_;
    VWDX_Node group_;
    VQK_State state_ = VQK_HIDDEN;
    platform::Rect rect_;
};

#include "albumist/toolkit/look/frame_skin.h"

#include "albumist/toolkit/look/pictures.h"

using namespace platform;

namespace {

// Of a picture that is opaque and the same all over.
std::optional<Colour> OnlyColourOf(const VWDX_Pixels& pixels) {
    const std::span all(pixels.data(), pixels.byte_count() / sizeof(uint32_t));
    const uint32_t opaque = all.empty() ? 0 : PixelOf(ColourOf(all[0]));
    if (all.empty() || !std::ranges::all_of(all, [&](uint32_t pixel) { return pixel == opaque; }))
        return {};
    return ColourOf(opaque);
}

} // namespace

std::array<Rect, VQK_piece_count> VQK_PlacePieces(const std::array<Size, VQK_piece_count>& sizes,
                                                  const Rect& rect) {
    enum { top_left, top, top_right, left, centre, right, bottom_left, bottom, bottom_right };
    const auto has = [&](int piece) { return sizes[piece].width > 0; };
    const auto [l, t, r, b] = rect;
    std::array<Rect, VQK_piece_count> places;
    Rect inner = rect; // What the pieces so far leave for the centre.
    if (has(top_left)) {
        places[top_left] = MakeRect({l, t}, sizes[top_left]);
        inner.left = places[top_left].right;
        inner.top = places[top_left].bottom;
    }
    if (has(top_right)) {
        places[top_right] = MakeRect({r - sizes[top_right].width, t}, sizes[top_right]);
        inner.right = places[top_right].left;
        inner.top = places[top_right].bottom;
    }
    if (has(bottom_left)) {
        places[bottom_left] = MakeRect({l, b - sizes[bottom_left].height}, sizes[bottom_left]);
        inner.left = places[bottom_left].right;
        inner.bottom = places[bottom_left].top;
    }
    if (has(bottom_right)) {
        inner.right = r - sizes[bottom_right].width;
        inner.bottom = b - sizes[bottom_right].height;
        places[bottom_right] = {inner.right, inner.bottom, r, b};
    }
    if (has(top))
        places[top] = {inner.left, t, inner.right, t + sizes[top].height};
    if (has(bottom)) {
        inner.bottom = b - sizes[bottom].height;
        places[bottom] = {inner.left, inner.bottom, inner.right, b};
    }
    if (has(left))
        places[left] = {l, inner.top, l + sizes[left].width, inner.bottom};
    if (has(right)) {
        inner.right = r - sizes[right].width;
        places[right] = {inner.right, inner.top, r, inner.bottom};
    }
    if (has(centre))
        places[centre] = inner;
    return places;
}

VQK_FrameSkin::VQK_FrameSkin(const VWDX_Display& display, const VQK_FrameIds& ids, bool has_alpha,
                             const VWDX_UserData& user_data)
    : ids_(ids), has_alpha_(has_alpha), group_(VWDX_Node::Group(display)) {
    group_.SetUserData(user_data);
}

void VQK_FrameSkin::Place(const Rect& rect) {
    if (std::exchange(rect_, rect) != rect)
        Update();
}

void VQK_FrameSkin::SetState(VQK_State state) {
    if (std::exchange(state_, state) != state)
        Update();
}

void VQK_FrameSkin::Update() {
    std::array<RC_Ptr<VWDC_Image>, VQK_piece_count> pictures;
    std::array<Size, VQK_piece_count> sizes;
    const bool shown = state_ != VQK_HIDDEN && !rect_.empty();
    for (size_t i = 0; shown && i < VQK_piece_count; ++i) {
        pictures[i] = VQK_LoadPicture(ids_[state_ * VQK_piece_count + i]);
        sizes[i] = pictures[i] ? pictures[i]->size() : Size();
    }
    const auto places = VQK_PlacePieces(sizes, rect_);
    for (size_t i = 0; i < VQK_piece_count; ++i) {
        // Edges have no room in a box that is smaller than its corners.
        if (!places[i].empty())
            ShowPiece(i, pictures[i], places[i]);
        else if (pieces_[i].leaf)
            pieces_[i].leaf.Show(false);
    }
    if (group_.HasUserData())
        group_.SetHitRect(shown ? rect_ : Rect());
}

// The renderer keeps all pixels of a stretched picture, but none of a rectangle in one colour, and
// the centre of a frame may be as large as the window.
void VQK_FrameSkin::ShowPiece(size_t index, const RC_Ptr<VWDC_Image>& picture, const Rect& place) {
    Piece& piece = pieces_[index];
    const VWDX_Display& display = group_.display();
    if (piece.picture != picture) {
        const std::optional<Colour> colour = OnlyColourOf(picture->pixels());
        if (!piece.leaf || piece.is_flat != colour.has_value()) {
            piece.leaf = colour
                             ? VWDX_Node::Rectangle(display, *colour)
                             : VWDX_Node(display, picture->MakeNode(display, nullptr, has_alpha_));
            piece.is_flat = colour.has_value();
            piece.placement.reset();
            group_.SetChild(static_cast<int>(index), piece.leaf);
        } else if (colour) {
            piece.leaf.SetColour(*colour);
        } else {
            picture->MakeNode(display, piece.leaf, has_alpha_);
        }
        piece.picture = picture;
    }
    const Size own = piece.is_flat ? Size{1, 1} : picture->size();
    const vwd_matrix placement = {.a = double(place.width()) / own.width,
                                  .d = double(place.height()) / own.height,
                                  .tx = double(place.left),
                                  .ty = double(place.top)};
    if (std::exchange(piece.placement, placement) != placement)
        piece.leaf.SetTransform(placement);
    piece.leaf.Show(true);
}

#include "albumist/toolkit/look/state_image_set.h"

#include "albumist/screen/bridge/matrices.h"
#include "albumist/toolkit/look/pictures.h"

using namespace platform;

namespace {

int AlignedStart(int start, int room, int length, VQK_Align alignment) {
    switch (alignment) {
    case VQK_Align::start:
        return start;
    case VQK_Align::centre:
        return start + (room - length) / 2;
    default:
        return start + room - length;
    }
}

} // namespace

VQK_StateImageSet::VQK_StateImageSet(const VWDX_Display& display, const VQK_StateIds& ids,
                                     bool has_alpha, const VWDX_UserData& user_data)
    : has_alpha_(has_alpha) {
    std::transform(ids.begin(), ids.end(), pictures_.begin(), VQK_LoadPicture);
    MakeLeaf(display, user_data);
}

VQK_StateImageSet::VQK_StateImageSet(const VWDX_Display& display, const RC_Ptr<VWDC_Image>& picture,
                                     bool has_alpha, const VWDX_UserData& user_data)
    : has_alpha_(has_alpha) {
    pictures_.fill(picture);
    MakeLeaf(display, user_data);
}

void VQK_StateImageSet::MakeLeaf(const VWDX_Display& display, const VWDX_UserData& user_data) {
    in_leaf_ = pictures_[VQK_NORMAL].get();
    if (!in_leaf_)
        VWDX_ThrowEmpty();
    node_ = VWDX_Node(display, in_leaf_->MakeNode(display, nullptr, has_alpha_));
    node_.SetUserData(user_data);
}

void VQK_StateImageSet::Place(const Rect& rect) {
    rect_ = rect;
    alignment_.reset();
    Update();
}

void VQK_StateImageSet::PlaceAligned(const Rect& rect, VQK_Align horizontal, VQK_Align vertical) {
    rect_ = rect;
    alignment_ = {horizontal, vertical};
    Update();
}

void VQK_StateImageSet::SetState(VQK_State state) {
    state_ = state;
    Update();
}

vwd_matrix VQK_StateImageSet::Placement(Size picture) const {
    if (alignment_)
        return VWDX_MakeTranslation(
            AlignedStart(rect_.left, rect_.width(), picture.width, alignment_->horizontal),
            AlignedStart(rect_.top, rect_.height(), picture.height, alignment_->vertical));
    return {.a = double(std::max(rect_.width(), 1)) / picture.width,
            .d = double(std::max(rect_.height(), 1)) / picture.height,
            .tx = double(rect_.left),
            .ty = double(rect_.top)};
}

void VQK_StateImageSet::Update() {
    const VWDC_Image* picture = state_ == VQK_HIDDEN ? nullptr : pictures_[state_].get();
    node_.Show(picture != nullptr);
    if (!picture)
        return;
    if (picture != in_leaf_) {
        picture->MakeNode(node_.display(), node_, has_alpha_);
        in_leaf_ = picture;
    }
    if (const vwd_matrix placement = Placement(picture->size()); placement != placement_) {
        node_.SetTransform(placement);
        placement_ = placement;
    }
    if (hit_size_ != picture->size() && node_.HasUserData()) {
        hit_size_ = picture->size();
        node_.SetHitRect(MakeRect({}, hit_size_));
    }
}

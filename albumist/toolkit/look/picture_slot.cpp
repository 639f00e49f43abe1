#include "albumist/toolkit/look/picture_slot.h"

VQK_StateImageSet* VQK_PictureSlot::Show(VWDX_Node& group, int slot,
                                         const RC_Ptr<VWDC_Image>& picture) {
    if (picture != picture_) {
        picture_ = picture;
        shown_.reset();
        if (picture && !picture->pixels().empty()) {
            shown_.emplace(group.display(), picture, false);
            VQK_SmoothImage(shown_->GetNode());
            group.SetChild(slot, shown_->GetNode());
            shown_->SetState(VQK_NORMAL);
        }
    }
    return shown_ ? &*shown_ : nullptr;
}

void VQK_SmoothImage(VWDX_Node& leaf) {
    const VWDX_Display& display = leaf.display();
    VWDX_Check(display, vwd_set_image_hint(display, leaf, VWD_RENDER_HINT));
    VWDX_Check(display, vwd_set_image_smoothing(display, leaf, VWD_RENDER_SMOOTH));
}

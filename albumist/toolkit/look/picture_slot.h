// A slot of a group that shows an opaque picture, then another one, or none: the thumbnail of
// whichever item of a list is in this place.
#pragma once

#include "albumist/toolkit/look/state_image_set.h"

class VQK_PictureSlot {
public:
    // Answers what is to be placed; null without a picture. The same picture again costs nothing.
    VQK_StateImageSet* Show(VWDX_Node& group, int slot, const RC_Ptr<VWDC_Image>& picture);

private:
    RC_Ptr<VWDC_Image> picture_;
    std::optional<VQK_StateImageSet> shown_;
};

// For a photo that may be shown larger or smaller than it is.
void VQK_SmoothImage(VWDX_Node& leaf);

// A picture that leaves show: a skin, a thumbnail, a rendered item. On a dense screen it has more
// pixels than it takes room; a leaf made from it counts in plain pixels like everything else.
#pragma once

#include "albumist/foundation/reference.h"
#include "albumist/screen/bridge/pixels.h"
#include "platform/base/resource.h"
#include "platform/draw/geometry.h"

// The container of the program's own pictures. Throws when it cannot be opened.
const platform::Resources& VWDC_SkinResources();

class VWDC_Image : public RC_Base {
public:
    explicit VWDC_Image(VWDX_Pixels pixels = {}, int density = 1)
        : pixels_(std::move(pixels)), density_(density) {}

    // A skin picture of a module, or the program's own for this screen's density. One that is
    // missing throws; one whose header is wrong is empty. Of several frames the first is taken.
    static RC_Ptr<VWDC_Image> FromResource(const platform::Resources* module,
                                           const platform::ResourceName& id);
    static RC_Ptr<VWDC_Image> FromData(platform::ResourceData data, int density = 1);

    const VWDX_Pixels& pixels() const { return pixels_; }
    int density() const { return density_; }
    // In plain pixels.
    int width() const { return (pixels_.width() + density_ - 1) / density_; }
    int height() const { return (pixels_.height() + density_ - 1) / density_; }
    platform::Size size() const { return {width(), height()}; }

    // A new leaf at the origin, or `leaf` with this picture in place of its own and its placement
    // as it was. The leaf keeps the pixels alive. An empty picture throws a VWDX_Exception.
    vwd_node* MakeNode(vwd_context* context, vwd_node* leaf, bool has_alpha) const;

private:
    VWDX_Pixels pixels_;
    int density_;
};

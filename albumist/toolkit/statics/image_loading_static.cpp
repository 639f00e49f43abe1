#include "albumist/toolkit/statics/image_loading_static.h"

#include "albumist/toolkit/look/jpeg_pictures.h"

using namespace platform;

bool UT_ImageLoadingStatic::Attach(unsigned id, UT_FitMode mode, Size area) {
    const RC_Ptr<VWDC_Image> picture = LoadImage(id);
    const std::optional<vwd_matrix> placement = Fit(mode, picture ? picture->size() : Size(), area);
    if (!placement || !window())
        return false;
    BuildScene(BuildImageNode(*picture, *placement));
    return true;
}

std::optional<vwd_matrix> UT_ImageLoadingStatic::Fit(UT_FitMode mode, Size picture, Size area) {
    if (picture.width <= 0 || picture.height <= 0)
        return {};
    const double across = static_cast<double>(area.width) / picture.width;
    const double down = static_cast<double>(area.height) / picture.height;
    const double scale = mode == UT_FitMode::inside ? std::min(across, down)
                         : mode == UT_FitMode::fill ? std::max(across, down)
                                                    : 1;
    if (scale <= 0)
        return {};
    const auto centred = [&](int room, int length) {
        return room >= 1 ? (room - length * scale) / 2 : 0;
    };
    return vwd_matrix{.a = scale,
                      .d = scale,
                      .tx = centred(area.width, picture.width),
                      .ty = centred(area.height, picture.height)};
}

VWDX_Node UT_ImageLoadingStatic::BuildImageNode(const VWDC_Image& picture,
                                                const vwd_matrix& placement) const {
    VWDX_Node image(display(), picture.MakeNode(display(), nullptr, false));
    image.SetTransform(placement);
    return image;
}

void UT_ImageLoadingStatic::BuildScene(VWDX_Node image) {
    VWDX_Node background = MakeBackground();
    SetRoot(VWDX_Node::Group(display(), VWD_GROUP_OVER, {image, background}));
    image_ = std::move(image);
    background_ = std::move(background);
}

void UT_ImageLoadingStatic::PostNcDestroy() {
    image_ = {};
    background_ = {};
}

RC_Ptr<VWDC_Image> UT_JpegStatic::LoadImage(unsigned id) {
    return VQK_LoadJpegResource(id);
}

#include "albumist/toolkit/look/jpeg_pictures.h"

#include "albumist/foundation/picture.h"
#include "albumist/foundation/resource.h"
#include "platform/draw/density.h"

namespace {

RC_Ptr<VWDC_Image> PictureOfJpeg(const IM_JpegImage& jpeg, int density) {
    const auto decoded = jpeg.Decode(false);
    if (!decoded)
        return nullptr;
    return RC_Make<VWDC_Image>(
        VWDX_Pixels(decoded->width(), decoded->height(), decoded->pixels().data()), density);
}

} // namespace

RC_Ptr<VWDC_Image> VQK_ReadJpegFile(const std::string& path) {
    return PictureOfJpeg(IM_JpegImage(path), 1);
}

RC_Ptr<VWDC_Image> VQK_DecodeJpeg(std::span<const uint8_t> bytes, int density) {
    return PictureOfJpeg(IM_JpegImage(bytes), density);
}

RC_Ptr<VWDC_Image> VQK_LoadJpegResource(const platform::ResourceName& id,
                                        platform::ResourceName (*type)(int)) {
    const int density = platform::GetDensity();
    return VQK_DecodeJpeg(UT_LoadResource(id, type(density), &VWDC_SkinResources()), density);
}

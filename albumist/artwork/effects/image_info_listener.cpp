#include "albumist/artwork/effects/image_info_listener.h"

#include "albumist/gob/render/image_info.h"

int L2AB_ImageInfoListener::QueryImage(const std::string& path) {
    std::string error;
    if (const std::optional<IID_ImageInfo> info = IID_ReadImageInfo(path, error))
        OnImageInfo(info->width, info->height, info->width_mm, info->height_mm,
                    static_cast<double>(info->time));
    else
        OnImageError(error);
    return 1;
}

bool L2AB_ImageInfoListener::Tell(const LFX_Vector& size, double& width, double& height) const {
    width = size.x;
    height = size.y;
    return valid_;
}

bool L2AB_ImageInfoListener::GetPhysicalSize(double& width, double& height) {
    return Tell(physical_size_, width, height);
}

bool L2AB_ImageInfoListener::GetPixelSize(double& width, double& height) {
    return Tell(pixel_size_, width, height);
}

void L2AB_ImageInfoListener::OnImageInfo(double pixel_width, double pixel_height,
                                         double physical_width, double physical_height, double) {
    pixel_size_ = {pixel_width, pixel_height};
    physical_size_ = {physical_width, physical_height};
    valid_ = true;
}

void L2AB_ImageInfoListener::OnImageError(std::string_view) {
    pixel_size_ = physical_size_ = {};
    valid_ = false;
}

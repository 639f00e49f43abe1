// Tells the effects engine how large a picture file is, by the same rules as hold for photos: GIF
// files and files with LZW compression have no size, and so draw nothing.
//
// It looks at the file right on the engine's thread. So the program's thread, which waits for the
// engine, never waits behind the image worker's thumbnails as well.
#pragma once

#include "albumist/LustraEffects/Lfx/module.h"

class L2AB_ImageInfoListener : public LFX_ImageInfoInterface {
public:
    int QueryImage(const std::string& path) override; // Not 0, whatever it finds.
    // False, and sizes of 0, when the last query failed.
    bool GetPhysicalSize(double& width, double& height) override;
    bool GetPixelSize(double& width, double& height) override;
    void OnImageInfo(double pixel_width, double pixel_height, double physical_width,
                     double physical_height, double modified) override;
    void OnImageError(std::string_view text) override;

private:
    bool Tell(const LFX_Vector& size, double& width, double& height) const;

    LFX_Vector pixel_size_;
    LFX_Vector physical_size_;
    bool valid_ = false;
};

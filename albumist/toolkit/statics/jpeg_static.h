// A static with a JPEG picture in its middle: at its own size and cut off, or with `fit` as large
// as there is room. A picture that cannot be read leaves it empty.
#pragma once

#include "albumist/screen/bridge/picture.h"
#include "albumist/toolkit/statics/node_static.h"

class VQK_JpegStatic : public VQK_NodeStatic {
public:
    void LoadFile(const std::string& path, bool fit);
    void LoadMemory(std::span<const uint8_t> bytes, bool fit);
    void LoadResource(const platform::ResourceName& id, bool fit); // Throws when it is missing.
    void ShowJpeg(RC_Ptr<VWDC_Image> picture, bool fit);           // Or none.

protected:
    void Relayout() override;

private:
    void LayOutPicture();

    RC_Ptr<VWDC_Image> picture_;
    bool fit_ = true;
};

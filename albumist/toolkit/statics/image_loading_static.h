// A static of a plain dialog that shows one of the program's pictures, centred on the dialog's
// colour.
//
//     UT_JpegStatic picture;
//     picture.Create(place, page);
//     picture.Attach(IDB_EXPORT_FOLDER, UT_FitMode::inside, place.size());
#pragma once

#include <optional>

#include "albumist/screen/bridge/picture.h"
#include "albumist/toolkit/statics/vwd_static.h"

enum class UT_FitMode {
    inside,  // All of the picture shows.
    fill,    // It covers the area and is cut off.
    natural, // It keeps its size.
};

class UT_ImageLoadingStatic : public UT_VwdStatic {
public:
    // After Create, as often as wanted. False, with the scene as it was, when there is nothing to
    // show; a resource that is missing throws.
    bool Attach(unsigned id, UT_FitMode mode, platform::Size area);

    // Where a picture lies in an area; none when it would have no size.
    static std::optional<vwd_matrix> Fit(UT_FitMode mode, platform::Size picture,
                                         platform::Size area);

protected:
    virtual RC_Ptr<VWDC_Image> LoadImage(unsigned id) = 0; // Null when it cannot be read.
    void PostNcDestroy() override;

private:
    VWDX_Node BuildImageNode(const VWDC_Image& picture, const vwd_matrix& placement) const;
    void BuildScene(VWDX_Node image);

    VWDX_Node image_;
    VWDX_Node background_;
};

class UT_JpegStatic : public UT_ImageLoadingStatic {
protected:
    RC_Ptr<VWDC_Image> LoadImage(unsigned id) override;
};

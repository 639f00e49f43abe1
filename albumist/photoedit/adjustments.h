// What a person sets about a photo's colours: each value has a slider, and a place in the album.
#pragma once

#include <algorithm>
#include <cmath>

#include "albumist/document/album_photos.h"
#include "albumist/language/photo_editor.h"

struct PV_Adjustment {
    uint32_t label;
    uint32_t slider;
    double most; // At the right end of the slider, and -most at the left.
    double (AB_AlbumPhotos::*get)(AB_AlbumPhotos::Item photo);
    void (AB_AlbumPhotos::*set)(AB_AlbumPhotos::Item photo, double value, bool checkpoint);
};

// Of a slider. Its middle is 0.
constexpr int PV_slider_end = 100;
inline int PV_PositionOf(const PV_Adjustment& adjustment, double value) {
    const double share = std::clamp(value / adjustment.most, -1., 1.);
    return static_cast<int>(std::lround(share * PV_slider_end));
}

// Colour ends in black and white. Light that is changed further leaves little of a photo.
inline constexpr PV_Adjustment PV_adjustments[] = {
    {IDC_COLOUR_LABEL, IDC_COLOUR_SLIDER, 1, &AB_AlbumPhotos::PhotoGetColour,
     &AB_AlbumPhotos::PhotoSetColour},
    {IDC_BRIGHTNESS_LABEL, IDC_BRIGHTNESS_SLIDER, 0.5, &AB_AlbumPhotos::PhotoGetBrightness,
     &AB_AlbumPhotos::PhotoSetBrightness},
    {IDC_CONTRAST_LABEL, IDC_CONTRAST_SLIDER, 0.5, &AB_AlbumPhotos::PhotoGetContrast,
     &AB_AlbumPhotos::PhotoSetContrast},
};

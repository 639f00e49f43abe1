// What a person sets about a photo's colours: each value has a slider, and a place in the album.
#pragma once

#include "albumist/document/album_doc.h"
#include "albumist/language/photo_editor.h"

struct PV_Adjustment {
    uint32_t label;
    uint32_t slider;
    double most; // At the right end of the slider, and -most at the left.
    double (AB_AlbumDoc::*get)(AB_AlbumDoc::Item photo);
    void (AB_AlbumDoc::*set)(AB_AlbumDoc::Item photo, double value, bool checkpoint);
};

// Colour ends in black and white. Light that is changed further leaves little of a photo.
inline constexpr PV_Adjustment PV_adjustments[] = {
    {IDC_COLOUR_LABEL, IDC_COLOUR_SLIDER, 1, &AB_AlbumDoc::PhotoGetColour,
     &AB_AlbumDoc::PhotoSetColour},
    {IDC_BRIGHTNESS_LABEL, IDC_BRIGHTNESS_SLIDER, 0.5, &AB_AlbumDoc::PhotoGetBrightness,
     &AB_AlbumDoc::PhotoSetBrightness},
    {IDC_CONTRAST_LABEL, IDC_CONTRAST_SLIDER, 0.5, &AB_AlbumDoc::PhotoGetContrast,
     &AB_AlbumDoc::PhotoSetContrast},
};

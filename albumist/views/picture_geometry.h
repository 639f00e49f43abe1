// Which picture a graphic object needs to be sharp on the screen, and where any picture of it goes.
//
// The turn of an object is rendered into its picture, so that the right one always lies upright on
// whole pixels. `placement` maps the object's own units to those of the page.
#pragma once

#include <optional>

#include "albumist/foundation/geometry.h"

// The object is turned anticlockwise about the middle of the rectangle, and the picture shows what
// then lies in it.
struct AV_PictureShape {
    UT_Rect rect;
    platform::Size pixels; // Real ones.
    double rotation = 0;
};

// None for an object that covers no pixel.
std::optional<AV_PictureShape> AV_ExactPicture(const UT_Rect& bounds, const UT_Matrix& placement,
                                               const UT_Matrix& view_matrix, int density);

// From the pixels of a picture to the page. One that is off by less than a pixel is put on the
// grid.
UT_Matrix AV_PlacePicture(const AV_PictureShape& picture, const UT_Matrix& placement,
                          const UT_Matrix& view_matrix, int density);

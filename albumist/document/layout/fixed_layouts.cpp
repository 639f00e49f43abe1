// Layouts that put each photo into a box of its own.
#include "albumist/document/layout/photos.h"

#include <cmath>
#include <numbers>

namespace {

struct Size {
    double width, height;
    double area() const { return width * height; }
};

// The largest size of an aspect ratio that fits a box.
Size fit(double aspect, Size box) {
    return box.height * aspect <= box.width ? Size{box.height * aspect, box.height}
                                            : Size{box.width, box.width / aspect};
}

void AL_FitToBox(Size box, Rectangles photos, bool allowTurning, CameraTurn cameraTurn) {
    constexpr double straight = 1e-6;
    for (AL_Rect& photo : photos) {
        const double aspect = photo.width / photo.height;
        const Size upright = fit(aspect, box);
        const Size turned = fit(aspect, {box.height, box.width});
        const bool turn = allowTurning && turned.area() - upright.area() > 0.00001;
        photo.width = turn ? turned.width : upright.width;
        photo.height = turn ? turned.height : upright.height;
        if (turn && std::abs(std::cos(photo.rotation)) > straight)
            photo.rotation =
                cameraTurn == CameraTurn::clockwise ? -std::numbers::pi / 2 : std::numbers::pi / 2;
        else if (!turn && std::abs(std::sin(photo.rotation)) > straight)
            photo.rotation = 0;
    }
}

void AL_SetCentres(const std::vector<AL_Point>& centres, Rectangles photos) {
    for (size_t i = 0; i < photos.size(); ++i) {
        photos[i].x = centres[i].x;
        photos[i].y = centres[i].y;
    }
}

// Photos for which there is no box stay where they are.
void fillBoxes(const AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos,
               bool allowTurning) {
    if (!area.fixed)
        return;
    const AL_FixedSettings& fixed = *area.fixed;
    const Rectangles boxed = photos.first(std::min(fixed.centres.size(), photos.size()));
    AL_FitToBox({fixed.photoWidth, fixed.photoHeight}, boxed, allowTurning, cameraTurn);
    AL_SetCentres(fixed.centres, boxed);
}

} // namespace

void AL_LayoutFromSettings(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos, bool) {
    const bool isGrid = area.fixed && area.fixed->specialType == "rows_and_columns";
    fillBoxes(area, cameraTurn, photos, !isGrid);
}

void AL_LayoutFixedExact(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos, bool) {
    fillBoxes(area, cameraTurn, photos, false);
}

void AL_LayoutFixedScaled(AL_PageArea& area, CameraTurn cameraTurn, Rectangles photos, bool) {
    fillBoxes(area, cameraTurn, photos, false);
    for (AL_Rect& photo : photos)
        scale(photo, sizeScale(area));
}

// What a person can do to the photos on the pages, and what there is to ask about them.
#pragma once

#include <span>
#include <string>
#include <string_view>

#include "albumist/document/album_records.h"
#include "albumist/foundation/geometry.h"
#include "albumist/foundation/reference.h"

class AB_AlbumDoc;
class O_Gob;

class AB_AlbumPhotos {
public:
    using Item = const ici::Value&;
    using Items = std::span<const ici::Root>;

    explicit AB_AlbumPhotos(AB_AlbumDoc& document) : document_(document) {}

    std::string PhotoGetImagePath(Item photo);
    int PhotoGetAreaInPixels(Item photo);
    ici::Root PhotoGetInfo(Item photo);
    ici::Root PhotoGetPhotoViewInfo(Item photo);
    ici::Root PhotoGetTextAndArt(Item photo);
    ici::Root PhotoGetScriptGob(Item photo);
    RC_Ptr<O_Gob> PhotoGetGob(Item photo);
    UT_Rect GetMaximumSize(Item item); // Of a photo, a text or clip art.

    void PhotoRemove(Item photo);
    void RaisePhoto(Item photo); // When another one lies over it.
    // `in_place` mirrors it where it lies on the page, turned or not.
    void PhotoFlipTopBottom(Item photo, bool in_place);
    void PhotoFlipLeftRight(Item photo, bool in_place);
    void PhotoFixRotation(Item photo, double angle);
    void PhotoUnlockPosition(Item photo); // Leaves a pending change.
    // `with_others` says that it is one of several photos that are moved at once.
    void PhotoUserTransform(Item photo, const UT_Matrix& matrix, bool translated, bool scaled,
                            bool rotated, Item to_page = {}, bool with_others = false);
    // Both checkpoint.
    void PhotoSetCropBounds(Item photo, double xmin, double ymin, double xmax, double ymax);
    void PhotoRemoveCropBounds(Item photo);

    double PhotoGetColour(Item photo);
    double PhotoGetBrightness(Item photo);
    double PhotoGetContrast(Item photo);
    bool PhotoGetAutoCorrect(Item photo);
    void PhotoSetColour(Item photo, double value, bool checkpoint);
    void PhotoSetBrightness(Item photo, double value, bool checkpoint);
    void PhotoSetContrast(Item photo, double value, bool checkpoint);
    void PhotoSetAutoCorrect(Item photo, bool on, bool checkpoint);
    // Both checkpoint, and answer how many other photos are like this one now.
    int PhotoSetAdjustmentsOnPage(Item photo, const PhotoAdjustments& adjustments);
    int PhotoSetAdjustmentsInAlbum(Item photo, const PhotoAdjustments& adjustments);

    // A photo that is on no page, for the artwork tools.
    ici::Root NewPhotoStruct(std::string_view path, double width_pixels, double height_pixels,
                             double width_mm, double height_mm);
    void EditPhotoExternally(Item photo);

private:
    int SetAdjustments(std::string_view function, Item photo, const PhotoAdjustments& adjustments);

    AB_AlbumDoc& document_;
};

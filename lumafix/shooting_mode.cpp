// Chooses the corrections from the way a photo was taken: what the photographer set by hand is
// left alone.
#include "lumafix/lumafix.h"

#include <algorithm>
#include <iterator>

namespace {

constexpr int standard = 0, landscape = 1, night = 3; // Exif scenes; 2 is a portrait

// The Exif flash values that say that the flash fired.
bool flash_fired(const TonixExifInfo& exif) {
    constexpr int16_t fired[] = {1,  5,  7,  9,  13, 15, 25, 29, 31,
                                 65, 69, 71, 73, 77, 79, 89, 93, 95};
    return exif.exif22 != 0 && std::ranges::find(fired, exif.flash) != std::end(fired);
}

uint32_t whole_seconds(const TonixExifInfo& exif) {
    return exif.exposureDen == 0 ? 0 : exif.exposureNum / exif.exposureDen;
}

} // namespace

int16_t SetPZParamAlbumist(TonixParam* param, const TonixExifInfo* exif, int32_t mediaType) {
    if (!param || !exif)
        return TonixRefused;
    param->flags = 0;
    param->mode = 0;
    if (exif->customRendered == 1)
        return TonixSuccess;

    const bool flash = flash_fired(*exif);
    const bool long_exposure = whole_seconds(*exif) != 0;
    const int scene = exif->sceneCaptureType <= night ? exif->sceneCaptureType : standard;
    auto allow = [param](uint16_t correction) {
        param->flags = static_cast<uint16_t>(param->flags | correction);
    };

    if (exif->whiteMode == 0)
        allow(TonixColourCast);
    if (exif->exif22 == 1 &&
        ((scene == landscape && (!flash || !long_exposure)) || (scene == night && !flash))) {
        allow(TonixGiveStrength);
        param->strength = 130;
    }
    if (exif->exposureMode != 0)
        return TonixSuccess;

    if (!flash && (scene == standard || scene == landscape))
        allow(TonixToneRange);
    allow(TonixToneCurve);
    const int lighting = long_exposure && flash ? night : scene;
    param->mode = static_cast<int16_t>(1 + 4 * lighting + (flash ? 2 : 0) + (mediaType ? 1 : 0));
    return TonixSuccess;
}

#include "lumafix/lumafix.h"

#include "lumafix/correction_matrix.h"
#include "lumafix/lattice.h"
#include "lumafix/photo_analysis.h"
#include "lumafix/photo_record.h"
#include "lumafix/tone_curve.h"

#include <cstdlib>
#include <cstring>
#include <new>

namespace lumafix {
namespace {

// Null when the photo keeps its tones. Where the range is stretched a good way already, a curve on
// top of it would be too much.
std::optional<ToneCurve> tone_curve_for(const TonixHandle& photo, const PhotoAnalysis& analysis,
                                        const TonixParam& param) {
    if (!(param.flags & TonixToneCurve))
        return std::nullopt;
    const bool stretched = analysis.corrects && (param.flags & TonixToneRange);
    if (stretched && std::abs(analysis.target_bright - analysis.bright.level) +
                             std::abs(analysis.target_dark - analysis.dark.level) >=
                         30)
        return std::nullopt;
    ToneRequest request{param.mode, stretched, analysis.dark.level, analysis.bright.level, {}};
    for (size_t level = 0; level < request.counts.size(); ++level)
        request.counts[level] = photo.statistics.luminance[level].samples;
    return build_tone_curve(request);
}

int16_t calculate(TonixHandle& photo, const TonixParam& param) {
    photo.forget_table();
    const PhotoAnalysis analysis = analyse_photo(photo.statistics, param.flags, param.strength);
    photo.mean_chroma = static_cast<int16_t>(analysis.mean_chroma);
    const std::optional<ToneCurve> curve = tone_curve_for(photo, analysis, param);
    photo.curve = curve.value_or(identity_curve());

    TonixResult correction = make_correction(analysis, param.flags);
    std::ranges::copy(photo.curve, correction.curve);
    if (analysis.corrects || curve) {
        if (const int16_t status = TonixMakeConvesionTBL(&photo, &param, &correction))
            return status;
        if (param.lut.data && photo.has_table())
            std::memcpy(param.lut.data, photo.table.data(), photo.table.size());
    } else {
        // The photo is left alone: its pixels only go through what the caller wants behind it.
        photo.outputChain = param.outputChain;
    }
    if (param.result) {
        correction.reserved = param.result->reserved;
        *param.result = correction;
    }
    photo.status |= TonixHandle::calculated;
    return TonixSuccess;
}

} // namespace
} // namespace lumafix

int16_t TonixAlloc(TonixHandle** handle) {
    if (!handle)
        return TonixRefused;
    *handle = new (std::nothrow) TonixHandle;
    return *handle ? TonixSuccess : TonixOutOfMemory;
}

int16_t TonixHistogram(TonixHandle* handle, const void* pixels, uint32_t width, uint32_t height,
                       int32_t rowStride, int16_t pixelStride, int32_t format, uint16_t flags,
                       int32_t) {
    using namespace lumafix;
    const bool with_chroma = flags & (TonixColourCast | TonixToneRange);
    const PixelOrder order = pixel_order(format);
    constexpr int pixel_bytes = 3;
    if (!is_photo(handle) || !pixels || std::abs(pixelStride) < pixel_bytes ||
        (height > 1 && std::abs(int64_t(rowStride)) < pixel_bytes) || order == PixelOrder::none ||
        !(with_chroma || (flags & TonixToneCurve)))
        return TonixRefused;
    gather_statistics(handle->statistics,
                      {static_cast<const uint8_t*>(pixels), width, height, rowStride, pixelStride},
                      order, with_chroma);
    return TonixSuccess;
}

int16_t TonixCalculate(TonixHandle* handle, TonixParam param) {
    return lumafix::is_photo(handle) ? lumafix::calculate(*handle, param)
                                     : static_cast<int16_t>(TonixRefused);
}

int16_t TonixFree(TonixHandle* handle) {
    if (!lumafix::is_photo(handle))
        return TonixRefused;
    handle->status = 0;
    delete handle;
    return TonixSuccess;
}

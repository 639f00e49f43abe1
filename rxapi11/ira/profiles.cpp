#include "rxapi11/ira/profiles.h"

#include "rxapi11/general/core.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <lcms2.h>
#include <numeric>

namespace {

using Profile = std::unique_ptr<void, decltype(&cmsCloseProfile)>;
using Transform = std::unique_ptr<void, decltype(&cmsDeleteTransform)>;

constexpr uint32_t opaque = 0xFF000000;

Transform to_srgb(const Profile& from, uint32_t pixel_format) {
    const Profile srgb(cmsCreate_sRGBProfile(), cmsCloseProfile);
    return {srgb ? cmsCreateTransform(from.get(), pixel_format, srgb.get(), TYPE_RGBA_8,
                                      INTENT_PERCEPTUAL, 0)
                 : nullptr,
            cmsDeleteTransform};
}

class colour_profile final : public img_profile {
public:
    colour_profile(Transform transform, bool inks) : transform(std::move(transform)), inks(inks) {}

    // The fourth byte is left alone, so the opacity stays where it is.
    void convert(std::span<uint32_t> pixels) const override {
        cmsDoTransform(transform.get(), pixels.data(), pixels.data(), uint32_t(pixels.size()));
        if (inks)
            for (uint32_t& pixel : pixels)
                pixel |= opaque;
    }

private:
    const Transform transform;
    const bool inks;
};

class grey_profile final : public img_profile {
public:
    explicit grey_profile(const Transform& transform) {
        std::array<uint8_t, 256> greys;
        std::iota(greys.begin(), greys.end(), uint8_t(0));
        cmsDoTransform(transform.get(), greys.data(), colours.data(), uint32_t(greys.size()));
    }

    void convert(std::span<uint32_t> pixels) const override {
        for (uint32_t& pixel : pixels)
            pixel = (pixel & opaque) | colours[pixel & 0xFF];
    }

private:
    std::array<uint32_t, 256> colours{};
};

// The many profiles that mean sRGB differ in how they round. That is hard to see in any colour but
// the pure ones, where a trace of another channel counts many levels; those are not asked.
bool changes_colours(const img_profile& profile) {
    constexpr uint32_t levels[] = {48, 96, 144, 200, 255};
    constexpr int rounding = 1;
    std::vector<uint32_t> before;
    for (uint32_t grey = 0; grey < 256; grey += 5)
        before.push_back(grey * 0x010101);
    for (const uint32_t red : levels)
        for (const uint32_t green : levels)
            for (const uint32_t blue : levels)
                before.push_back(red | green << 8 | blue << 16);
    std::vector<uint32_t> after = before;
    profile.convert(after);
    return !std::ranges::equal(
        std::as_bytes(std::span(before)), std::as_bytes(std::span(after)),
        [](std::byte a, std::byte b) { return std::abs(int(a) - int(b)) <= rounding; });
}

// What the pixels of a picture are, as far as the choice of a conversion goes.
enum class Pixels { colours, greys, inks };

// Read from the file itself, since the library's type for it has no room for an unknown one.
uint32_t colour_space(std::span<const uint8_t> profile) {
    constexpr size_t place = 16;
    uint32_t space = 0;
    for (const uint8_t byte : profile.subspan(place, 4))
        space = space << 8 | byte;
    return space;
}

// Some files have a profile for other colours than their own.
Ref<const img_profile> load(std::span<const uint8_t> bytes, Pixels pixels) {
    const Profile profile(cmsOpenProfileFromMem(bytes.data(), uint32_t(bytes.size())),
                          cmsCloseProfile);
    if (!profile)
        return nullptr;
    const uint32_t space = colour_space(bytes);
    if (space == cmsSigGrayData && pixels == Pixels::greys) {
        const Transform transform = to_srgb(profile, TYPE_GRAY_8);
        return transform ? make_counted<grey_profile>(transform) : nullptr;
    }
    const bool inks = pixels == Pixels::inks;
    if (space != (inks ? cmsSigCmykData : cmsSigRgbData))
        return nullptr;
    Transform transform = to_srgb(profile, inks ? TYPE_CMYK_8 : TYPE_RGBA_8);
    if (!transform)
        return nullptr;
    auto made = make_counted<colour_profile>(std::move(transform), inks);
    return inks || changes_colours(*made) ? made : nullptr;
}

struct KnownProfiles {
    struct Entry {
        pool_vector<uint8_t> bytes;
        Pixels pixels = Pixels::colours;
        Ref<const img_profile> profile;
    };
    std::array<Entry, 8> entries;
    size_t next = 0;
};

} // namespace

Ref<const img_profile> img_use_profile(Core& core, const img_picture& picture) {
    if (picture.profile.empty() || picture.colours == img_colours::lab)
        return nullptr;
    const Pixels pixels = picture.colours == img_colours::cmyk ? Pixels::inks
                          : picture.info.colour_channels == 1  ? Pixels::greys
                                                               : Pixels::colours;
    KnownProfiles& known = core.state<KnownProfiles>();
    for (const auto& entry : known.entries)
        if (entry.pixels == pixels && entry.bytes == picture.profile)
            return entry.profile;
    auto& entry = known.entries[known.next++ % known.entries.size()];
    entry = {picture.profile, pixels, load(picture.profile, pixels)};
    return entry.profile;
}

#include <cmath>
#include <cstring>

#include "albumist/screen/vwd_int.h"

namespace {

// Bytes are added in pairs of two: every other byte of a pixel has a free one above it, which takes
// what the sum of four carries.
constexpr uint32_t even_bytes = 0x00FF00FF;

uint32_t HalveBlock(uint32_t a, uint32_t b, uint32_t c, uint32_t d, uint32_t bias) {
    const auto sum = [&](int shift) {
        return (a >> shift & even_bytes) + (b >> shift & even_bytes) + (c >> shift & even_bytes) +
               (d >> shift & even_bytes) + bias;
    };
    return (sum(0) >> 2 & even_bytes) | (sum(8) >> 2 & even_bytes) << 8;
}

// The same for four blocks at once, from eight pixels of each row.
using FourPixels [[gnu::vector_size(16)]] = uint32_t;

void HalveFourBlocks(const uint32_t* upper, const uint32_t* lower, uint32_t* out, uint32_t bias) {
    const auto load = [](const uint32_t* from) {
        FourPixels pixels;
        std::memcpy(&pixels, from, sizeof pixels);
        return pixels;
    };
    const FourPixels above[] = {load(upper), load(upper + 4)};
    const FourPixels below[] = {load(lower), load(lower + 4)};
    const auto sum = [&](int shift) {
        const auto column = [&](int i) {
            return (above[i] >> shift & even_bytes) + (below[i] >> shift & even_bytes);
        };
        const FourPixels left = column(0);
        const FourPixels right = column(1);
        return __builtin_shufflevector(left, right, 0, 2, 4, 6) +
               __builtin_shufflevector(left, right, 1, 3, 5, 7) + bias;
    };
    const FourPixels halved = (sum(0) >> 2 & even_bytes) | (sum(8) >> 2 & even_bytes) << 8;
    std::memcpy(out, &halved, sizeof halved);
}

// Pixels beyond the right or lower edge count as 0.
void HalveRow(const uint32_t* upper, const uint32_t* lower, int width, uint32_t* out,
              uint32_t bias) {
    int x = 0;
    for (; x + 7 < width; x += 8, out += 4)
        HalveFourBlocks(upper + x, lower + x, out, bias);
    for (; x + 1 < width; x += 2)
        *out++ = HalveBlock(upper[x], upper[x + 1], lower[x], lower[x + 1], bias);
    if (x < width)
        *out = HalveBlock(upper[x], 0, lower[x], 0, bias);
}

// The rounding goes up at every other level only, so that small levels do not get lighter.
vwd_mip_level Halve(const vwd_mip_level& from, size_t level) {
    const vwd_image& image = *from.image;
    vwd_mip_level half;
    half.image = vwd_img_create(image.pack_format, (image.width + 1) / 2, (image.height + 1) / 2);
    half.scale = from.scale * 2;
    half.odd_flags = from.odd_flags | (image.width % 2 != 0 ? VWD_ODD_WIDTH : 0) |
                     (image.height % 2 != 0 ? VWD_ODD_HEIGHT : 0);
    const uint32_t bias = level % 2 != 0 ? 0x00020002 : 0x00010001;
    const vwd_image_lock lock(half.image.get(), true);
    const std::vector<uint32_t> nothing(image.height % 2 != 0 ? static_cast<size_t>(image.width)
                                                              : 0);
    for (int y = 0; y < image.height; y += 2)
        HalveRow(image.row(y), y + 1 < image.height ? image.row(y + 1) : nothing.data(),
                 image.width, half.image->row(y / 2), bias);
    return half;
}

void AddSmallerLevels(vwd_mip_pyramid& pyramid) {
    const vwd_image& image = *pyramid.levels[0].image;
    size_t count = 1;
    while (int64_t{1} << (count - 1) < std::max(image.width, image.height))
        ++count;
    pyramid.levels.reserve(count);
    while (pyramid.levels.size() < count) {
        const vwd_image_lock lock(pyramid.levels.back().image.get(), false);
        pyramid.levels.push_back(Halve(pyramid.levels.back(), pyramid.levels.size()));
    }
}

double Halvings(double scale) {
    return scale >= 1 ? 0 : std::max(0.0, -std::log2(scale));
}

} // namespace

vwd_image_source vwd_img_prepare(vwd_context& context, vwd_image& image, bool wants_pyramid) {
    vwd_image_source source;
    if (!wants_pyramid) {
        source.image = vwd_img_share(&image);
        return source;
    }
    const vwd_image_lock lock(&image, false); // A new image has no pixels before.
    const bool packable = image.pack_format != VWD_PACK_NONE;
    const vwd_pyramid_key key = {packable ? static_cast<const void*>(&image) : image.pixels,
                                 image.width, image.height, image.stride};
    auto [entry, fresh] = context.pyramids.try_emplace(key);
    if (fresh) {
        try {
            entry->second = std::make_unique<vwd_mip_pyramid>();
            entry->second->key = key;
            entry->second->levels.emplace_back().image = vwd_img_share(&image);
            AddSmallerLevels(*entry->second);
        } catch (...) {
            context.pyramids.erase(entry);
            throw;
        }
    } else {
        ++entry->second->uses;
    }
    source.pyramid = {entry->second.get(), {&context}};
    return source;
}

void vwd_pyramid_release(vwd_context& context, vwd_mip_pyramid* pyramid) {
    if (--pyramid->uses == 0)
        context.pyramids.erase(pyramid->key);
}

void vwd_pyramid_get_memory_usage(const vwd_mip_pyramid& pyramid, vwd_memory_usage& usage,
                                  bool with_record) {
    size_t bytes = with_record ? sizeof(vwd_mip_pyramid) : 0;
    for (const vwd_mip_level& level : pyramid.levels)
        bytes += sizeof level + vwd_img_memory_share(*level.image);
    usage.pyramids += bytes / static_cast<size_t>(pyramid.uses);
}

void vwd_image_source_size(const vwd_image_source& source, int& width, int& height) {
    const vwd_image* image = source.image.get();
    if (source.pyramid)
        image = source.pyramid->levels.empty() ? nullptr : source.pyramid->levels[0].image.get();
    width = image ? image->width : 0;
    height = image ? image->height : 0;
}

bool vwd_image_source_is_empty(const vwd_image_source& source) {
    int width = 0;
    int height = 0;
    vwd_image_source_size(source, width, height);
    return width == 0 || height == 0;
}

vwd_mip_choice vwd_mip_select_level(const vwd_mip_pyramid& pyramid, double scale) {
    const int last = static_cast<int>(pyramid.levels.size()) - 1;
    const double halvings = Halvings(scale);
    if (halvings >= last)
        return {last, last, last};
    const int level = vwd_floor_to_int(halvings);
    const double rest = halvings - level;
    if (rest < 0.1)
        return {level, level, level};
    if (rest < 0.9)
        return {level, level + 1, level};
    return {level + 1, level + 1, level + 1};
}

int vwd_mip_level_for_scale(double scale) {
    const double halvings = Halvings(scale);
    const int level = vwd_floor_to_int(halvings);
    return halvings - level < 0.9 ? level : level + 1;
}

#include "lumafix/photo_statistics.h"

#include "lumafix/hue.h"
#include "lumafix/lumafix.h"

#include <algorithm>

namespace lumafix {
namespace {

struct Sample {
    int luminance;
    int red;  // R-Y
    int blue; // B-Y

    int squared_chroma() const { return red * red + blue * blue; }
    // Black and white say nothing of the photo's tones: they are clipped, or a border.
    bool counts() const { return luminance != 0 && luminance != 255; }
};

template <PixelOrder order>
Sample read_sample(const uint8_t* pixel) {
    if constexpr (order == PixelOrder::ycbcr) {
        constexpr auto scaled = [](int chroma, int thousandths) {
            const int product = (chroma - 128) * thousandths;
            return (product + (product < 0 ? -500 : 500)) / 1000;
        };
        return {pixel[0], scaled(pixel[2], 1402), scaled(pixel[1], 1772)};
    } else {
        const int red = pixel[order == PixelOrder::rgb ? 0 : 2];
        const int green = pixel[1];
        const int blue = pixel[order == PixelOrder::rgb ? 2 : 0];
        const int luminance = (2 * blue + 9 * green + 5 * red) >> 4;
        return {luminance, red - luminance, blue - luminance};
    }
}

void add_hue_sample(PhotoStatistics& statistics, const Sample& sample) {
    const auto length = static_cast<size_t>(std::sqrt(sample.squared_chroma()));
    ++statistics.chroma_lengths[std::min(length, statistics.chroma_lengths.size() - 1)];
    constexpr size_t nearly_grey = 20;
    if (length > nearly_grey)
        ++statistics.hues[static_cast<size_t>(hue_angle(sample.red, sample.blue))];
}

void add_chroma(LuminanceBin& bin, const Sample& sample) {
    // Bright pixels of a strong colour are lamps and flowers, not the colour of the light.
    if (sample.luminance > 160 && sample.squared_chroma() >= 20000)
        return;
    ++bin.chroma_samples;
    bin.red += sample.red;
    bin.blue += sample.blue;
}

// Counts the luminances of one row. A long run of one value is a flat area, such as a wall or a
// painted border, and would outweigh the picture: it doesn't count.
class RunCounter {
public:
    explicit RunCounter(PhotoStatistics& statistics) : statistics_(statistics) {}
    ~RunCounter() { close(); }
    RunCounter(const RunCounter&) = delete;
    RunCounter& operator=(const RunCounter&) = delete;

    void add(int luminance) {
        if (luminance != luminance_) {
            close();
            luminance_ = luminance;
            length_ = 0;
        }
        ++length_;
    }

private:
    void close() {
        constexpr uint32_t longest_run = 48;
        if (length_ <= longest_run)
            statistics_.luminance[static_cast<size_t>(luminance_)].samples += length_;
    }

    PhotoStatistics& statistics_;
    int luminance_ = 0;
    uint32_t length_ = 0;
};

template <PixelOrder order>
void gather(PhotoStatistics& statistics, const PixelArea& area, bool with_chroma) {
    const uint32_t longer_side = std::max(area.width, area.height);
    const uint64_t luminance_step = longer_side / 641 + 1;
    const uint64_t hue_step = longer_side / 81 + 1;
    for (uint64_t y = 0; y < area.height; ++y) {
        const uint8_t* row = area.pixels + static_cast<ptrdiff_t>(y) * area.rowStride;
        auto sample_at = [&](uint64_t x) {
            return read_sample<order>(row + static_cast<ptrdiff_t>(x) * area.pixelStride);
        };
        if (with_chroma && y % hue_step == 0) {
            for (uint64_t x = 0; x < area.width; x += hue_step) {
                const Sample sample = sample_at(x);
                if (sample.counts())
                    add_hue_sample(statistics, sample);
            }
        }
        if (y % luminance_step != 0)
            continue;
        RunCounter runs(statistics);
        for (uint64_t x = 0; x < area.width; x += luminance_step) {
            const Sample sample = sample_at(x);
            if (!sample.counts())
                continue;
            if (with_chroma)
                add_chroma(statistics.luminance[static_cast<size_t>(sample.luminance)], sample);
            runs.add(sample.luminance);
        }
    }
}

} // namespace

PixelOrder pixel_order(int32_t format) {
    return format & TonixPixelsYCbCr ? PixelOrder::ycbcr
           : format & TonixPixelsBGR ? PixelOrder::bgr
           : format & TonixPixelsRGB ? PixelOrder::rgb
                                     : PixelOrder::none;
}

void gather_statistics(PhotoStatistics& statistics, const PixelArea& area, PixelOrder order,
                       bool with_chroma) {
    switch (order) {
    case PixelOrder::ycbcr:
        return gather<PixelOrder::ycbcr>(statistics, area, with_chroma);
    case PixelOrder::bgr:
        return gather<PixelOrder::bgr>(statistics, area, with_chroma);
    case PixelOrder::rgb:
        return gather<PixelOrder::rgb>(statistics, area, with_chroma);
    case PixelOrder::none:
        return;
    }
}

} // namespace lumafix

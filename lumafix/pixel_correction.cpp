// Runs pixels through the correction of a photo, and through the output chain behind it.
#include "lumafix/lattice.h"
#include "lumafix/lookup_engine.h"
#include "lumafix/photo_record.h"

#include <array>
#include <cstdlib>
#include <cstring>
#include <new>

namespace lumafix {
namespace {

enum class Space { ycbcr, rgb };

Space node_space(const TonixLutDesc& lattice) {
    return lattice.flags & TonixNodesYCbCr ? Space::ycbcr : Space::rgb;
}

Space entry_space(const TonixLutDesc& lattice) {
    return lattice.flags & TonixEntriesYCbCr ? Space::ycbcr : Space::rgb;
}

Space space_of(PixelOrder order) {
    return order == PixelOrder::ycbcr ? Space::ycbcr : Space::rgb;
}

// Y, Cb, Cr become R, G, B where needed, never the other way.
bool leads_to(Space from, Space to) {
    return from == to || to == Space::rgb;
}

struct PixelLayout {
    PixelOrder order;
    int sample_bytes;
    ptrdiff_t rowStride;
    ptrdiff_t pixelStride;

    // Strides that would make pixels or rows overlap belong to no picture.
    bool is_possible(uint32_t height) const {
        const ptrdiff_t pixel_bytes = 3 * sample_bytes;
        return order != PixelOrder::none && std::abs(pixelStride) >= pixel_bytes &&
               (height < 2 || std::abs(rowStride) >= pixel_bytes);
    }
};

struct Job {
    const uint8_t* source;
    uint8_t* destination;
    uint32_t width;
    uint32_t height;
    PixelLayout from;
    PixelLayout to;
};

// Pixels on their way: some thousand at a time, three samples each.
constexpr size_t batch_pixels = 2048;
template <class Sample>
using Batch = std::array<Sample, 3 * batch_pixels>;

void load_batch(const uint8_t* pixel, const PixelLayout& from, Space wanted, size_t count,
                uint8_t* samples) {
    const bool convert = from.order == PixelOrder::ycbcr && wanted == Space::rgb;
    const int first = from.order == PixelOrder::bgr ? 2 : 0;
    for (; count > 0; --count, pixel += from.pixelStride, samples += 3) {
        const Colour colour = convert ? rgb_from_ycbcr(pixel[0], pixel[1], pixel[2])
                                      : Colour{{pixel[first], pixel[1], pixel[2 - first]}};
        std::copy(std::begin(colour.samples), std::end(colour.samples), samples);
    }
}

void store_batch(const uint8_t* samples, Space space, const PixelLayout& to, size_t count,
                 uint8_t* pixel) {
    const bool convert = space == Space::ycbcr && to.order != PixelOrder::ycbcr;
    const int first = to.order == PixelOrder::bgr ? 2 : 0;
    for (; count > 0; --count, pixel += to.pixelStride, samples += 3) {
        const Colour colour = convert ? rgb_from_ycbcr(samples[0], samples[1], samples[2])
                                      : Colour{{samples[0], samples[1], samples[2]}};
        pixel[first] = colour.samples[0];
        pixel[1] = colour.samples[1];
        pixel[2 - first] = colour.samples[2];
    }
}

void store_wide_batch(const int16_t* samples, const PixelLayout& to, size_t count, uint8_t* pixel) {
    const int first = to.order == PixelOrder::bgr ? 2 : 0;
    for (; count > 0; --count, pixel += to.pixelStride, samples += 3) {
        const int16_t ordered[3] = {samples[first], samples[1], samples[2 - first]};
        std::memcpy(pixel, ordered, sizeof ordered);
    }
}

struct Stage {
    const TonixLutDesc* lattice;
    TonixLutTables tables;
};

// The lattices that the pixels of one call go through.
class Passage {
public:
    explicit Passage(const TonixHandle& photo) {
        if (photo.has_table())
            stages_.push_back({&photo.lattice, {}});
        for (const TonixLutDesc* member = photo.outputChain; member; member = member->next)
            stages_.push_back({member, {}});
        if (photo.has_table() && !photo.curve_in_table)
            curve_ = &photo.curve;
    }

    int16_t prepare(const Job& job) {
        Space space = space_of(job.from.order);
        int bits = 8;
        for (Stage& stage : stages_) {
            if (!takes_every_colour(*stage.lattice) || !stage.lattice->data || bits != 8 ||
                !leads_to(space, node_space(*stage.lattice)))
                return TonixRefused;
            if (const int16_t status = TonixBuildLutTables(*stage.lattice, stage.tables))
                return status;
            space = entry_space(*stage.lattice);
            bits = stage.lattice->outBits;
        }
        if (curve_ && first().outBits != 8)
            return TonixRefused;
        const bool wide = bits == 16;
        const Space wanted = space_of(job.to.order);
        return 8 * job.to.sample_bytes == bits && (wide ? space == wanted : leads_to(space, wanted))
                   ? TonixSuccess
                   : TonixRefused;
    }

    void correct_row(const Job& job, const uint8_t* source, uint8_t* destination, size_t width) {
        if (is_direct(job)) {
            run(stages_.front(), source, destination, width, job.from.pixelStride,
                job.to.pixelStride);
            return;
        }
        for (size_t done = 0; done < width; done += batch_pixels) {
            const size_t count = std::min(batch_pixels, width - done);
            const auto at = static_cast<ptrdiff_t>(done);
            correct_batch(job, source + at * job.from.pixelStride,
                          destination + at * job.to.pixelStride, count);
        }
    }

private:
    const TonixLutDesc& first() const { return *stages_.front().lattice; }

    // One lattice from R, G, B to R, G, B needs no batches.
    bool is_direct(const Job& job) const {
        return stages_.size() == 1 && !curve_ && job.from.order == PixelOrder::rgb &&
               job.to.order == PixelOrder::rgb && job.to.sample_bytes == 1 &&
               entry_space(first()) == Space::rgb;
    }

    static void run(const Stage& stage, const void* source, void* destination, size_t count,
                    ptrdiff_t source_step, ptrdiff_t destination_step) {
        TonixInterpolateLut(source, destination, count, source_step, destination_step, stage.tables,
                            *stage.lattice);
    }

    void applyCurve(uint8_t* samples, size_t count) const {
        const bool luminance_only = entry_space(first()) == Space::ycbcr;
        for (size_t i = 0; i < 3 * count; i += luminance_only ? 3 : 1)
            samples[i] = (*curve_)[samples[i]];
    }

    void correct_batch(const Job& job, const uint8_t* source, uint8_t* destination, size_t count) {
        uint8_t* samples = batch_.data();
        load_batch(source, job.from, node_space(first()), count, samples);
        Space space = node_space(first());
        for (const Stage& stage : stages_) {
            if (space != node_space(*stage.lattice))
                load_batch(samples, {PixelOrder::ycbcr, 1, 0, 3}, Space::rgb, count, samples);
            space = entry_space(*stage.lattice);
            if (stage.lattice->outBits == 16) {
                run(stage, samples, wideBatch_.data(), count, 3, 3);
                return store_wide_batch(wideBatch_.data(), job.to, count, destination);
            }
            run(stage, samples, samples, count, 3, 3);
            if (curve_ && &stage == &stages_.front())
                applyCurve(samples, count);
        }
        store_batch(samples, space, job.to, count, destination);
    }

    std::vector<Stage> stages_;
    const ToneCurve* curve_ = nullptr;
    Batch<uint8_t> batch_;
    Batch<int16_t> wideBatch_; // what a sixteen-bit lattice gives
};

// A photo that is left alone only changes from one order of samples to the other.
int16_t reorder(const Job& job) {
    if (job.to.sample_bytes != 1 || job.to.order == PixelOrder::ycbcr)
        return TonixRefused;
    Batch<uint8_t> samples;
    for (uint32_t y = 0; y < job.height; ++y) {
        const uint8_t* source = job.source + ptrdiff_t(y) * job.from.rowStride;
        uint8_t* destination = job.destination + ptrdiff_t(y) * job.to.rowStride;
        for (size_t left = job.width; left > 0;) {
            const size_t count = std::min(batch_pixels, left);
            load_batch(source, job.from, Space::rgb, count, samples.data());
            store_batch(samples.data(), Space::rgb, job.to, count, destination);
            source += ptrdiff_t(count) * job.from.pixelStride;
            destination += ptrdiff_t(count) * job.to.pixelStride;
            left -= count;
        }
    }
    return TonixSuccess;
}

int16_t correct_pixels(const TonixHandle& photo, const Job& job) {
    if (!photo.has_table() && !photo.outputChain)
        return reorder(job);
    Passage passage(photo);
    if (const int16_t status = passage.prepare(job))
        return status;
    for (uint32_t y = 0; y < job.height; ++y)
        passage.correct_row(job, job.source + ptrdiff_t(y) * job.from.rowStride,
                            job.destination + ptrdiff_t(y) * job.to.rowStride, job.width);
    return TonixSuccess;
}

} // namespace
} // namespace lumafix

int16_t TonixCorrection(TonixHandle* handle, const void* source, void* destination, uint32_t width,
                        uint32_t height, int32_t sourceRowStride, int32_t destinationRowStride,
                        int16_t sourcePixelStride, int16_t destinationPixelStride,
                        int32_t sourceFormat, int32_t destinationFormat) {
    using namespace lumafix;
    if (!is_photo(handle) || !(handle->status & TonixHandle::calculated) || !source || !destination)
        return TonixRefused;
    auto sample_bytes = [](int32_t format) { return format & TonixPixelsEightBit ? 1 : 2; };
    const Job job{
        static_cast<const uint8_t*>(source),
        static_cast<uint8_t*>(destination),
        width,
        height,
        {pixel_order(sourceFormat), sample_bytes(sourceFormat), sourceRowStride, sourcePixelStride},
        {pixel_order(destinationFormat), sample_bytes(destinationFormat), destinationRowStride,
         destinationPixelStride}};
    if (job.from.sample_bytes != 1 || !job.from.is_possible(height) || !job.to.is_possible(height))
        return TonixRefused;
    try {
        return correct_pixels(*handle, job);
    } catch (const std::bad_alloc&) {
        return TonixOutOfMemory;
    }
}

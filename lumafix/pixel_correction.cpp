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

enum class Space { yCbCr, rgb };

Space nodeSpace(const TonixLutDesc& lattice) {
    return lattice.flags & TonixNodesYCbCr ? Space::yCbCr : Space::rgb;
}

Space entrySpace(const TonixLutDesc& lattice) {
    return lattice.flags & TonixEntriesYCbCr ? Space::yCbCr : Space::rgb;
}

Space spaceOf(PixelOrder order) {
    return order == PixelOrder::yCbCr ? Space::yCbCr : Space::rgb;
}

// Y, Cb, Cr become R, G, B where needed, never the other way.
bool leadsTo(Space from, Space to) {
    return from == to || to == Space::rgb;
}

struct PixelLayout {
    PixelOrder order;
    int sampleBytes;
    ptrdiff_t rowStride;
    ptrdiff_t pixelStride;

    // Strides that would make pixels or rows overlap belong to no picture.
    bool isPossible(uint32_t height) const {
        const ptrdiff_t pixelBytes = 3 * sampleBytes;
        return order != PixelOrder::none && std::abs(pixelStride) >= pixelBytes &&
               (height < 2 || std::abs(rowStride) >= pixelBytes);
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
constexpr size_t batchPixels = 2048;
template <class Sample>
using Batch = std::array<Sample, 3 * batchPixels>;

void loadBatch(const uint8_t* pixel, const PixelLayout& from, Space wanted, size_t count,
               uint8_t* samples) {
    const bool convert = from.order == PixelOrder::yCbCr && wanted == Space::rgb;
    const int first = from.order == PixelOrder::bgr ? 2 : 0;
    for (; count > 0; --count, pixel += from.pixelStride, samples += 3) {
        const Colour colour = convert ? rgbFromYCbCr(pixel[0], pixel[1], pixel[2])
                                      : Colour{{pixel[first], pixel[1], pixel[2 - first]}};
        std::copy(std::begin(colour.samples), std::end(colour.samples), samples);
    }
}

void storeBatch(const uint8_t* samples, Space space, const PixelLayout& to, size_t count,
                uint8_t* pixel) {
    const bool convert = space == Space::yCbCr && to.order != PixelOrder::yCbCr;
    const int first = to.order == PixelOrder::bgr ? 2 : 0;
    for (; count > 0; --count, pixel += to.pixelStride, samples += 3) {
        const Colour colour = convert ? rgbFromYCbCr(samples[0], samples[1], samples[2])
                                      : Colour{{samples[0], samples[1], samples[2]}};
        pixel[first] = colour.samples[0];
        pixel[1] = colour.samples[1];
        pixel[2 - first] = colour.samples[2];
    }
}

void storeWideBatch(const int16_t* samples, const PixelLayout& to, size_t count, uint8_t* pixel) {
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
        if (photo.hasTable())
            stages_.push_back({&photo.lattice, {}});
        for (const TonixLutDesc* member = photo.outputChain; member; member = member->next)
            stages_.push_back({member, {}});
        if (photo.hasTable() && !photo.curveInTable)
            curve_ = &photo.curve;
    }

    int16_t prepare(const Job& job) {
        Space space = spaceOf(job.from.order);
        int bits = 8;
        for (Stage& stage : stages_) {
            if (!takesEveryColour(*stage.lattice) || !stage.lattice->data || bits != 8 ||
                !leadsTo(space, nodeSpace(*stage.lattice)))
                return TonixRefused;
            if (const int16_t status = TonixBuildLutTables(*stage.lattice, stage.tables))
                return status;
            space = entrySpace(*stage.lattice);
            bits = stage.lattice->outBits;
        }
        if (curve_ && first().outBits != 8)
            return TonixRefused;
        const bool wide = bits == 16;
        const Space wanted = spaceOf(job.to.order);
        return 8 * job.to.sampleBytes == bits && (wide ? space == wanted : leadsTo(space, wanted))
                   ? TonixSuccess
                   : TonixRefused;
    }

    void correctRow(const Job& job, const uint8_t* source, uint8_t* destination, size_t width) {
        if (isDirect(job)) {
            run(stages_.front(), source, destination, width, job.from.pixelStride,
                job.to.pixelStride);
            return;
        }
        for (size_t done = 0; done < width; done += batchPixels) {
            const size_t count = std::min(batchPixels, width - done);
            const auto at = static_cast<ptrdiff_t>(done);
            correctBatch(job, source + at * job.from.pixelStride,
                         destination + at * job.to.pixelStride, count);
        }
    }

private:
    const TonixLutDesc& first() const { return *stages_.front().lattice; }

    // One lattice from R, G, B to R, G, B needs no batches.
    bool isDirect(const Job& job) const {
        return stages_.size() == 1 && !curve_ && job.from.order == PixelOrder::rgb &&
               job.to.order == PixelOrder::rgb && job.to.sampleBytes == 1 &&
               entrySpace(first()) == Space::rgb;
    }

    static void run(const Stage& stage, const void* source, void* destination, size_t count,
                    ptrdiff_t sourceStep, ptrdiff_t destinationStep) {
        TonixInterpolateLut(source, destination, count, sourceStep, destinationStep, stage.tables,
                            *stage.lattice);
    }

    void applyCurve(uint8_t* samples, size_t count) const {
        const bool luminanceOnly = entrySpace(first()) == Space::yCbCr;
        for (size_t i = 0; i < 3 * count; i += luminanceOnly ? 3 : 1)
            samples[i] = (*curve_)[samples[i]];
    }

    void correctBatch(const Job& job, const uint8_t* source, uint8_t* destination, size_t count) {
        uint8_t* samples = batch_.data();
        loadBatch(source, job.from, nodeSpace(first()), count, samples);
        Space space = nodeSpace(first());
        for (const Stage& stage : stages_) {
            if (space != nodeSpace(*stage.lattice))
                loadBatch(samples, {PixelOrder::yCbCr, 1, 0, 3}, Space::rgb, count, samples);
            space = entrySpace(*stage.lattice);
            if (stage.lattice->outBits == 16) {
                run(stage, samples, wideBatch_.data(), count, 3, 3);
                return storeWideBatch(wideBatch_.data(), job.to, count, destination);
            }
            run(stage, samples, samples, count, 3, 3);
            if (curve_ && &stage == &stages_.front())
                applyCurve(samples, count);
        }
        storeBatch(samples, space, job.to, count, destination);
    }

    std::vector<Stage> stages_;
    const ToneCurve* curve_ = nullptr;
    Batch<uint8_t> batch_;
    Batch<int16_t> wideBatch_; // what a sixteen-bit lattice gives
};

// A photo that is left alone only changes from one order of samples to the other.
int16_t reorder(const Job& job) {
    if (job.to.sampleBytes != 1 || job.to.order == PixelOrder::yCbCr)
        return TonixRefused;
    Batch<uint8_t> samples;
    for (uint32_t y = 0; y < job.height; ++y) {
        const uint8_t* source = job.source + ptrdiff_t(y) * job.from.rowStride;
        uint8_t* destination = job.destination + ptrdiff_t(y) * job.to.rowStride;
        for (size_t left = job.width; left > 0;) {
            const size_t count = std::min(batchPixels, left);
            loadBatch(source, job.from, Space::rgb, count, samples.data());
            storeBatch(samples.data(), Space::rgb, job.to, count, destination);
            source += ptrdiff_t(count) * job.from.pixelStride;
            destination += ptrdiff_t(count) * job.to.pixelStride;
            left -= count;
        }
    }
    return TonixSuccess;
}

int16_t correctPixels(const TonixHandle& photo, const Job& job) {
    if (!photo.hasTable() && !photo.outputChain)
        return reorder(job);
    Passage passage(photo);
    if (const int16_t status = passage.prepare(job))
        return status;
    for (uint32_t y = 0; y < job.height; ++y)
        passage.correctRow(job, job.source + ptrdiff_t(y) * job.from.rowStride,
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
    if (!isPhoto(handle) || !(handle->status & TonixHandle::calculated) || !source || !destination)
        return TonixRefused;
    auto sampleBytes = [](int32_t format) { return format & TonixPixelsEightBit ? 1 : 2; };
    const Job job{
        static_cast<const uint8_t*>(source),
        static_cast<uint8_t*>(destination),
        width,
        height,
        {pixelOrder(sourceFormat), sampleBytes(sourceFormat), sourceRowStride, sourcePixelStride},
        {pixelOrder(destinationFormat), sampleBytes(destinationFormat), destinationRowStride,
         destinationPixelStride}};
    if (job.from.sampleBytes != 1 || !job.from.isPossible(height) || !job.to.isPossible(height))
        return TonixRefused;
    try {
        return correctPixels(*handle, job);
    } catch (const std::bad_alloc&) {
        return TonixOutOfMemory;
    }
}

#include "platform/print/page_compression.h"

#include <array>
#include <new>
#include <vector>

#include <zlib.h>

#include "platform/jpeg/encode.h"

namespace platform {
namespace {

using OutputBlock = std::array<uint8_t, 64 * 1024>;

class Deflater {
public:
    // Runs are all that differences of photos offer, and looking for more takes twice the time.
    Deflater() {
        if (deflateInit2(&stream_, 1, Z_DEFLATED, MAX_WBITS, MAX_MEM_LEVEL, Z_RLE) != Z_OK)
            throw std::bad_alloc();
    }
    Deflater(const Deflater&) = delete;
    ~Deflater() { deflateEnd(&stream_); }

    void Add(std::span<uint8_t> bytes, bool last, std::string& output) {
        stream_.next_in = bytes.data();
        stream_.avail_in = static_cast<uInt>(bytes.size());
        do {
            stream_.next_out = block_.data();
            stream_.avail_out = static_cast<uInt>(block_.size());
            deflate(&stream_, last ? Z_FINISH : Z_NO_FLUSH);
            output.append(reinterpret_cast<char*>(block_.data()),
                          block_.size() - stream_.avail_out);
        } while (stream_.avail_out == 0);
    }

private:
    z_stream stream_ = {};
    OutputBlock block_;
};

} // namespace

std::string CompressLossless(const PagePicture& picture) {
    constexpr uint8_t predictor_up = 2;
    const std::vector<uint8_t> zeros(picture.Row(0).size());
    std::vector<uint8_t> line(1 + zeros.size(), predictor_up);
    std::string output;
    Deflater deflater;
    const int height = picture.size().height;
    for (int y = 0; y < height; y++) {
        const uint8_t* above = y > 0 ? picture.Row(y - 1).data() : zeros.data();
        const uint8_t* row = picture.Row(y).data();
        uint8_t* difference = line.data() + 1;
        for (size_t i = 0, count = zeros.size(); i < count; i++)
            difference[i] = static_cast<uint8_t>(row[i] - above[i]);
        deflater.Add(line, y + 1 == height, output);
    }
    return output;
}

std::string CompressJpeg(const PagePicture& picture) {
    const JpegSettings settings = {.width = picture.size().width,
                                   .height = picture.size().height,
                                   .quality = 95,
                                   .full_colour = true};
    return EncodeJpeg(settings, [&](int y) { return picture.Row(y).data(); });
}

} // namespace platform

#include "platform/print/page_compression.h"

#include <array>
#include <cstdio>
#include <new>
#include <vector>

#include <jpeglib.h>
#include <zlib.h>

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

// Collects what the JPEG library writes. The library is built with unwinding tables, so an
// exception may pass through it.
class JpegWriter : jpeg_destination_mgr {
public:
    JpegWriter() : jpeg_destination_mgr{} {
        jpeg.err = jpeg_std_error(&errors_);
        // With sound sizes, memory is all that it can lack.
        errors_.error_exit = [](j_common_ptr) { throw std::bad_alloc(); };
        jpeg_create_compress(&jpeg);
        init_destination = [](j_compress_ptr info) { Of(info).Collect(0); };
        empty_output_buffer = [](j_compress_ptr info) -> boolean {
            Of(info).Collect(sizeof(OutputBlock));
            return TRUE;
        };
        term_destination = [](j_compress_ptr info) {
            Of(info).Collect(sizeof(OutputBlock) - info->dest->free_in_buffer);
        };
        jpeg.dest = this;
    }
    JpegWriter(const JpegWriter&) = delete;
    ~JpegWriter() { jpeg_destroy_compress(&jpeg); }

    jpeg_compress_struct jpeg = {};
    std::string output;

private:
    static JpegWriter& Of(j_compress_ptr info) { return *static_cast<JpegWriter*>(info->dest); }

    void Collect(size_t bytes) {
        output.append(reinterpret_cast<char*>(block_.data()), bytes);
        next_output_byte = block_.data();
        free_in_buffer = block_.size();
    }

    jpeg_error_mgr errors_ = {};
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
    constexpr int quality = 95;
    JpegWriter writer;
    jpeg_compress_struct& jpeg = writer.jpeg;
    jpeg.image_width = static_cast<JDIMENSION>(picture.size().width);
    jpeg.image_height = static_cast<JDIMENSION>(picture.size().height);
    jpeg.input_components = PagePicture::bytes_per_pixel;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, quality, TRUE);
    jpeg.comp_info[0].h_samp_factor = 1;
    jpeg.comp_info[0].v_samp_factor = 1;
    jpeg_start_compress(&jpeg, TRUE);
    for (int y = 0; y < picture.size().height; y++) {
        JSAMPROW row = const_cast<uint8_t*>(picture.Row(y).data());
        jpeg_write_scanlines(&jpeg, &row, 1);
    }
    jpeg_finish_compress(&jpeg);
    return std::move(writer.output);
}

} // namespace platform

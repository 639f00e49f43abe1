#include "platform/jpeg/encode.h"

#include <array>
#include <cstdint>
#include <cstdio>
#include <new>

#include <jpeglib.h>

namespace platform {
namespace {

using OutputBlock = std::array<uint8_t, 64 * 1024>;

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

void Configure(jpeg_compress_struct& jpeg, const JpegSettings& settings) {
    constexpr J_COLOR_SPACE spaces[] = {JCS_RGB, JCS_EXT_BGRX, JCS_CMYK};
    static_assert(std::size(spaces) == static_cast<size_t>(JpegSettings::Pixels::count));
    jpeg.image_width = static_cast<JDIMENSION>(settings.width);
    jpeg.image_height = static_cast<JDIMENSION>(settings.height);
    jpeg.input_components = settings.pixels == JpegSettings::Pixels::rgb ? 3 : 4;
    jpeg.in_color_space = spaces[static_cast<int>(settings.pixels)];
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, settings.quality, TRUE);
    if (settings.full_colour)
        jpeg.comp_info[0].h_samp_factor = jpeg.comp_info[0].v_samp_factor = 1;
    jpeg.optimize_coding = settings.smallest;
    jpeg.density_unit = static_cast<UINT8>(settings.unit);
    jpeg.X_density = jpeg.Y_density = static_cast<UINT16>(settings.pixels_per_unit);
}

} // namespace

std::string EncodeJpeg(const JpegSettings& settings, const std::function<const void*(int y)>& row) {
    JpegWriter writer;
    Configure(writer.jpeg, settings);
    jpeg_start_compress(&writer.jpeg, TRUE);
    for (int y = 0; y < settings.height; y++) {
        JSAMPROW samples = static_cast<JSAMPROW>(const_cast<void*>(row(y))); // They are only read.
        jpeg_write_scanlines(&writer.jpeg, &samples, 1);
    }
    jpeg_finish_compress(&writer.jpeg);
    return std::move(writer.output);
}

} // namespace platform

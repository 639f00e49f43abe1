#include "albumist/foundation/picture.h"

#include <csetjmp>
#include <cstdio>
#include <optional>

#include <algorithm>
#include <jpeglib.h>

#include "platform/base/file.h"

namespace {

// The library reports an error by a jump, which must not leave anything behind that has a
// destructor: these functions hold none.
class JpegReader {
public:
    JpegReader() {
        info_.err = jpeg_std_error(&errors_);
        errors_.error_exit = [](j_common_ptr info) {
            std::longjmp(static_cast<JpegReader*>(info->client_data)->failed_, 1);
        };
        errors_.output_message = [](j_common_ptr) {};
        info_.client_data = this;
    }
    ~JpegReader() { jpeg_destroy_decompress(&info_); }
    JpegReader(const JpegReader&) = delete;

    bool ReadHeader(const uint8_t* bytes, size_t size) {
        if (setjmp(failed_))
            return false;
        jpeg_create_decompress(&info_);
        info_.client_data = this;
        jpeg_mem_src(&info_, bytes, size);
        return jpeg_read_header(&info_, TRUE) == JPEG_HEADER_OK && IsPlausible(size);
    }
    int width() const { return static_cast<int>(info_.image_width); }
    int height() const { return static_cast<int>(info_.image_height); }

    // Pixels of 3 or 4 bytes, rows from the top down. `row` has room for one row of 4 bytes a
    // pixel.
    bool ReadPixels(uint8_t* pixels, size_t stride, int pixel_size, uint8_t* row) {
        if (setjmp(failed_))
            return false;
        const bool inks = info_.num_components == 4;
        info_.out_color_space = inks ? JCS_CMYK : pixel_size == 4 ? JCS_EXT_BGRA : JCS_EXT_BGR;
        jpeg_start_decompress(&info_);
        while (info_.output_scanline < info_.output_height) {
            uint8_t* target = pixels + stride * info_.output_scanline;
            JSAMPROW rows[] = {inks ? row : target};
            jpeg_read_scanlines(&info_, rows, 1);
            if (inks)
                FromInks(row, target, pixel_size);
        }
        return jpeg_finish_decompress(&info_);
    }

private:
    // The header alone must not make us ask for gigabytes. Even the plainest picture takes a bit
    // for each block of 8 x 8 pixels.
    bool IsPlausible(size_t file_size) const {
        constexpr uint64_t most_pixels = uint64_t(1) << 28, pixels_per_byte = 8 * 8 * 8;
        const uint64_t pixels = uint64_t(info_.image_width) * info_.image_height;
        return pixels <= std::min(most_pixels, file_size * pixels_per_byte);
    }

    // Programs that write four inks store them inverted and say so with a marker of their own.
    void FromInks(const uint8_t* inks, uint8_t* pixel, int pixel_size) const {
        const unsigned flip = info_.saw_Adobe_marker ? 0 : 255;
        for (unsigned x = 0; x < info_.output_width; x++, inks += 4, pixel += pixel_size) {
            for (int i = 0; i < 3; i++)
                pixel[i] = static_cast<uint8_t>((inks[2 - i] ^ flip) * (inks[3] ^ flip) / 255);
            if (pixel_size == 4)
                pixel[3] = 255;
        }
    }

    jpeg_decompress_struct info_ = {};
    jpeg_error_mgr errors_ = {};
    std::jmp_buf failed_;
};

std::optional<std::vector<uint8_t>> ReadPixels(JpegReader& reader, size_t stride, int pixel_size) {
    std::vector<uint8_t> pixels(stride * static_cast<size_t>(reader.height()));
    std::vector<uint8_t> row(static_cast<size_t>(reader.width()) * 4);
    if (!reader.ReadPixels(pixels.data(), stride, pixel_size, row.data()))
        return std::nullopt;
    return pixels;
}

} // namespace

void IM_DIBitmap::DrawCentred(platform::DeviceContext& context, const platform::Rect& rect) const {
    const platform::Size size = {info_.width, info_.rows()};
    const platform::Point corner = {(rect.left + rect.right) / 2 - size.width / 2,
                                    (rect.top + rect.bottom) / 2 - size.height / 2};
    context.StretchDIBits(platform::MakeRect(corner, size), platform::MakeRect({0, 0}, size), info_,
                          pixels_.data());
}

IM_JpegImage::IM_JpegImage(std::string path) : path_(std::move(path)) {
    ReadSize();
}
IM_JpegImage::IM_JpegImage(std::span<const uint8_t> bytes) : bytes_(bytes) {
    ReadSize();
}

// Calls `use` with a reader behind the header, if there is a picture.
template <class Use>
void IM_JpegImage::Read(Use use) const {
    std::span<const uint8_t> bytes = bytes_;
    std::optional<std::string> file;
    if (!path_.empty()) {
        std::error_code error;
        file = platform::ReadFile(path_, error);
        if (file)
            bytes = {reinterpret_cast<const uint8_t*>(file->data()), file->size()};
    }
    if (JpegReader reader; !bytes.empty() && reader.ReadHeader(bytes.data(), bytes.size()))
        use(reader);
}

void IM_JpegImage::ReadSize() {
    Read([this](const JpegReader& reader) {
        width_ = reader.width();
        height_ = reader.height();
    });
}

RC_Ptr<IM_Pixels> IM_JpegImage::Decode(bool transparent) const {
    RC_Ptr<IM_Pixels> image;
    Read([&](JpegReader& reader) {
        auto pixels = ReadPixels(reader, static_cast<size_t>(reader.width()) * 4, 4);
        if (!pixels)
            return;
        for (size_t i = 0; transparent && i < pixels->size(); i += 4) {
            uint8_t* pixel = pixels->data() + i;
            if (pixel[0] > 159 || pixel[1] > 159 || pixel[2] > 159)
                pixel[3] = 0;
        }
        image = RC_Make<IM_Pixels>(std::move(*pixels), reader.width(), reader.height());
    });
    return image;
}

RC_Ptr<IM_DIBitmap> IM_JpegImage::DecodeBitmap() const {
    RC_Ptr<IM_DIBitmap> bitmap;
    Read([&](JpegReader& reader) {
        const platform::BitmapInfo info = {
            .width = reader.width(), .height = -reader.height(), .bits_per_pixel = 24};
        if (auto pixels = ReadPixels(reader, info.stride(), 3))
            bitmap = RC_Make<IM_DIBitmap>(std::move(*pixels), info);
    });
    return bitmap;
}

bool IM_JpegImage::LoadBitmap() {
    bitmap_ = DecodeBitmap();
    return static_cast<bool>(bitmap_);
}

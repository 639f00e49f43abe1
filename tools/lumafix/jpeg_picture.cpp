#include "jpeg_picture.h"

#include <cstdio>
#include <jpeglib.h>
#include <memory>
#include <stdexcept>

namespace {

struct CloseFile {
    void operator()(FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<FILE, CloseFile>;

File openFile(const std::string& path, const char* mode) {
    File file(std::fopen(path.c_str(), mode));
    if (!file)
        throw std::runtime_error("cannot open " + path);
    return file;
}

[[noreturn]] void fail(j_common_ptr codec) {
    char text[JMSG_LENGTH_MAX];
    codec->err->format_message(codec, text);
    throw std::runtime_error(text);
}

jpeg_error_mgr* errors() {
    static jpeg_error_mgr manager = [] {
        jpeg_error_mgr result;
        jpeg_std_error(&result);
        result.error_exit = fail;
        return result;
    }();
    return &manager;
}

// The codec's state, released however the work ends.
template <class Codec, void (*destroy)(Codec*)>
struct CodecState : Codec {
    CodecState() : Codec{} { this->err = errors(); }
    ~CodecState() { destroy(this); }
    CodecState(const CodecState&) = delete;
    CodecState& operator=(const CodecState&) = delete;
};

} // namespace

Picture readJpeg(const std::string& path) {
    const File file = openFile(path, "rb");
    CodecState<jpeg_decompress_struct, jpeg_destroy_decompress> codec;
    jpeg_create_decompress(&codec);
    jpeg_stdio_src(&codec, file.get());
    jpeg_read_header(&codec, TRUE);
    codec.out_color_space = JCS_RGB;
    jpeg_start_decompress(&codec);
    Picture picture{codec.output_width, codec.output_height, {}};
    const size_t rowBytes = size_t(3) * picture.width;
    picture.pixels.resize(rowBytes * picture.height);
    while (codec.output_scanline < codec.output_height) {
        JSAMPROW row = &picture.pixels[rowBytes * codec.output_scanline];
        jpeg_read_scanlines(&codec, &row, 1);
    }
    jpeg_finish_decompress(&codec);
    return picture;
}

void writeJpeg(const Picture& picture, const std::string& path) {
    File file = openFile(path, "wb");
    CodecState<jpeg_compress_struct, jpeg_destroy_compress> codec;
    jpeg_create_compress(&codec);
    jpeg_stdio_dest(&codec, file.get());
    codec.image_width = picture.width;
    codec.image_height = picture.height;
    codec.input_components = 3;
    codec.in_color_space = JCS_RGB;
    jpeg_set_defaults(&codec);
    jpeg_set_quality(&codec, 95, TRUE);
    jpeg_start_compress(&codec, TRUE);
    while (codec.next_scanline < codec.image_height) {
        auto* row =
            const_cast<JSAMPROW>(&picture.pixels[size_t(3) * picture.width * codec.next_scanline]);
        jpeg_write_scanlines(&codec, &row, 1);
    }
    jpeg_finish_compress(&codec);
    if (std::fclose(file.release()) != 0)
        throw std::runtime_error("cannot write " + path);
}

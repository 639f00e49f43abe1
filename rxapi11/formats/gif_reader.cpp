#include "rxapi11/formats/formats.h"
#include "rxapi11/general/core.h"

#include <algorithm>
#include <array>
#include <gif_lib.h>

namespace {

// An opened file that stands before the rows of its first frame.
class gif_file {
public:
    explicit gif_file(std::unique_ptr<stream> from) : input(std::move(from)) {
        gif = DGifOpen(input.get(), read, nullptr);
    }
    ~gif_file() {
        if (gif)
            DGifCloseFile(gif, nullptr);
    }
    gif_file(const gif_file&) = delete;

    bool go_to_frame();
    std::array<uint32_t, 256> palette() const;

    GifFileType* gif = nullptr;
    int transparent = NO_TRANSPARENT_COLOR;

private:
    static int read(GifFileType* gif, GifByteType* buffer, int size) {
        return int(static_cast<stream*>(gif->UserData)->read(buffer, size_t(size)));
    }
    bool read_extension();
    std::unique_ptr<stream> input;
};

bool gif_file::go_to_frame() {
    if (!gif)
        return false;
    for (GifRecordType type; DGifGetRecordType(gif, &type) == GIF_OK;) {
        if (type == IMAGE_DESC_RECORD_TYPE)
            return DGifGetImageDesc(gif) == GIF_OK && (gif->Image.ColorMap || gif->SColorMap);
        if (type != EXTENSION_RECORD_TYPE || !read_extension())
            return false;
    }
    return false;
}

bool gif_file::read_extension() {
    int code = 0;
    GifByteType* block = nullptr;
    if (DGifGetExtension(gif, &code, &block) != GIF_OK)
        return false;
    GraphicsControlBlock control;
    if (code == GRAPHICS_EXT_FUNC_CODE && block &&
        DGifExtensionToGCB(block[0], block + 1, &control) == GIF_OK)
        transparent = control.TransparentColor;
    while (block)
        if (DGifGetExtensionNext(gif, &block) != GIF_OK)
            return false;
    return true;
}

std::array<uint32_t, 256> gif_file::palette() const {
    std::array<uint32_t, 256> colours;
    colours.fill(0xFF000000);
    const ColorMapObject& map = gif->Image.ColorMap ? *gif->Image.ColorMap : *gif->SColorMap;
    for (size_t i = 0; i < size_t(std::min(map.ColorCount, 256)); i++) {
        const GifColorType& colour = map.Colors[i];
        colours[i] =
            colour.Red | uint32_t(colour.Green) << 8 | uint32_t(colour.Blue) << 16 | 0xFF000000;
    }
    if (transparent >= 0 && transparent < 256)
        colours[size_t(transparent)] = 0;
    return colours;
}

class gif_decoder final : public img_decoder {
public:
    gif_decoder(Core& core, const std::string& name, std::unique_ptr<stream> from)
        : core(core), name(name), file(std::move(from)) {}

    bool start(const img_info& info);
    bool read(int32_t row, uint32_t* pixels) override;

private:
    bool read_interlaced();
    bool read_next() { return DGifGetLine(file.gif, line.data(), int(line.size())) == GIF_OK; }

    Core& core;
    const std::string name;
    gif_file file;
    std::array<uint32_t, 256> palette{};
    pool_vector<uint8_t> line;       // of the frame
    pool_vector<uint8_t> interlaced; // the whole frame when its rows don't come in order
    int32_t next_row = 0;            // of the frame
};

bool gif_decoder::start(const img_info& info) {
    if (!file.go_to_frame())
        return img_damaged(core, name, "its first frame is missing");
    width = columns = info.width;
    height = info.height;
    const GifImageDesc& frame = file.gif->Image;
    if (frame.Left < 0 || frame.Width > width - frame.Left)
        return img_damaged(core, name, "it has changed");
    palette = file.palette();
    line.resize(size_t(file.gif->Image.Width));
    return !file.gif->Image.Interlace || read_interlaced();
}

bool gif_decoder::read_interlaced() {
    any_order = true;
    const int32_t rows = file.gif->Image.Height;
    if (int64_t(rows) * int64_t(line.size()) > img_most_memory)
        return error_no_memory(core);
    interlaced.resize(size_t(rows) * line.size());
    constexpr int32_t passes[][2] = {{0, 8}, {4, 8}, {2, 4}, {1, 2}};
    for (const auto& [first, step] : passes) {
        for (int32_t row = first; row < rows; row += step) {
            if (core.aborted())
                return error_aborted(core);
            // What there is of a damaged picture can be shown.
            if (!read_next())
                return true;
            std::copy(line.begin(), line.end(), interlaced.begin() + row * int64_t(line.size()));
        }
    }
    return true;
}

bool gif_decoder::read(int32_t row, uint32_t* pixels) {
    const GifImageDesc& frame = file.gif->Image;
    std::fill_n(pixels, width, 0);
    row -= frame.Top;
    if (row < 0 || row >= frame.Height)
        return true;
    const uint8_t* indices = line.data();
    if (!interlaced.empty()) {
        indices = &interlaced[size_t(row) * line.size()];
    } else {
        for (; next_row <= row; next_row++)
            if (!read_next())
                return img_damaged(core, name, "it ends too early");
    }
    for (int32_t x = 0; x < frame.Width; x++)
        pixels[frame.Left + x] = palette[indices[x]];
    return true;
}

class gif_picture final : public img_picture {
public:
    std::unique_ptr<img_decoder> decode(Core& core, const img_need&) const override {
        auto from = file.open(core);
        if (!from)
            return nullptr;
        auto decoder = std::make_unique<gif_decoder>(core, file.name, std::move(from));
        return decoder->start(info) ? std::move(decoder) : nullptr;
    }
    void read(const gif_file& from);
};

void gif_picture::read(const gif_file& from) {
    const GifImageDesc& frame = from.gif->Image;
    const int32_t width = std::max(from.gif->SWidth, frame.Left + frame.Width);
    const int32_t height = std::max(from.gif->SHeight, frame.Top + frame.Height);
    describe("GIF", width, height, 0, 0);
    info.has_opacity = info.one_bit_opacity =
        from.transparent != NO_TRANSPARENT_COLOR || frame.Width < width || frame.Height < height;
    properties = {{"compression", "lzw"}};
}

} // namespace

bool gif_recognises(std::span<const uint8_t> start) {
    return img_starts_with(start, "GIF87a") || img_starts_with(start, "GIF89a");
}

Ref<const img_picture> gif_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> from) {
    auto picture = make_counted<gif_picture>();
    picture->file = {name, *from};
    gif_file file(std::move(from));
    if (!file.go_to_frame()) {
        img_damaged(core, name, "its first frame is missing");
        return nullptr;
    }
    picture->read(file);
    return picture;
}

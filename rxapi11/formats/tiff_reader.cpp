#include "rxapi11/csc/map.h"
#include "rxapi11/formats/formats.h"
#include "rxapi11/formats/tiff_file.h"
#include "rxapi11/general/core.h"
#include "rxapi11/ira/pixels.h"

#include <algorithm>
#include <array>

namespace {

// What the tags say about the samples.
struct Samples {
    uint16_t photometric = PHOTOMETRIC_MINISBLACK;
    uint16_t compression = COMPRESSION_NONE;
    img_layout layout;
    bool known = false; // else the library has to make sense of them
};

Samples read_samples(const tiff_file& file) {
    Samples samples;
    samples.photometric = file.get<uint16_t>(TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_MINISBLACK);
    samples.compression = file.get<uint16_t>(TIFFTAG_COMPRESSION, COMPRESSION_NONE);
    const int count = file.get<uint16_t>(TIFFTAG_SAMPLESPERPIXEL, 1);
    const bool jpeg = samples.compression == COMPRESSION_JPEG;

    img_layout& layout = samples.layout;
    layout.bits = file.get<uint16_t>(TIFFTAG_BITSPERSAMPLE, 1);
    layout.native = true;
    switch (samples.photometric) {
    case PHOTOMETRIC_MINISBLACK:
    case PHOTOMETRIC_MINISWHITE:
    case PHOTOMETRIC_PALETTE:
        layout.channels = 1;
        break;
    case PHOTOMETRIC_SEPARATED:
        layout.channels = 4;
        break;
    default:
        layout.channels = 3;
    }
    layout.extra = count - layout.channels;

    // Channels of other kinds are masks and notes of picture editors.
    uint16_t extra_count = 0;
    uint16_t* extra = nullptr;
    if (TIFFGetField(file.tiff, TIFFTAG_EXTRASAMPLES, &extra_count, &extra) && extra_count) {
        layout.opacity = extra[0] == EXTRASAMPLE_ASSOCALPHA || extra[0] == EXTRASAMPLE_UNASSALPHA;
        layout.premultiplied = extra[0] == EXTRASAMPLE_ASSOCALPHA;
    }

    if (samples.photometric == PHOTOMETRIC_PALETTE || layout.extra <= 0)
        layout.opacity = layout.premultiplied = false;

    constexpr std::array<int, 6> sizes = {1, 2, 4, 8, 12, 16};
    const bool whole_numbers =
        file.get<uint16_t>(TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_UINT) != SAMPLEFORMAT_IEEEFP;
    const bool together =
        count == 1 ||
        file.get<uint16_t>(TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG) == PLANARCONFIG_CONTIG;
    const bool plain_colours = samples.photometric < PHOTOMETRIC_PALETTE ||
                               (samples.photometric == PHOTOMETRIC_PALETTE && layout.bits <= 8) ||
                               samples.photometric == PHOTOMETRIC_SEPARATED ||
                               (samples.photometric == PHOTOMETRIC_CIELAB && layout.bits >= 8) ||
                               (samples.photometric == PHOTOMETRIC_YCBCR && jpeg);
    samples.known = std::ranges::count(sizes, layout.bits) && whole_numbers && together &&
                    plain_colours && layout.extra >= 0;
    return samples;
}

// How many bytes one byte of the file can stand for at most. 0 when there is no telling.
uint64_t most_bytes_of_one(uint16_t compression) {
    switch (compression) {
    case COMPRESSION_NONE:
        return 1;
    case COMPRESSION_PACKBITS:
        return 64;
    case COMPRESSION_ADOBE_DEFLATE:
    case COMPRESSION_DEFLATE:
        return 1032;
    case COMPRESSION_LZW:
        return 4096;
    }
    return 0;
}

// Whether the file is long enough for the smallest part of its picture that can be read: a tile, a
// row, or a strip where the library converts them. Otherwise nothing can be shown, but a few bytes
// could ask for much memory and time.
bool can_hold_a_part(const tiff_file& file, const Samples& samples) {
    const uint64_t most = most_bytes_of_one(samples.compression);
    if (!most)
        return true;
    uint64_t part = 0;
    if (TIFFIsTiled(file.tiff)) {
        part = TIFFTileSize64(file.tiff);
    } else if (samples.known) {
        part = TIFFScanlineSize64(file.tiff);
    } else if (const auto height = file.get<uint32_t>(TIFFTAG_IMAGELENGTH, 0)) {
        const auto rows = std::max(file.get<uint32_t>(TIFFTAG_ROWSPERSTRIP, height), 1u);
        part = TIFFVStripSize64(file.tiff, (height - 1) % rows + 1); // the last can be lower
    }
    return part / most <= TIFFGetSizeProc(file.tiff)(TIFFClientdata(file.tiff));
}

const char* compression_name(uint16_t compression) {
    switch (compression) {
    case COMPRESSION_NONE:
        return "none";
    case COMPRESSION_LZW:
        return "lzw";
    case COMPRESSION_PACKBITS:
        return "packbits";
    case COMPRESSION_ADOBE_DEFLATE:
    case COMPRESSION_DEFLATE:
        return "deflate";
    case COMPRESSION_JPEG:
    case COMPRESSION_OJPEG:
        return "jpeg";
    case COMPRESSION_CCITTRLE:
    case COMPRESSION_CCITTRLEW:
    case COMPRESSION_CCITTFAX3:
    case COMPRESSION_CCITTFAX4:
        return "fax";
    }
    return "other";
}

// ---- Rows ---------------------------------------------------------------------------------------

class tiff_decoder : public img_decoder {
public:
    tiff_decoder(Core& core, const std::string& name, std::unique_ptr<stream> from)
        : core(core), name(name), input(std::move(from)), file(*input, "r") {}

    // Makes the decoder that suits the samples.
    static std::unique_ptr<img_decoder> make(Core& core, const img_file& source);

protected:
    bool fail() { return img_damaged(core, name, file.error); }
    // Room for rows that are decoded together.
    template <typename T>
    bool make_room(pool_vector<T>& room, int64_t count) {
        if (count < 0 || count > img_most_memory / int64_t(sizeof(T)))
            return error_no_memory(core);
        room.resize(size_t(count));
        return true;
    }
    virtual bool start() = 0;

    Core& core;
    const std::string name;
    const std::unique_ptr<stream> input;
    tiff_file file;
};

// Samples that this library understands by itself.
class tiff_sample_decoder final : public tiff_decoder {
public:
    using tiff_decoder::tiff_decoder;
    bool read(int32_t row, uint32_t* pixels) override;

private:
    bool start() override;
    void read_palette();
    bool read_line(int32_t row);
    bool read_tiles(int32_t row);
    void finish(std::span<uint32_t> pixels) const;

    Samples samples;
    pool_vector<uint32_t> palette;
    pool_vector<uint8_t> line;
    int32_t strip_rows = 1;
    int32_t next_row = 0;
    // Tiles that lie side by side.
    bool tiled = false;
    uint32_t tile_width = 0;
    uint32_t tile_height = 0;
    int64_t tile_bytes = 0;
    int64_t tiles_row = -1;
    int64_t lost_tiles_row = -1; // damaged, and not worth another try for each of its rows
};

bool tiff_sample_decoder::start() {
    samples = read_samples(file);
    if (samples.photometric == PHOTOMETRIC_YCBCR)
        TIFFSetField(file.tiff, TIFFTAG_JPEGCOLORMODE, JPEGCOLORMODE_RGB);
    if (samples.photometric == PHOTOMETRIC_PALETTE)
        read_palette();
    tiled = TIFFIsTiled(file.tiff);
    if (!tiled) {
        any_order = samples.compression == COMPRESSION_NONE;
        const auto rows = file.get<uint32_t>(TIFFTAG_ROWSPERSTRIP, uint32_t(height));
        strip_rows = any_order ? 1 : int32_t(std::clamp(rows, 1u, uint32_t(height)));
        return make_room(line, std::max(int64_t(TIFFScanlineSize64(file.tiff)),
                                        samples.layout.row_bytes(width)));
    }
    tile_width = file.get<uint32_t>(TIFFTAG_TILEWIDTH, 0);
    tile_height = file.get<uint32_t>(TIFFTAG_TILELENGTH, 0);
    tile_bytes = int64_t(TIFFTileSize64(file.tiff));
    const int64_t row_bytes = samples.layout.row_bytes(tile_width);
    if (!tile_width || !tile_height || tile_bytes < row_bytes * tile_height)
        return img_damaged(core, name, "its tiles have a wrong size");
    any_order = true;
    const int64_t tiles = (int64_t(width) + tile_width - 1) / tile_width;
    return tile_bytes <= img_most_memory / tiles ? make_room(line, tile_bytes * tiles)
                                                 : error_no_memory(core);
}

void tiff_sample_decoder::read_palette() {
    uint16_t* colours[3] = {};
    const int bits = std::min(samples.layout.bits, 8);
    palette.assign(size_t(1) << bits, 0xFF000000);
    if (!TIFFGetField(file.tiff, TIFFTAG_COLORMAP, &colours[0], &colours[1], &colours[2]))
        return;
    // Some programs write bytes where 16 bits belong.
    uint16_t most = 0;
    for (const uint16_t* channel : colours)
        most = std::max(most, *std::max_element(channel, channel + palette.size()));
    const int shift = most > 255 ? 8 : 0;
    for (size_t i = 0; i < palette.size(); i++)
        palette[i] |= uint32_t(colours[0][i] >> shift) | uint32_t(colours[1][i] >> shift) << 8 |
                      uint32_t(colours[2][i] >> shift) << 16;
}

// Compressed rows have to be read one after the other from the start of their strip.
bool tiff_sample_decoder::read_line(int32_t row) {
    const int32_t first = row - row % strip_rows;
    for (next_row = std::max(next_row, first); next_row <= row; next_row++)
        if (TIFFReadScanline(file.tiff, line.data(), uint32_t(next_row), 0) < 0)
            return fail();
    next_row = any_order ? 0 : next_row;
    return true;
}

bool tiff_sample_decoder::read_tiles(int32_t row) {
    const int64_t wanted = row / int64_t(tile_height);
    if (wanted == tiles_row)
        return true;
    if (wanted == lost_tiles_row)
        return fail();
    tiles_row = -1;
    lost_tiles_row = wanted;
    uint8_t* tile = line.data();
    for (uint32_t x = 0; x < uint32_t(width); x += tile_width, tile += tile_bytes)
        if (TIFFReadTile(file.tiff, tile, x, uint32_t(row), 0, 0) < 0)
            return fail();
    tiles_row = wanted;
    lost_tiles_row = -1;
    return true;
}

bool tiff_sample_decoder::read(int32_t row, uint32_t* pixels) {
    const img_layout& layout = samples.layout;
    if (!tiled) {
        if (!read_line(row))
            return false;
        img_unpack_row(layout, line.data(), 0, width, pixels);
    } else {
        if (!read_tiles(row))
            return false;
        const int64_t in_tile = row % int64_t(tile_height) * layout.row_bytes(tile_width);
        for (int32_t x = 0; x < width; x += int32_t(tile_width))
            img_unpack_row(layout, &line[size_t(x / int64_t(tile_width) * tile_bytes + in_tile)], 0,
                           std::min(int32_t(tile_width), width - x), pixels + x);
    }
    finish({pixels, size_t(width)});
    return true;
}

void tiff_sample_decoder::finish(std::span<uint32_t> pixels) const {
    if (samples.photometric == PHOTOMETRIC_MINISWHITE)
        for (uint32_t& pixel : pixels)
            pixel ^= 0xFFFFFF;
    if (samples.photometric == PHOTOMETRIC_CIELAB)
        for (uint32_t& pixel : pixels)
            pixel ^= 0x808000;
    if (samples.photometric == PHOTOMETRIC_PALETTE) {
        // Indices were spread over a byte.
        const uint32_t most = uint32_t(palette.size()) - 1;
        for (uint32_t& pixel : pixels)
            pixel = palette[((pixel & 255) * most + 127) / 255];
    }
}

// All other kinds, as the library converts them: a strip or a row of tiles at a time.
class tiff_library_decoder final : public tiff_decoder {
public:
    using tiff_decoder::tiff_decoder;
    bool read(int32_t row, uint32_t* pixels) override;

private:
    bool start() override;
    bool read_band(int32_t first);

    bool tiled = false;
    int32_t tile_width = 0;
    int32_t band_rows = 0;
    int32_t band_start = -1;
    int32_t lost_band = -1;     // damaged
    pool_vector<uint32_t> band; // its last row comes first
    pool_vector<uint32_t> tile;
};

bool tiff_library_decoder::start() {
    char reason[1024] = "";
    if (!TIFFRGBAImageOK(file.tiff, reason))
        return img_damaged(core, name, reason);
    // The rows are to stay as they lie in the file.
    TIFFSetField(file.tiff, TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
    any_order = true;
    tiled = TIFFIsTiled(file.tiff);
    const uint32_t rows = tiled ? file.get<uint32_t>(TIFFTAG_TILELENGTH, 0)
                                : file.get<uint32_t>(TIFFTAG_ROWSPERSTRIP, uint32_t(height));
    band_rows = int32_t(tiled ? std::min(rows, 1u << 30) : std::min(rows, uint32_t(height)));
    tile_width = tiled ? int32_t(std::min(file.get<uint32_t>(TIFFTAG_TILEWIDTH, 0), 1u << 30)) : 0;
    if (band_rows <= 0 || (tiled && tile_width <= 0))
        return img_damaged(core, name, "its tiles have a wrong size");
    return make_room(band, int64_t(width) * band_rows) &&
           make_room(tile, int64_t(tile_width) * band_rows);
}

bool tiff_library_decoder::read_band(int32_t first) {
    if (first == lost_band)
        return fail();
    band_start = -1;
    lost_band = first;
    if (!tiled && !TIFFReadRGBAStripExt(file.tiff, uint32_t(first), band.data(), 1))
        return fail();
    for (int32_t x = 0; tiled && x < width; x += tile_width) {
        if (!TIFFReadRGBATileExt(file.tiff, uint32_t(x), uint32_t(first), tile.data(), 1))
            return fail();
        for (int32_t y = 0; y < band_rows; y++)
            std::copy_n(&tile[size_t(y) * size_t(tile_width)], std::min(tile_width, width - x),
                        &band[size_t(y) * size_t(width) + size_t(x)]);
    }
    band_start = first;
    lost_band = -1;
    return true;
}

bool tiff_library_decoder::read(int32_t row, uint32_t* pixels) {
    const int32_t first = row - row % band_rows;
    if (first != band_start && !read_band(first))
        return false;
    // The last strip is as high as the picture, the last tiles are not.
    const int32_t rows = tiled ? band_rows : std::min(band_rows, height - first);
    std::copy_n(&band[size_t(rows - 1 - (row - first)) * size_t(width)], width, pixels);
    img_unpremultiply({pixels, size_t(width)});
    return true;
}

std::unique_ptr<img_decoder> tiff_decoder::make(Core& core, const img_file& source) {
    const std::string& name = source.name;
    auto from = source.open(core);
    if (!from)
        return nullptr;
    std::unique_ptr<tiff_decoder> decoder =
        std::make_unique<tiff_sample_decoder>(core, name, std::move(from));
    if (decoder->file.tiff && !read_samples(decoder->file).known) {
        decoder = nullptr;
        if (!(from = source.open(core)))
            return nullptr;
        decoder = std::make_unique<tiff_library_decoder>(core, name, std::move(from));
    }
    // Each time the file may have become another one.
    if (!decoder->file.tiff) {
        decoder->fail();
        return nullptr;
    }
    decoder->width = decoder->columns = int32_t(decoder->file.get<uint32_t>(TIFFTAG_IMAGEWIDTH, 0));
    decoder->height = int32_t(decoder->file.get<uint32_t>(TIFFTAG_IMAGELENGTH, 0));
    if (decoder->width <= 0 || decoder->height <= 0) {
        img_damaged(core, name, "its size is wrong");
        return nullptr;
    }
    if (!can_hold_a_part(decoder->file, read_samples(decoder->file))) {
        img_damaged(core, name, "it ends too early");
        return nullptr;
    }
    return decoder->start() ? std::move(decoder) : nullptr;
}

// ---- Headers ------------------------------------------------------------------------------------

class tiff_picture final : public img_picture {
public:
    std::unique_ptr<img_decoder> decode(Core& core, const img_need&) const override {
        return tiff_decoder::make(core, file);
    }
    void read(const tiff_file& from, const char* reader);
};

void tiff_picture::read(const tiff_file& from, const char* reader) {
    const auto unit = from.get<uint16_t>(TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    const double millimetres = unit == RESUNIT_CENTIMETER ? 10 : 25.4;
    float x = 0, y = 0;
    TIFFGetField(from.tiff, TIFFTAG_XRESOLUTION, &x);
    TIFFGetField(from.tiff, TIFFTAG_YRESOLUTION, &y);
    const auto side = [&](uint32_t tag) {
        return int32_t(std::min<uint32_t>(from.get<uint32_t>(tag, 0), INT32_MAX));
    };
    describe(reader, side(TIFFTAG_IMAGEWIDTH), side(TIFFTAG_IMAGELENGTH), x / millimetres,
             y / millimetres,
             img_read_orientation(from.get<uint16_t>(TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT)));

    const Samples samples = read_samples(from);
    info.has_opacity = samples.layout.opacity;
    info.premultiplied = samples.layout.premultiplied;
    info.bits_per_sample = samples.layout.bits;
    info.colour_channels = samples.layout.channels;
    if (samples.known && samples.photometric == PHOTOMETRIC_CIELAB) {
        colours = img_colours::lab;
        info.colour_space = csc_lab;
    }
    // With an opacity the inks become colours at once.
    if (samples.known && samples.layout.channels == 4 && !samples.layout.opacity)
        colours = img_colours::cmyk;

    uint32_t size = 0;
    const uint8_t* bytes = nullptr;
    if (TIFFGetField(from.tiff, TIFFTAG_ICCPROFILE, &size, &bytes))
        profile.assign(bytes, bytes + size);
    properties = {{"compression", compression_name(samples.compression)}};
}

// Such as pictures with samples of 32 bits.
bool can_be_decoded(const tiff_file& file) {
    const Samples samples = read_samples(file);
    char reason[1024];
    return TIFFIsCODECConfigured(samples.compression) &&
           (samples.known || TIFFRGBAImageOK(file.tiff, reason));
}

Ref<const img_picture> read_header(Core& core, const std::string& name, stream& from,
                                   const char* reader) {
    const tiff_file file(from, "r");
    if (!file.tiff) {
        img_damaged(core, name, file.error);
        return nullptr;
    }
    if (!can_be_decoded(file)) {
        img_unknown_format(core, name);
        return nullptr;
    }
    if (!can_hold_a_part(file, read_samples(file))) {
        img_damaged(core, name, "it ends too early");
        return nullptr;
    }
    auto picture = make_counted<tiff_picture>();
    picture->file = {name, from};
    picture->read(file, reader);
    return picture;
}

} // namespace

bool tiff_recognises(std::span<const uint8_t> start) {
    using namespace std::string_view_literals;
    return img_starts_with(start, "II*\0"sv) || img_starts_with(start, "MM\0*"sv) ||
           img_starts_with(start, "II+\0"sv) || img_starts_with(start, "MM\0+"sv);
}

Ref<const img_picture> tiff_read_header(Core& core, const std::string& name,
                                        std::unique_ptr<stream> file) {
    return read_header(core, name, *file, "TIFF");
}

bool fpx_recognises(std::span<const uint8_t> start) {
    constexpr size_t mark = 8;
    return tiff_recognises(start) && start.size() > mark &&
           img_starts_with(start.subspan(mark), fpx_mark);
}

Ref<const img_picture> fpx_read_header(Core& core, const std::string& name,
                                       std::unique_ptr<stream> file) {
    return read_header(core, name, *file, "FPX");
}

#include "rxapi11/formats/formats.h"
#include "rxapi11/formats/tiff_file.h"

namespace {

class tiff_writer final : public img_writer {
public:
    explicit tiff_writer(bool marked) : marked(marked) {}

    bool begin(stream& to, const img_page& about) override;
    bool write(const uint32_t* pixels) override;
    bool end() override {
        const bool complete = TIFFWriteDirectory(file->tiff);
        file->close();
        return complete && file->error.empty();
    }

private:
    void describe() const;

    const bool marked;
    img_page page;
    std::unique_ptr<tiff_file> file;
    pool_vector<uint8_t> line;
    uint32_t next_row = 0;
};

bool tiff_writer::begin(stream& to, const img_page& about) {
    page = about;
    const int channels = page.opacity == img_opacity::none ? 3 : 4;
    line.resize(size_t(page.width) * size_t(channels));
    const bool large = uint64_t(line.size()) * uint64_t(page.height) > 4000000000;
    file = std::make_unique<tiff_file>(to, large ? "w8" : "w");
    if (!file->tiff || (marked && !to.put(fpx_mark)))
        return false;
    describe();
    return file->error.empty();
}

void tiff_writer::describe() const {
    TIFF* tiff = file->tiff;
    const bool opacity = page.opacity != img_opacity::none;
    TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, uint32_t(page.width));
    TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, uint32_t(page.height));
    TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, opacity ? 4 : 3);
    TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(tiff, TIFFTAG_COMPRESSION, COMPRESSION_ADOBE_DEFLATE);
    TIFFSetField(tiff, TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
    TIFFSetField(tiff, TIFFTAG_ZIPQUALITY, 4);
    TIFFSetField(tiff, TIFFTAG_ROWSPERSTRIP, TIFFDefaultStripSize(tiff, 0));
    TIFFSetField(tiff, TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
    TIFFSetField(tiff, TIFFTAG_XRESOLUTION, page.x_resolution * 25.4);
    TIFFSetField(tiff, TIFFTAG_YRESOLUTION, page.y_resolution * 25.4);
    if (opacity) {
        const uint16_t kind = page.opacity == img_opacity::associated ? EXTRASAMPLE_ASSOCALPHA
                                                                      : EXTRASAMPLE_UNASSALPHA;
        TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, 1, &kind);
    }
}

bool tiff_writer::write(const uint32_t* pixels) {
    uint8_t* to = line.data();
    for (int32_t i = 0; i < page.width; i++) {
        const uint32_t pixel = pixels[i];
        *to++ = uint8_t(pixel);
        *to++ = uint8_t(pixel >> 8);
        *to++ = uint8_t(pixel >> 16);
        if (page.opacity != img_opacity::none)
            *to++ = uint8_t(pixel >> 24);
    }
    return TIFFWriteScanline(file->tiff, line.data(), next_row++, 0) > 0 && file->error.empty();
}

} // namespace

std::unique_ptr<img_writer> tiff_new_writer(Core&) {
    return std::make_unique<tiff_writer>(false);
}

std::unique_ptr<img_writer> fpx_new_writer(Core&) {
    return std::make_unique<tiff_writer>(true);
}

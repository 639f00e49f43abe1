#include "rxapi11/general/core.h"
#include "rxapi11/ira/exif.h"
#include "rxapi11/jpeg/jpeg.h"
#include "rxapi11/jpeg/library.h"

#include <algorithm>
#include <cstdlib>
#include <jerror.h>

namespace {

// An opened file, for its header and for its rows.
class jpeg_file {
public:
    jpeg_file(Core& core, std::unique_ptr<stream> from);
    ~jpeg_file() { jpeg_destroy_decompress(&jpeg); }
    jpeg_file(const jpeg_file&) = delete;

    Core& core;
    jpeg_errors errors;
    jpeg_input input;
    jpeg_decompress_struct jpeg{};

private:
    static void check(j_common_ptr jpeg);
    jpeg_progress_mgr progress{};
};

jpeg_file::jpeg_file(Core& core, std::unique_ptr<stream> from)
    : core(core), input(core, std::move(from)) {
    jpeg.err = &errors;
    if (!errors.attempt([&] { jpeg_create_decompress(&jpeg); }))
        throw std::bad_alloc();
    jpeg.client_data = this;
    jpeg.src = &input;
    jpeg.mem->max_memory_to_use = long(img_most_memory);
    progress.progress_monitor = check;
    jpeg.progress = &progress;
}

// Pictures in several passes are decoded as a whole before their first row, which takes a while. A
// small file can ask for any number of passes.
void jpeg_file::check(j_common_ptr common) {
    constexpr int most_passes = 500;
    auto* jpeg = reinterpret_cast<j_decompress_ptr>(common);
    const auto& file = *static_cast<const jpeg_file*>(common->client_data);
    if (file.core.aborted() || jpeg->input_scan_number > most_passes)
        ERREXIT(common, JERR_EOI_EXPECTED);
}

// ---- Rows ---------------------------------------------------------------------------------------

// The library can decode the picture at any eighth of its size, and saves most of the work.
unsigned eighths_for(double wanted) {
    constexpr unsigned eighths[] = {1, 2, 4, 8};
    const auto fits = [&](unsigned size) { return size * wanted > 7.999; };
    return *std::ranges::find_if(eighths, fits);
}

class jpeg_decoder final : public img_decoder {
public:
    jpeg_decoder(Core& core, const std::string& name, std::unique_ptr<stream> from)
        : name(name), file(core, std::move(from)) {}

    bool start(const img_need& need);
    bool read(int32_t row, uint32_t* pixels) override;

private:
    void crop(const pixel_box& area);
    bool ended_early();
    bool fail();

    const std::string name;
    jpeg_file file;
    bool inverted = false; // inks are stored as the paper that they leave
};

bool jpeg_decoder::fail() {
    if (file.core.aborted())
        return error_aborted(file.core);
    const int reason = file.errors.msg_code;
    if (reason == JERR_NO_BACKING_STORE || reason == JERR_OUT_OF_MEMORY)
        return error_no_memory(file.core);
    return img_damaged(file.core, name, file.errors.text());
}

bool jpeg_decoder::start(const img_need& need) {
    jpeg_decompress_struct& jpeg = file.jpeg;
    return file.errors.attempt([&] {
        jpeg_read_header(&jpeg, TRUE);
        jpeg.out_color_space = jpeg.num_components == 4 ? JCS_CMYK : JCS_EXT_RGBA;
        inverted = jpeg.num_components == 4 && jpeg.saw_Adobe_marker;
        jpeg.scale_num = eighths_for(need.reduction);
        jpeg.scale_denom = 8;
        reduction = 8.0 / jpeg.scale_num;
        jpeg_start_decompress(&jpeg);
        width = int32_t(jpeg.output_width);
        height = int32_t(jpeg.output_height);
        crop(need.area);
    }) || fail();
}

void jpeg_decoder::crop(const pixel_box& area) {
    first_column = 0;
    columns = width;
    const auto begin = JDIMENSION(area.x / reduction);
    const auto end = std::min(JDIMENSION((area.x + area.width) / reduction) + 1, JDIMENSION(width));
    if (begin == 0 && end == JDIMENSION(width))
        return;
    JDIMENSION x = begin, count = end - begin;
    jpeg_crop_scanline(&file.jpeg, &x, &count);
    first_column = int32_t(x);
    columns = int32_t(count);
}

// The library goes on with grey rows when a file ends too early. A few rows are always decoded
// ahead.
bool jpeg_decoder::ended_early() {
    jpeg_decompress_struct& jpeg = file.jpeg;
    const int ahead = 4 * jpeg.max_v_samp_factor * DCTSIZE;
    return jpeg.unread_marker == JPEG_EOI && !jpeg_has_multiple_scans(&jpeg) &&
           jpeg.output_scanline + JDIMENSION(ahead) < jpeg.output_height;
}

bool jpeg_decoder::read(int32_t row, uint32_t* pixels) {
    jpeg_decompress_struct& jpeg = file.jpeg;
    auto* bytes = reinterpret_cast<uint8_t*>(pixels);
    const bool complete = file.errors.attempt([&] {
        if (JDIMENSION(row) > jpeg.output_scanline)
            jpeg_skip_scanlines(&jpeg, JDIMENSION(row) - jpeg.output_scanline);
        JSAMPROW rows[] = {bytes};
        jpeg_read_scanlines(&jpeg, rows, 1);
    });
    if (!complete)
        return fail();
    if (ended_early())
        return img_damaged(file.core, name, "it ends too early");
    if (inverted)
        for (int32_t i = 0; i < columns; i++)
            pixels[i] = ~pixels[i];
    return true;
}

// ---- Headers ------------------------------------------------------------------------------------

class jpeg_picture final : public img_picture {
public:
    std::unique_ptr<img_decoder> decode(Core& core, const img_need& need) const override {
        auto from = file.open(core);
        if (!from)
            return nullptr;
        auto decoder = std::make_unique<jpeg_decoder>(core, file.name, std::move(from));
        return decoder->start(need) ? std::move(decoder) : nullptr;
    }
    img_forecast forecast(const img_need& need) const override {
        return {8.0 / eighths_for(need.reduction), working_bytes};
    }
    void read(const jpeg_file& from);

private:
    int64_t working_bytes = 0;
};

// Blocks of a camera, which begin with their name.
std::span<const uint8_t> find_block(const jpeg_decompress_struct& jpeg, int marker,
                                    std::string_view name) {
    for (const auto* saved = jpeg.marker_list; saved; saved = saved->next) {
        const std::span block(saved->data, saved->data_length);
        if (saved->marker == marker && img_starts_with(block, name))
            return block.subspan(name.size());
    }
    return {};
}

void jpeg_picture::read(const jpeg_file& from) {
    using namespace std::string_view_literals;
    const jpeg_decompress_struct& jpeg = from.jpeg;
    const img_exif exif = img_read_exif(find_block(jpeg, JPEG_APP0 + 1, "Exif\0\0"sv));
    double x = exif.x_resolution, y = exif.y_resolution;
    if (jpeg.saw_JFIF_marker && jpeg.density_unit) {
        const double millimetres = jpeg.density_unit == 2 ? 10 : 25.4;
        x = jpeg.X_density / millimetres;
        y = jpeg.Y_density / millimetres;
    }
    describe("JFIF", int32_t(jpeg.image_width), int32_t(jpeg.image_height), x, y,
             img_read_orientation(exif.orientation));
    info.colour_channels = jpeg.num_components;
    if (jpeg.num_components == 4)
        colours = img_colours::cmyk;
    properties = {{"compression", "jpeg"}};
    // Of a picture in several passes all coefficients are kept.
    if (jpeg.progressive_mode || jpeg.comps_in_scan < jpeg.num_components)
        working_bytes =
            int64_t(jpeg.image_width) * jpeg.image_height * jpeg.num_components * sizeof(JCOEF);
}

} // namespace

bool jpeg_recognises(std::span<const uint8_t> start) {
    return img_starts_with(start, "\xFF\xD8\xFF");
}

Ref<const img_picture> jpeg_read_header(Core& core, const std::string& name,
                                        std::unique_ptr<stream> from) {
    auto picture = make_counted<jpeg_picture>();
    picture->file = {name, *from};
    jpeg_file file(core, std::move(from));
    JOCTET* profile = nullptr;
    unsigned size = 0;
    const bool complete = file.errors.attempt([&] {
        constexpr unsigned whole = 0xFFFF;
        jpeg_save_markers(&file.jpeg, JPEG_APP0 + 1, whole);
        jpeg_save_markers(&file.jpeg, JPEG_APP0 + 2, whole);
        jpeg_read_header(&file.jpeg, TRUE);
        jpeg_read_icc_profile(&file.jpeg, &profile, &size);
    });
    if (!complete || (file.jpeg.num_components != 1 && file.jpeg.num_components < 3)) {
        img_damaged(core, name, file.errors.text());
        return nullptr;
    }
    if (profile)
        picture->profile.assign(profile, profile + size);
    free(profile);
    picture->read(file);
    return picture;
}

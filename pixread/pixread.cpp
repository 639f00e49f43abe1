#include "pixread/pixread.h"

#include <algorithm>
#include <memory>
#include <string_view>

#include "rxapi11/rxapi11.h"

struct PXR_Image {
    explicit PXR_Image(RX_Gob* opened) : gob(opened) {}
    PXR_Image(const PXR_Image&) = delete;
    ~PXR_Image() {
        RX_free_image_properties(properties);
        if (gob)
            RX_dec_ref_gob(gob);
    }

    RX_Gob* const gob;
    RX_PropertyList properties = nullptr;
    int property_count = 0;
};

namespace {

constexpr int error_unknown_format = 605243;

thread_local std::string unknown_format;

// A question that fails leaves no error behind for the next render of the thread.
class QuietQuestion {
public:
    QuietQuestion() = default;
    QuietQuestion(const QuietQuestion&) = delete;
    ~QuietQuestion() {
        if (!had_error_)
            RX_clear_error();
    }

private:
    const bool had_error_ = RX_errored();
};

} // namespace

bool PXR_init() {
    return RX_init(0) != 0;
}

PXR_Image* PXR_open(const char* path, int picture, int reduction, const char* colour_model,
                    PXR_Info* info) {
    unknown_format.clear();
    if (!path || picture || reduction || !colour_model || std::string_view(colour_model) != "RGB")
        return nullptr;
    const QuietQuestion quiet;
    auto image = std::make_unique<PXR_Image>(RX_image(path));
    RX_ImageInfo size;
    if (!image->gob || !RX_image_info(image->gob, &size)) {
        if (RX_error_num() == error_unknown_format)
            unknown_format = RX_error();
        return nullptr;
    }
    *info = {size.width, size.height, size.width / size.width_mm, size.height / size.height_mm};
    return image.release();
}

void PXR_close(PXR_Image* image) {
    delete image;
}

const std::string& PXR_unknown_format() {
    return unknown_format;
}

int PXR_image_properties(PXR_Image* image, PXR_Property** properties) {
    const QuietQuestion quiet;
    if (!image->properties) // The library counts the pair of nulls at the end, too.
        image->property_count =
            std::max(RX_image_properties(image->gob, &image->properties) - 1, 0);
    auto list = std::make_unique<PXR_Property[]>(static_cast<size_t>(image->property_count));
    for (int i = 0; i < image->property_count; i++)
        list[static_cast<size_t>(i)] = {image->properties[i].name, image->properties[i].value};
    *properties = list.release();
    return image->property_count;
}

void PXR_free_image_properties(PXR_Property* properties) {
    delete[] properties;
}

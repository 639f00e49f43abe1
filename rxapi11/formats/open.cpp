#include "rxapi11/formats/open.h"

#include "rxapi11/formats/foreign.h"
#include "rxapi11/formats/formats.h"
#include "rxapi11/jpeg/jpeg.h"
#include "rxapi11/png/png.h"

#include <array>

namespace {

bool pcd_recognises(std::span<const uint8_t> start) {
    constexpr size_t mark = 2048;
    return start.size() > mark && img_starts_with(start.subspan(mark), "PCD_");
}

Ref<const img_picture> pcd_refuse(Core& core, const std::string& name, std::unique_ptr<stream>) {
    error_issue(core, 605242, name);
    return nullptr;
}

constexpr img_reader readers[] = {
    {"flashpix", fpx_recognises, fpx_read_header}, {"gif", gif_recognises, gif_read_header},
    {"png", png_recognises, png_read_header},      {"tiff", tiff_recognises, tiff_read_header},
    {"photocd", pcd_recognises, pcd_refuse},       {"bmp", bmp_recognises, bmp_read_header},
    {"jfif", jpeg_recognises, jpeg_read_header},
};

// Larger numbers are damage, and would only cost memory.
constexpr int32_t longest_side = 1000000;

bool has_size(const img_info& info) {
    return info.width > 0 && info.height > 0 && info.width <= longest_side &&
           info.height <= longest_side;
}

} // namespace

Ref<img_source> img_open(Core& core, std::string_view name, const img_given_colours& colours) {
    auto file = stream_open(core, name, "rb");
    std::array<uint8_t, 4096> bytes;
    const size_t size = file ? file->read(bytes.data(), bytes.size()) : 0;
    if (file && img_is_foreign({bytes.data(), size}, *file)) {
        img_unknown_format(core, name);
        return nullptr;
    }
    for (const img_reader& reader : readers) {
        if (!reader.recognises({bytes.data(), size}) || !file->seek(0, 0))
            continue;
        const std::string file_name(name);
        auto picture = reader.read_header(core, file_name, std::move(file));
        if (picture && !has_size(picture->info)) {
            img_damaged(core, file_name, "its size is wrong");
            picture = nullptr;
        }
        return picture ? img_new_file_source(core, std::move(picture), colours) : nullptr;
    }
    error_issue(core, 1301046, "Image", name);
    return nullptr;
}

Ref<img_source> img_open_scanner(Core& core, std::string_view name) {
    error_issue(core, 1301046, "Scanner", name.empty() ? "<default>" : name);
    return nullptr;
}

std::vector<std::string> img_format_names() {
    std::vector<std::string> names;
    for (const img_reader& reader : readers)
        names.push_back(reader.name);
    return names;
}

std::vector<std::string> img_scanner_names() {
    return {};
}

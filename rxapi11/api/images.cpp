// Pictures from files, scanners and the client's memory, and what there is to know of them.
#include "platform/base/number.h"
#include "rxapi11/api/cmap.h"
#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/api/name_list.h"
#include "rxapi11/formats/open.h"
#include "rxapi11/ira/raw_source.h"
#include "rxapi11/ira/size.h"

#include <cstring>

namespace {

RX_Gob* image_gob(Ref<img_source> source) {
    return source ? make_counted<RX_Gob>(std::move(source)).release() : nullptr;
}

img_source* image_of(Core& core, RX_Gob* gob) {
    const Ref<img_source>* image = gob ? gob->image() : nullptr;
    if (!image)
        error_issue(core, 1201046);
    return image ? image->get() : nullptr;
}

// Pictures that are only looked at need no colours.
Ref<img_source> look_at(Core& core, const char* name) {
    return img_open(core, name ? name : "", {nullptr, csc_rgb});
}

bool fill_info(img_source& source, RX_ImageInfo& answer) {
    img_info info;
    if (!source.get_info(info))
        return false;
    const img_size size = img_size_of(info);
    answer = {size.width_mm, size.height_mm, size.width, size.height, {}};
    platform::CopyText(answer.type, info.reader);
    return true;
}

// Rows in the client's memory, which stays as it is while the picture is used, and so does `image`.
class client_rows final : public img_raw_rows {
public:
    client_rows(const RX_MemoryImage& image) : image(image) {}
    const uint8_t* row(int32_t number) override {
        return static_cast<const uint8_t*>(image.rows) + int64_t(number) * image.bytes_per_row;
    }

private:
    const RX_MemoryImage& image;
};

Ref<img_source> open_memory(Core& core, const RX_MemoryImage& image, int space) {
    const bool known_bits =
        (image.bits >= 1 && image.bits <= 8) || image.bits == 12 || image.bits == 16;
    if (image.width <= 0 || image.height <= 0 || !image.rows || !known_bits || image.channels < 0 ||
        !(image.x_resolution > 0 && image.y_resolution > 0)) {
        error_issue(core, 1201017);
        return nullptr;
    }
    img_layout layout;
    layout.bits = image.bits;
    layout.channels = image.channels;
    layout.opacity = image.alpha != RX_ALPHA_NONE;
    layout.extra = layout.opacity;
    layout.premultiplied = image.alpha == RX_ALPHA_PREMULTIPLIED;
    const bool inks = space == csc_cmyk_image_setter;
    img_info info;
    info.width = image.width;
    info.height = image.height;
    info.x_resolution = image.x_resolution;
    info.y_resolution = image.y_resolution;
    info.placement = img_upright(image.width, image.height);
    info.has_opacity = layout.opacity;
    info.colour_space = inks ? csc_standard_space_index("CMY") : space;
    info.reader = "memory_image";
    info.bits_per_sample = image.bits;
    info.colour_channels = image.channels;
    return img_new_raw_source(core, info, layout, {nullptr, inks ? int(csc_rgb) : space},
                              make_counted<client_rows>(image));
}

// ---- Properties ---------------------------------------------------------------------------------

using Properties = std::vector<std::pair<std::string, std::string>>;

bool collect_properties(img_source& source, Properties& list) {
    img_info info;
    if (!source.get_info(info))
        return false;
    const img_size size = img_size_of(info);
    const int channels = info.colour_channels;
    list = {{"color_space_tag", std::string(csc_standard_space_name(info.colour_space))},
            {"alpha", img_opacity_name(info)},
            {"width_pixels", std::to_string(size.width)},
            {"height_pixels", std::to_string(size.height)},
            {"width_mm", platform::NumberF(size.width_mm)},
            {"height_mm", platform::NumberF(size.height_mm)},
            {"pixels_per_mm_x", platform::NumberF(size.x_resolution)},
            {"pixels_per_mm_y", platform::NumberF(size.y_resolution)},
            {"bits_per_pixel", std::to_string(info.bits_per_sample * channels)},
            {"type", info.reader.substr(0, 4)},
            {"fully_opaque", info.has_opacity ? "0" : "1"},
            {"num_channels", std::to_string(channels)}};
    return source.enum_properties([&](const char* key, const char* text, double number) {
        list.emplace_back(key, text ? text : platform::NumberF(number));
        return true;
    });
}

char* copy_text(const std::string& text) {
    char* copy = pool_allocator<char>().allocate(text.size() + 1);
    std::memcpy(copy, text.c_str(), text.size() + 1);
    return copy;
}

int answer_properties(img_source* source, RX_PropertyList* answer) {
    Properties list;
    if (!source || !collect_properties(*source, list))
        return 0;
    // Pairs of nulls end the list at any time, so that a failure half-way leaves nothing behind.
    const size_t count = list.size() + 1;
    auto* pairs = pool_allocator<RX_Property>().allocate(count);
    std::fill_n(pairs, count, RX_Property{});
    try {
        for (size_t i = 0; i < list.size(); i++) {
            pairs[i].name = copy_text(list[i].first);
            pairs[i].value = copy_text(list[i].second);
        }
    } catch (...) {
        RX_free_image_properties(pairs);
        throw;
    }
    *answer = pairs;
    return int(count);
}

} // namespace

RX_Gob* RX_image(const char* name) {
    return exported([&](Core& core) {
        if (!name) {
            error_issue(core, 1201011);
            return static_cast<RX_Gob*>(nullptr);
        }
        return image_gob(img_open(core, name));
    });
}

RX_Gob* RX_image_cmap(const char* name, RX_Cmap* map) {
    if (!map)
        return RX_image(name);
    return exported([&](Core& core) -> RX_Gob* {
        if (!csc_map_output_space(*map->map)) {
            error_issue(core, 1201016);
            return nullptr;
        }
        const auto used = Ref<RX_Cmap>::adopt(map);
        if (!name) {
            error_issue(core, 1201011);
            return nullptr;
        }
        return image_gob(img_open(core, name, {used->map, csc_none}));
    });
}

RX_Gob* RX_load_image(const RX_MemoryImage* image) {
    return exported([&](Core& core) -> RX_Gob* {
        if (!image) {
            error_issue(core, 1201017);
            return nullptr;
        }
        const int space = csc_standard_space_index(image->colour_space ? image->colour_space : "");
        if (!space) {
            error_issue(core, 1201014, image->colour_space);
            return nullptr;
        }
        const bool inks = space == csc_cmyk_image_setter;
        if (inks != (image->channels == 4)) {
            error_issue(core, inks ? 1201008 : 1201004);
            return nullptr;
        }
        return image_gob(open_memory(core, *image, space));
    });
}

RX_Gob* RX_scan(const char* source) {
    return exported(
        [&](Core& core) { return image_gob(img_open_scanner(core, source ? source : "")); });
}

RX_Gob* RX_scan_cmap(const char* source, RX_Cmap* map) {
    return exported([&](Core& core) {
        if (map && csc_map_output_space(*map->map) != csc_lab) {
            error_issue(core, 1201025, csc_map_output_name(*map->map));
            return static_cast<RX_Gob*>(nullptr);
        }
        return image_gob(img_open_scanner(core, source ? source : ""));
    });
}

int RX_image_info(RX_Gob* image, RX_ImageInfo* info) {
    return exported([&](Core& core) {
        img_source* source = image_of(core, image);
        return source && fill_info(*source, *info);
    });
}

int RX_image_file_info(const char* name, RX_ImageInfo* info) {
    return exported([&](Core& core) {
        const auto source = look_at(core, name);
        return source && fill_info(*source, *info);
    });
}

int RX_image_properties(RX_Gob* image, RX_PropertyList* list) {
    return exported([&](Core& core) { return answer_properties(image_of(core, image), list); });
}

int RX_image_file_properties(const char* name, RX_PropertyList* list) {
    return exported([&](Core& core) { return answer_properties(look_at(core, name).get(), list); });
}

int RX_scanner_properties(const char* source, RX_PropertyList* list) {
    return exported([&](Core& core) {
        return answer_properties(img_open_scanner(core, source ? source : "").get(), list);
    });
}

int RX_free_image_properties(RX_PropertyList list) {
    for (RX_Property* pair = list; pair && pair->name; pair++) {
        sqm_free(sqm_thread_pool(), pair->name);
        if (pair->value)
            sqm_free(sqm_thread_pool(), pair->value);
    }
    if (list)
        sqm_free(sqm_thread_pool(), list);
    return 1;
}

int RX_image_file_types(int* count, RX_Name* names) {
    return exported([&](Core&) {
        fill_names(img_format_names(), count, names);
        return true;
    });
}

int RX_scanner_names(int* count, RX_Name* names) {
    return exported([&](Core&) {
        fill_names(img_scanner_names(), count, names);
        return true;
    });
}

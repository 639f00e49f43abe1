// Converts a picture from one colour space to another, through profiles and tables if wanted.
#include "platform/base/path.h"
#include "rxapi11/csc/build.h"
#include "rxapi11/general/core.h"
#include "rxapi11/icc/load.h"

#include <png.h>

#include <array>
#include <cstdio>
#include <cstring>
#include <string>
#include <vector>

namespace {

constexpr char usage[] =
    "usage: show_colour PICTURE RESULT STEP STEP...\n"
    "Takes the picture, a PNG file, through the steps. A step is the name of a colour space, or "
    "the\n"
    "file of an ICC profile or a colour table; \"-r\" before a file turns a profile round. For "
    "example\n"
    "    colour photo.png lab.png sRGB Lab\n"
    "    colour photo.png print.pam sRGB printer.icc\n"
    "    colour photo.png photo-srgb.png camera.icc sRGB\n"
    "Results with one or three channels can be PNG files; any other name becomes a PAM file.\n"
    "The colour spaces are";

struct Picture {
    int width = 0, height = 0, channels = 0;
    std::vector<uint8_t> pixels;
};

bool complain(const std::string& text) {
    std::fprintf(stderr, "colour: %s\n", text.c_str());
    return false;
}

bool read_picture(const char* file, Picture& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_file(&image, file))
        return complain(std::string(file) + ": " + image.message);
    image.format = PNG_FORMAT_RGB;
    picture = {int(image.width), int(image.height), 3, {}};
    picture.pixels.resize(PNG_IMAGE_SIZE(image));
    return png_image_finish_read(&image, nullptr, picture.pixels.data(), 0, nullptr) ||
           complain(std::string(file) + ": " + image.message);
}

bool write_png(const char* file, const Picture& picture) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = png_uint_32(picture.width);
    image.height = png_uint_32(picture.height);
    image.format = picture.channels == 1 ? PNG_FORMAT_GRAY : PNG_FORMAT_RGB;
    return png_image_write_to_file(&image, file, 0, picture.pixels.data(), 0, nullptr) ||
           complain(std::string(file) + ": " + image.message);
}

bool write_pam(const char* file, const Picture& picture) {
    std::FILE* out = std::fopen(file, "wb");
    if (!out)
        return complain(std::string(file) + ": " + std::strerror(errno));
    std::fprintf(out, "P7\nWIDTH %d\nHEIGHT %d\nDEPTH %d\nMAXVAL 255\nTUPLTYPE %s\nENDHDR\n",
                 picture.width, picture.height, picture.channels,
                 picture.channels == 4 ? "CMYK" : "COLOR");
    const size_t size = picture.pixels.size();
    const bool written = std::fwrite(picture.pixels.data(), 1, size, out) == size;
    return (std::fclose(out) == 0 && written) || complain(std::string(file) + ": cannot write");
}

bool write_picture(const std::string& file, const Picture& picture) {
    const bool png = file.ends_with(".png") && (picture.channels == 1 || picture.channels == 3);
    return png ? write_png(file.c_str(), picture) : write_pam(file.c_str(), picture);
}

Ref<csc_map> load_map(Core& core, const char* file, bool reverse) {
    const std::string path = platform::ProgramPath(file);
    const auto warn = [&](std::string_view text) { complain(file + (": " + std::string(text))); };
    icc_outcome outcome;
    const auto direction = reverse ? icc_reverse_direction : icc_usual_direction;
    auto map = icc_load_profile(core, path, 0, direction, outcome, warn);
    return map || outcome.is_profile ? map : csc_load_map(core, path);
}

// Joins the steps to one map.
Ref<csc_map> build_map(Core& core, char** step, char** end) {
    Ref<csc_map> map;
    int space = csc_none; // where the steps so far have come to
    for (; step < end; step++) {
        Ref<csc_map> next;
        if (const int to = csc_standard_space_index(*step)) {
            if (space)
                next = csc_standard_map(core, space, to);
            else if (!map) {
                space = to;
                continue;
            }
        } else {
            const bool reverse = std::strcmp(*step, "-r") == 0 && step + 1 < end;
            step += reverse;
            next = load_map(core, *step, reverse);
            if (next && !map && space && csc_map_input_space(*next))
                next = csc_map_from_standard(core, *next, space);
        }
        if (!next)
            return nullptr;
        map = map ? csc_concat_maps(core, *map, *next) : next;
        if (!map)
            return nullptr;
        space = csc_map_output_space(*map);
    }
    return map;
}

bool convert(Core& core, csc_map& map, const Picture& from, Picture& to) {
    if (csc_map_input_count(map) != from.channels)
        return complain("the steps do not begin with three channels");
    to = {from.width, from.height, csc_map_output_count(map), {}};
    to.pixels.resize(size_t(to.width) * size_t(to.height) * size_t(to.channels));
    std::array<const uint8_t*, 8> inputs{};
    std::array<uint8_t*, 8> outputs{};
    for (size_t i = 0; i < size_t(from.channels); i++)
        inputs[i] = &from.pixels[i];
    for (size_t j = 0; j < size_t(to.channels); j++)
        outputs[j] = &to.pixels[j];
    for (int row = 0; row < from.height; row++) {
        if (!csc_convert_8bit_runs(core, map, from.width, inputs.data(), outputs.data(),
                                   from.channels, to.channels))
            return false;
        for (int i = 0; i < from.channels; i++)
            inputs[size_t(i)] += ptrdiff_t(from.width) * from.channels;
        for (int j = 0; j < to.channels; j++)
            outputs[size_t(j)] += ptrdiff_t(to.width) * to.channels;
    }
    return true;
}

int print_usage() {
    std::fputs(usage, stderr);
    for (int space = 1; space <= csc_bgra; space++)
        std::fprintf(stderr, " %s", csc_standard_space_name(space).data());
    std::fputs(".\n", stderr);
    return 2;
}

} // namespace

int main(int count, char** arguments) {
    if (count < 4)
        return print_usage();
    Core& core = current_core();
    Picture picture, result;
    if (!read_picture(arguments[1], picture))
        return 1;
    const auto map = build_map(core, arguments + 3, arguments + count);
    if (!map || !convert(core, *map, picture, result)) {
        if (const char* text = error_text(core))
            complain(text);
        else if (!map)
            complain("these steps make no conversion");
        return 1;
    }
    return write_picture(arguments[2], result) ? 0 : 1;
}

// Draws a list of photos in every automatic layout, on one sheet, and prints the places of one.
#include "sheet.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <string_view>

namespace {

constexpr char usage[] = R"(usage: show_layouts [options] WIDTHxHEIGHT ...

Lays out photos of the given sizes or proportions, e.g. 3x2 2x3 150x100.

  --page WIDTHxHEIGHT   size of the layout area in millimetres (200x150)
  --layout N            the layout whose places are printed, 0 to 20 (2)
  --size FACTOR         the user's photo size, 0 to 1 (0.5)
  --variation N         the variant (0)
  --sheet FILE          where to write the sheet (layouts.svg)
)";

struct Size {
    double width, height;
};

struct Options {
    Size page{200, 150};
    int layout = 2;
    double size = 0.5;
    int variation = 0;
    std::string sheet = "layouts.svg";
    std::vector<AL_Rect> photos;
};

template <class Number>
Number parse(std::string_view text) {
    Number number{};
    const char* end = text.data() + text.size();
    const auto [rest, error] = std::from_chars(text.data(), end, number);
    if (error != std::errc() || rest != end)
        throw std::runtime_error("not a number: " + std::string(text));
    return number;
}

Size parseSize(std::string_view text) {
    const size_t cross = text.find('x');
    if (cross == text.npos)
        throw std::runtime_error(usage);
    return {parse<double>(text.substr(0, cross)), parse<double>(text.substr(cross + 1))};
}

void setOption(Options& options, std::string_view name, std::string_view value) {
    if (name == "--page")
        options.page = parseSize(value);
    else if (name == "--layout")
        options.layout = parse<int>(value);
    else if (name == "--size")
        options.size = parse<double>(value);
    else if (name == "--variation")
        options.variation = parse<int>(value);
    else if (name == "--sheet")
        options.sheet = value;
    else
        throw std::runtime_error("unknown option " + std::string(name));
}

Options readOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        if (!argument.starts_with("--")) {
            const Size size = parseSize(argument);
            options.photos.push_back({size.width, size.height, 0, 0, 0, false, 0});
        } else if (++i < count) {
            setOption(options, argument, arguments[i]);
        } else {
            throw std::runtime_error("no value for " + std::string(argument));
        }
    }
    if (options.photos.empty())
        throw std::runtime_error(usage);
    return options;
}

// The boxes that an album would have stored for the page: a printer's sheet with two rows for the
// album's own boxes, and a contact sheet as square as it can be.
AL_FixedSettings fixedSettings(int type, const Options& options) {
    const auto width = static_cast<float>(options.page.width);
    const auto height = static_cast<float>(options.page.height);
    const auto photos = static_cast<int>(options.photos.size());
    const int columns = std::max(1, static_cast<int>(std::ceil(std::sqrt(photos))));
    const ContactSheetSettings sheet =
        type == 1 ? ContactSheetSettings{2, (photos + 1) / 2, false}
                  : ContactSheetSettings{(photos + columns - 1) / columns, columns, false};
    return {AL_get_fixed_options(type == 1 ? 14 : type, width, height, options.variation, sheet),
            ""};
}

std::vector<AL_Rect> layOut(int type, const Options& options) {
    AL_PageArea area;
    area.width = options.page.width;
    area.height = options.page.height;
    area.sizeFactor = options.size;
    area.layoutType = type;
    area.variation = options.variation;
    if (type == 1 || type >= 9)
        area.fixed = fixedSettings(type, options);
    std::vector<AL_Rect> photos = options.photos;
    AL_layout_page(area, CameraTurn::clockwise, photos);
    // An album gives a page no more photos than its layout takes.
    if (const int most = AL_get_fixed_number(type); most > 0 && size_t(most) < photos.size())
        photos.resize(size_t(most));
    return photos;
}

void run(const Options& options) {
    Sheet sheet(options.page.width, options.page.height);
    for (int type = 0; type <= 20; ++type)
        sheet.add(layoutNames[type], layOut(type, options));
    std::ofstream file(options.sheet);
    file << sheet.text();
    if (!file.flush())
        throw std::runtime_error("cannot write " + options.sheet);

    const std::vector<AL_Rect> photos = layOut(options.layout, options);
    std::printf("   width   height        x        y  rotation\n");
    for (const AL_Rect& photo : photos)
        std::printf("%8.3f %8.3f %8.3f %8.3f %9.3f\n", photo.width, photo.height, photo.x, photo.y,
                    photo.rotation);
}

} // namespace

int main(int count, char** arguments) {
    try {
        run(readOptions(count, arguments));
        return 0;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}

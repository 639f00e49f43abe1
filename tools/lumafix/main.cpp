// Corrects one photo and says what was found.
#include "jpeg_picture.h"
#include "lumafix/lumafix.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <memory>
#include <stdexcept>
#include <string_view>

namespace {

constexpr int32_t rgb = TonixPixelsEightBit | TonixPixelsRGB;

constexpr char usage[] = R"(usage: correct_photo [options] photo.jpg corrected.jpg

How the photo was taken, with the values that Exif gives them:
  --exif22 N            1: the Exif version is 2.2 or later (1)
  --exposure-time N/D   in seconds (1/100)
  --flash N             -1: not given (-1)
  --exposure-mode N     0: automatic (0)
  --white-point N       0: automatic, 1: manual (0)
  --scene N             0: standard, 1: landscape, 2: portrait, 3: night (0)
  --custom-rendered N   1: the photo has been worked on (0)

  --media N             the printer's media type, 0: the photo won't be printed (0)
  --curve               also print the tone curve
)";

struct Options {
    TonixExifInfo exif{1, 100, 1, -1, 0, 0, 0, 0};
    int32_t media = 0;
    bool curve = false;
    std::vector<std::string> files;
};

template <class Number>
const char* parse(const char* text, const char* end, Number& number) {
    const auto [rest, error] = std::from_chars(text, end, number);
    if (error != std::errc())
        throw std::runtime_error(std::string("not a number here: ") + text);
    return rest;
}

void setOption(Options& options, std::string_view name, const char* value) {
    const char* end = value + std::strlen(value);
    const char* rest = nullptr;
    TonixExifInfo& exif = options.exif;
    if (name == "--exposure-time") {
        rest = parse(value, end, exif.exposureNum);
        exif.exposureDen = 1;
        if (rest != end && *rest == '/')
            rest = parse(rest + 1, end, exif.exposureDen);
    } else if (name == "--exif22")
        rest = parse(value, end, exif.exif22);
    else if (name == "--flash")
        rest = parse(value, end, exif.flash);
    else if (name == "--exposure-mode")
        rest = parse(value, end, exif.exposureMode);
    else if (name == "--white-point")
        rest = parse(value, end, exif.whiteMode);
    else if (name == "--scene")
        rest = parse(value, end, exif.sceneCaptureType);
    else if (name == "--custom-rendered")
        rest = parse(value, end, exif.customRendered);
    else if (name == "--media")
        rest = parse(value, end, options.media);
    else
        throw std::runtime_error("unknown option " + std::string(name));
    if (rest != end)
        throw std::runtime_error("not a number: " + std::string(value));
}

Options readOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--curve")
            options.curve = true;
        else if (!argument.starts_with("--"))
            options.files.emplace_back(argument);
        else if (++i < count)
            setOption(options, argument, arguments[i]);
        else
            throw std::runtime_error("no value for " + std::string(argument));
    }
    if (options.files.size() != 2)
        throw std::runtime_error(usage);
    return options;
}

// The small rendering that is analysed: each pixel is the average of those it stands for.
Picture reduce(const Picture& picture, uint32_t wantedWidth) {
    Picture small;
    small.width = std::min(picture.width, wantedWidth);
    small.height = std::max<uint32_t>(
        1, static_cast<uint32_t>(uint64_t(picture.height) * small.width / picture.width));
    for (uint64_t y = 0; y < small.height; ++y) {
        const uint64_t top = y * picture.height / small.height;
        const uint64_t bottom = (y + 1) * picture.height / small.height;
        for (uint64_t x = 0; x < small.width; ++x) {
            const uint64_t left = x * picture.width / small.width;
            const uint64_t right = (x + 1) * picture.width / small.width;
            uint64_t sums[3] = {};
            for (uint64_t v = top; v < bottom; ++v)
                for (uint64_t u = left; u < right; ++u)
                    for (uint64_t c = 0; c < 3; ++c)
                        sums[c] += picture.pixels[3 * (v * picture.width + u) + c];
            for (const uint64_t sum : sums)
                small.pixels.push_back(
                    static_cast<uint8_t>(sum / ((bottom - top) * (right - left))));
        }
    }
    return small;
}

void check(int16_t status, const char* step) {
    if (status != TonixSuccess)
        throw std::runtime_error(std::string(step) + " failed with " + std::to_string(status));
}

struct FreePhoto {
    void operator()(TonixHandle* photo) const { TonixFree(photo); }
};
using Photo = std::unique_ptr<TonixHandle, FreePhoto>;

Photo calculate(const Picture& small, TonixParam param) {
    TonixHandle* handle = nullptr;
    check(TonixAlloc(&handle), "TonixAlloc");
    Photo photo(handle);
    check(TonixHistogram(handle, small.pixels.data(), small.width, small.height,
                         static_cast<int32_t>(3 * small.width), 3, rgb, param.flags, 0),
          "TonixHistogram");
    constexpr int16_t sides = 18;
    int16_t nodes[sides];
    for (int16_t i = 0; i < sides; ++i)
        nodes[i] = static_cast<int16_t>(15 * i);
    param.applyCurve = 1;
    param.lut = {TonixNodesRGB | TonixEntriesRGB, 8,       8,      3, {sides, sides, sides}, 128,
                 {nodes, nodes, nodes},           nullptr, nullptr};
    check(TonixCalculate(handle, param), "TonixCalculate");
    return photo;
}

bool isIdentity(const TonixResult& result) {
    for (int i = 0; i < 9; ++i)
        if (result.matrix[i] != (i % 4 == 0 ? 1024 : 0))
            return false;
    return result.darkLevel == result.targetLevel;
}

void printHue(const char* name, int hue) {
    if (hue == -100)
        std::printf("  %s none", name);
    else
        std::printf("  %s %d", name, hue);
}

void print(const TonixParam& param, const TonixResult& result, bool wholeCurve) {
    std::printf("mode %d, corrections allowed:%s%s%s%s\n", param.mode,
                param.flags & TonixColourCast ? " cast" : "",
                param.flags & TonixToneRange ? " range" : "",
                param.flags & TonixToneCurve ? " curve" : "",
                param.flags & TonixGiveStrength ? " saturation" : "");
    if (isIdentity(result)) {
        std::printf("levels and colours are left alone\n");
    } else {
        std::printf("levels: dark %d moves to %d, contrast %.3f\n", result.darkLevel,
                    result.targetLevel, result.matrix[0] / 1024.0);
        std::printf("cast: dark end Cb %d Cr %d, hues:", result.darkCb, result.darkCr);
        printHue("dark", result.hueDark);
        printHue("bright", result.hueBright);
        printHue("between", result.hueSpan);
        std::printf("\n");
    }
    std::printf("saturation %.3f\ntone curve at 32, 64, 128, 192, 224: %d %d %d %d %d\n",
                result.gain / 1024.0, result.curve[32], result.curve[64], result.curve[128],
                result.curve[192], result.curve[224]);
    for (int i = 0; wholeCurve && i < 256; ++i)
        std::printf("%d%c", result.curve[i], i % 16 == 15 ? '\n' : ' ');
}

void run(const Options& options) {
    Picture picture = readJpeg(options.files[0]);
    TonixParam param{};
    SetPZParamAlbumist(&param, &options.exif, options.media);
    if (param.flags == 0) {
        std::printf("the photo has been worked on already and is left alone\n");
    } else {
        TonixResult result{};
        param.result = &result;
        const Photo photo = calculate(reduce(picture, 230), param);
        print(param, result, options.curve);
        const auto stride = static_cast<int32_t>(3 * picture.width);
        check(TonixCorrection(photo.get(), picture.pixels.data(), picture.pixels.data(),
                              picture.width, picture.height, stride, stride, 3, 3, rgb, rgb),
              "TonixCorrection");
    }
    writeJpeg(picture, options.files[1]);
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

#include "albumist/photoedit/correction/analyser.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cstring>

#include "albumist/gob/render/exif.h"

namespace {

constexpr int16_t nodes_a_side = 18;
constexpr size_t node_count = nodes_a_side * nodes_a_side * nodes_a_side;
constexpr int32_t rgb_format = TonixPixelsEightBit | TonixPixelsRGB;
using Lattice = std::array<uint8_t, 3 * node_count>;

constexpr auto node_levels = [] {
    std::array<int16_t, nodes_a_side> levels = {};
    for (size_t i = 0; i < levels.size(); ++i)
        levels[i] = int16_t(i * 255 / (nodes_a_side - 1));
    return levels;
}();

constexpr Lattice identity_lattice = [] {
    Lattice lattice = {};
    size_t at = 0;
    for (const int16_t red : node_levels)
        for (const int16_t green : node_levels)
            for (const int16_t blue : node_levels)
                for (const int16_t level : {red, green, blue})
                    lattice[at++] = uint8_t(level);
    return lattice;
}();

// The numbers from 0 to 255, with room for what follows them. The table of every photo has some
// 18,000 of them.
struct LevelText {
    std::array<char, 4> digits = {};
    uint8_t count = 0;
};
constexpr auto level_texts = [] {
    std::array<LevelText, 256> texts;
    for (size_t level = 0; level < texts.size(); ++level)
        for (size_t place : {100, 10, 1})
            if (level >= place || place == 1)
                texts[level].digits[texts[level].count++] = char('0' + level / place % 10);
    return texts;
}();

// Answers where the next one goes.
char* WriteLevel(char* to, size_t level, char behind) {
    const LevelText& text = level_texts[level];
    std::memcpy(to, text.digits.data(), text.digits.size());
    to[text.count] = behind;
    return to + text.count + 1;
}

} // namespace

bool PZ_Analyser::Load(std::string_view path) {
    std::error_code error;
    module_ = platform::Module::Load(path, error);
    const auto bind = [this]<class Function>(Function& function, const char* name) {
        function = reinterpret_cast<Function>(module_->Symbol(name));
        return function != nullptr;
    };
    const bool complete = module_ && bind(set_param_, "SetPZParamAlbumist") &&
                          bind(alloc_, "TonixAlloc") && bind(histogram_, "TonixHistogram") &&
                          bind(calculate_, "TonixCalculate") && bind(correct_, "TonixCorrection") &&
                          bind(free_, "TonixFree");
    if (!complete)
        Unload();
    return complete;
}

TonixExifInfo PZ_Analyser::ReadExifInfo(std::string_view path) {
    const PZ_ExifRecord exif = PZ_ReadExif(path);
    const std::string& version = exif.exif_version;
    return {.exposureNum = exif.exposure_time.numerator,
            .exposureDen = exif.exposure_time.denominator,
            .exif22 = !version.empty() && version.compare(0, 4, "0220", version.size()) >= 0,
            .flash = int16_t(exif.flash),
            .exposureMode = int16_t(exif.exposure_mode),
            .whiteMode = int16_t(exif.white_point),
            .sceneCaptureType = exif.scene_capture_type,
            .customRendered = exif.custom_rendered};
}

TonixParam PZ_Analyser::PrepareParam(const TonixExifInfo& exif, int media,
                                     std::span<uint8_t> lattice) const {
    TonixParam param = {};
    param.applyCurve = 1;
    param.lut = {.flags = TonixNodesRGB | TonixEntriesRGB,
                 .inBits = 8,
                 .outBits = 8,
                 .channels = 3,
                 .grid = {nodes_a_side, nodes_a_side, nodes_a_side},
                 .chromaOffset = 128,
                 .nodes = {node_levels.data(), node_levels.data(), node_levels.data()},
                 .data = lattice.data(),
                 .next = nullptr};
    set_param_(&param, &exif, media == no_media ? 0 : media);
    return param;
}

std::optional<PZ_Analysis> PZ_Analyser::AnalyseImage(const PZ_Picture& picture, int media) const {
    TonixHandle* handle = nullptr;
    if (!IsLoaded() || picture.rgb.empty() || alloc_(&handle) != TonixSuccess)
        return std::nullopt;
    const PZ_Analysis analysis(handle, free_);
    const int16_t status = histogram_(handle, picture.rgb.data(), picture.width, picture.height,
                                      int32_t(3 * picture.width), 3, rgb_format,
                                      PrepareParam(picture.exif, media, {}).flags, 0);
    if (status == TonixRefused)
        return PZ_Analysis();
    return status == TonixSuccess ? std::optional(analysis) : std::nullopt;
}

std::optional<std::string> PZ_Analyser::BuildColourTable(const PZ_Analysis& analysis,
                                                         const TonixExifInfo& exif,
                                                         int media) const {
    if (!analysis)
        return "";
    constexpr int32_t stride = sizeof(Lattice);
    Lattice calculated = {};
    Lattice corrected = {};
    if (calculate_(analysis.get(), PrepareParam(exif, media, calculated)) != TonixSuccess ||
        correct_(analysis.get(), identity_lattice.data(), corrected.data(), node_count, 1, stride,
                 stride, 3, 3, rgb_format, rgb_format) != TonixSuccess)
        return std::nullopt;
    return WriteColourTableText(corrected);
}

std::string PZ_Analyser::WriteColourTableText(std::span<const uint8_t> lattice) {
    std::string text = "#csc\ninput-dimensions 3\noutput-dimensions 3\nnodes-per-side " +
                       std::to_string(nodes_a_side) +
                       "\ninput-space RGB\noutput-space RGB\nendheader\n"
                       "input-bounds 0:255 0:255 0:255\noutput-bounds 0:255 0:255 0:255\n"
                       "distribution\n";
    constexpr std::string_view heading = "cc-table\n";
    constexpr size_t levels = level_texts.size(), longest = sizeof(LevelText::digits);
    const size_t begin = text.size();
    text.resize(begin + longest * (3 * levels + lattice.size()) + heading.size());
    char* end = &text[begin];
    for (int axis = 0; axis < 3; ++axis)
        for (size_t level = 0; level < levels; ++level)
            end = WriteLevel(end, level, level + 1 == levels ? '\n' : ' ');
    end = std::ranges::copy(heading, end).out;
    for (size_t at = 0; at < lattice.size(); ++at)
        end = WriteLevel(end, lattice[at], at % 3 == 2 ? '\n' : ':');
    text.resize(static_cast<size_t>(end - text.data()));
    return text;
}

bool PZ_Analyser::ChangesColours(std::string_view table) {
    constexpr int least_visible = 3; // Of 255 levels.
    constexpr std::string_view heading = "cc-table\n";
    const size_t begin = table.find(heading);
    if (begin == std::string_view::npos)
        return false;
    const char* at = table.data() + begin + heading.size();
    for (const int before : identity_lattice) {
        int after = 0;
        at = std::from_chars(at, table.data() + table.size(), after).ptr + 1;
        if (std::abs(after - before) >= least_visible)
            return true;
    }
    return false;
}

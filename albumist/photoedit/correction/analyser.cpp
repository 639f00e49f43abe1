#include "albumist/photoedit/correction/analyser.h"

#include <array>
#include <charconv>

#include "albumist/photoedit/correction/exif.h"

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
    text.reserve(text.size() + 3 * 1024 + 4 * lattice.size());
    for (int axis = 0; axis < 3; ++axis)
        for (int level = 0; level <= 255; ++level)
            text += std::to_string(level) + (level == 255 ? '\n' : ' ');
    text += "cc-table\n";
    for (size_t at = 0; at < lattice.size(); ++at)
        text += std::to_string(lattice[at]) + (at % 3 == 2 ? '\n' : ':');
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

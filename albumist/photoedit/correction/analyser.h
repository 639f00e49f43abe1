// The program's side of lumafix: it binds the library, shows it a small picture of a photo, and
// writes the correction as a colour table that the composition library applies.
#pragma once

#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "lumafix/lumafix.h"
#include "platform/base/module.h"

// Three bytes a pixel, red first, rows without gaps. Without pixels the photo could not be read.
struct PZ_Picture {
    std::vector<uint8_t> rgb;
    uint32_t width = 0;
    uint32_t height = 0;
    TonixExifInfo exif = {};
};

// Null for a photo that is to stay as it is. It must end before the library is unloaded.
using PZ_Analysis = std::shared_ptr<TonixHandle>;

class PZ_Analyser {
public:
    static constexpr int no_media = 30;

    bool Load(std::string_view path); // False when it is missing or lacks a function.
    void Unload() { module_.reset(); }
    bool IsLoaded() const { return module_ != nullptr; }

    // Both answer nothing after a failure. The table of a null analysis is empty.
    std::optional<PZ_Analysis> AnalyseImage(const PZ_Picture& picture, int media) const;
    std::optional<std::string> BuildColourTable(const PZ_Analysis& analysis,
                                                const TonixExifInfo& exif, int media) const;

    static TonixExifInfo ReadExifInfo(std::string_view path);
    static std::string WriteColourTableText(std::span<const uint8_t> lattice);
    static bool ChangesColours(std::string_view table); // By more than can be seen.

private:
    TonixParam PrepareParam(const TonixExifInfo& exif, int media, std::span<uint8_t> lattice) const;

    std::unique_ptr<platform::Module> module_;
    decltype(&SetPZParamAlbumist) set_param_ = nullptr;
    decltype(&TonixAlloc) alloc_ = nullptr;
    decltype(&TonixHistogram) histogram_ = nullptr;
    decltype(&TonixCalculate) calculate_ = nullptr;
    decltype(&TonixCorrection) correct_ = nullptr;
    decltype(&TonixFree) free_ = nullptr;
};

// The small pictures of the files that are in sight. All of those are asked for at once; what is
// scrolled away before its picture came is cancelled. Each request is numbered and belongs to its
// path, so a late answer never reaches another file. Pictures stay until memory calls for the ones
// that were not seen for longest.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "albumist/toolkit/look/picture_loader.h"

class FD_Thumbnails {
public:
    static constexpr size_t usual_budget = 96 << 20;

    struct Look {
        const VWDC_Image* picture = nullptr; // Of another size while the right one is being made.
        bool loading = false;
    };

    // `arrived` hears of each path whose look changed. The budget counts bytes.
    explicit FD_Thumbnails(std::function<void(const std::string& path)> arrived,
                           size_t budget = usual_budget)
        : arrived_(std::move(arrived)), budget_(budget) {}

    // These are in sight now, in squares of this many plain pixels.
    void Want(const std::vector<std::string>& paths, int size);
    Look Find(const std::string& path) const;
    void Clear() { thumbnails_.clear(); }

private:
    struct Thumbnail {
        VQK_PictureLoader loader;
        RC_Ptr<VWDC_Image> picture;
        int answered_size = 0; // Also when no picture could be made.
        int asked_size = 0;
        uint64_t last_seen = 0;
    };

    void RequestThumbnail(const std::string& path, Thumbnail& thumbnail, int size);
    void KeepToBudget();

    std::function<void(const std::string&)> arrived_;
    size_t budget_;
    std::map<std::string, Thumbnail> thumbnails_;
    uint64_t moment_ = 0; // Counts the calls of Want.
};

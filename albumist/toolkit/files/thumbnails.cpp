#include "albumist/toolkit/files/thumbnails.h"

#include <algorithm>

void FD_Thumbnails::Want(const std::vector<std::string>& paths, int size) {
    ++moment_;
    for (const std::string& path : paths)
        thumbnails_[path].last_seen = moment_;
    // First, so that the new ones do not queue behind them.
    for (auto& [path, thumbnail] : thumbnails_)
        if (thumbnail.last_seen != moment_ || thumbnail.asked_size != size)
            thumbnail.loader.Cancel();
    for (const std::string& path : paths) {
        Thumbnail& thumbnail = thumbnails_[path];
        if (thumbnail.answered_size != size && !thumbnail.loader.IsPending())
            RequestThumbnail(path, thumbnail, size);
    }
    KeepToBudget();
}

void FD_Thumbnails::RequestThumbnail(const std::string& path, Thumbnail& thumbnail, int size) {
    thumbnail.asked_size = size;
    thumbnail.loader.Load({.path = path, .box = {size, size}},
                          [this, path, &thumbnail, size](RC_Ptr<VWDC_Image> picture) {
                              thumbnail.picture = std::move(picture);
                              thumbnail.answered_size = size;
                              arrived_(path);
                          });
}

void FD_Thumbnails::KeepToBudget() {
    std::erase_if(thumbnails_, [&](const auto& entry) {
        return entry.second.last_seen != moment_ && entry.second.answered_size == 0;
    });
    const auto bytes_of = [](const Thumbnail& thumbnail) {
        return thumbnail.picture ? thumbnail.picture->pixels().byte_count() : 0;
    };
    size_t bytes = 0;
    for (const auto& [path, thumbnail] : thumbnails_)
        bytes += bytes_of(thumbnail);
    while (bytes > budget_) {
        const auto oldest = std::ranges::min_element(
            thumbnails_, {}, [](const auto& entry) { return entry.second.last_seen; });
        if (oldest->second.last_seen == moment_)
            return;
        bytes -= bytes_of(oldest->second);
        thumbnails_.erase(oldest);
    }
}

FD_Thumbnails::Look FD_Thumbnails::Find(const std::string& path) const {
    const auto found = thumbnails_.find(path);
    if (found == thumbnails_.end())
        return {};
    return {found->second.picture.get(), found->second.loader.IsPending()};
}

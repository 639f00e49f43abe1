#include "albumist/screen/soft/area_tools.h"

void vwd_area_sum::Add(const vwd_area& area) {
    if (!vwd_area_get_rects(area, part_))
        vwd_area_unite_in_place(context_, unbounded_, area);
    else
        rects_.insert(rects_.end(), part_.begin(), part_.end());
    part_.clear();
}

vwd_area vwd_area_sum::Finish() const {
    const vwd_area bounded = vwd_area_from_rects(context_, rects_);
    return unbounded_.empty() ? bounded : vwd_area_unite(context_, unbounded_, bounded);
}

void vwd_striped_area::Cut(vwd_context& context, const vwd_area& area) {
    constexpr size_t most_strips = 64;
    constexpr int farthest = 1 << 30;
    const size_t count = std::clamp<size_t>(area.bands.size() / 256, 1, most_strips);
    top_ = area.box.y0; // Around what is listed, also for a complemented area.
    height_ = (area.box.y1 - area.box.y0) / static_cast<int>(count) + 1;
    strips_.reserve(count);
    for (size_t i = 0; i < count; ++i) {
        const int y = top_ + static_cast<int>(i) * height_;
        vwd_area rows;
        vwd_area_set_rect(rows, {-farthest, i == 0 ? -farthest : y, farthest,
                                 i + 1 == count ? farthest : y + height_});
        strips_.push_back(vwd_area_intersect(context, area, rows));
    }
}

size_t vwd_striped_area::StripAt(int y) const {
    return static_cast<size_t>(
        std::clamp((y - top_) / height_, 0, static_cast<int>(strips_.size()) - 1));
}

vwd_area vwd_striped_area::Intersect(vwd_context& context, const vwd_area& bounded) const {
    vwd_area common;
    const size_t last = StripAt(bounded.box.y1 - 1);
    for (size_t i = StripAt(bounded.box.y0); i <= last; ++i)
        vwd_area_unite_in_place(context, common, vwd_area_intersect(context, bounded, strips_[i]));
    return common;
}

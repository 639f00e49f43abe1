#include "rxapi11/ira/file_source.h"

#include "rxapi11/general/core.h"
#include "rxapi11/ira/ahead.h"
#include "rxapi11/ira/averaging.h"
#include "rxapi11/ira/pixels.h"
#include "rxapi11/ira/profiles.h"
#include "rxapi11/ira/shared_source.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace {

// Which rows stay after they were decoded.
enum class Keeping {
    recent,     // rows are read downwards
    until_read, // rows are read in other orders, each of them once
    all,
};

class file_source final : public img_source {
public:
    file_source(Core& core, Ref<const img_picture> picture, const img_given_colours& given)
        : core(core), picture(std::move(picture)), given(given) {}

    bool get_info(img_info& info) override {
        info = picture->info;
        return true;
    }
    bool set_access(const img_access& wanted) override {
        release_data();
        access = wanted;
        const bool downwards = access.order == img_row_order::down && !access.returns;
        keeping = downwards ? Keeping::recent : Keeping::until_read;
        return true;
    }
    void begin() override { ahead = img_decode_ahead(core, picture, need()); }
    bool get_info_loaded(img_info& info) override;
    bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) override;
    void release_data() override {
        averager.reset();
        decoder = nullptr;
        ahead = nullptr;
        rows = {};
    }
    Ref<img_source> clone() override { return make_counted<file_source>(core, picture, given); }
    bool enum_properties(const PropertySetter& set) override {
        return std::ranges::all_of(picture->properties, [&](const img_picture::Property& property) {
            return set(property.key, property.text.c_str(), 0);
        });
    }

private:
    img_need need() const;
    bool start();
    bool prepare_colours();
    bool start_again(Keeping from_now_on);
    const uint32_t* find(int32_t row);
    bool decode(int32_t row);
    const uint32_t* replace_lost(int32_t row);

    Core& core;
    const Ref<const img_picture> picture;
    const img_given_colours given;
    img_access access;
    Keeping keeping = Keeping::recent;

    // While it is being read.
    Ref<const img_profile> profile; // comes before the colours of the page
    img_page_colours colours;
    std::unique_ptr<img_ahead_decoder> ahead; // until the first row is wanted
    std::unique_ptr<img_decoder> decoder;
    std::optional<img_averager> averager;
    pool_vector<pool_vector<uint32_t>> rows; // empty when not decoded or not kept
    std::array<int32_t, 4> recent_rows{};
    uint32_t decoded_rows = 0;
    int32_t next_row = 0;
    int32_t first_lost_row = INT32_MAX; // from here on the decoder has none
    pool_vector<uint32_t> grey;         // stands for each of them
};

// Smooth samples reach a little beyond the area.
pixel_box widened(const pixel_box& area, double reduction, const img_info& info) {
    const pixel_box all = {0, 0, info.width, info.height};
    if (area.width <= 0 || area.height <= 0)
        return all;
    const double margin = std::min(reduction * 4 + 4, 1e6);
    const int32_t more = int32_t(margin);
    const int32_t x = std::max(area.x - more, 0), y = std::max(area.y - more, 0);
    return {x, y, int32_t(std::min<int64_t>(int64_t(area.x) + area.width + more, info.width)) - x,
            int32_t(std::min<int64_t>(int64_t(area.y) + area.height + more, info.height)) - y};
}

bool file_source::prepare_colours() {
    if (picture->colours == img_colours::lab)
        return colours.prepare(core, false, {nullptr, csc_lab});
    profile = given.map || given.space ? nullptr : img_use_profile(core, *picture);
    return colours.prepare(core, picture->colours == img_colours::cmyk && !profile, given);
}

img_need file_source::need() const {
    const double reduction = img_wanted_reduction(picture->info, access);
    return {reduction, widened(access.area, reduction, picture->info)};
}

bool file_source::start() {
    if (decoder)
        return true;
    if (!prepare_colours())
        return false;
    const img_need wanted = need();
    if (ahead && ahead->is_ready())
        decoder = std::move(ahead);
    else
        decoder = picture->decode(core, wanted);
    ahead = nullptr;
    if (!decoder)
        return false;
    // Everyone counts on the size that the header told, and another program may have saved since.
    const auto decoded = [&](int32_t side) {
        return int32_t(std::ceil(side / decoder->reduction));
    };
    if (decoder->width != decoded(picture->info.width) ||
        decoder->height != decoded(picture->info.height)) {
        decoder = nullptr;
        return img_damaged(core, picture->file.name, "it has changed");
    }
    const double left = std::min(wanted.reduction / decoder->reduction, double(img_averager::most));
    const bool opacity = picture->info.has_opacity && picture->colours != img_colours::cmyk;
    averager.emplace(*decoder, std::max(int32_t(left + 1e-6), 1), opacity);
    rows.assign(size_t(averager->height), {});
    recent_rows = {};
    // Nobody is going to ask for those above the area.
    const double reduction = decoder->reduction * averager->side;
    next_row = keeping == Keeping::until_read ? int32_t(std::ceil(wanted.area.y / reduction)) : 0;
    first_lost_row = INT32_MAX;
    return true;
}

bool file_source::start_again(Keeping from_now_on) {
    release_data();
    keeping = from_now_on;
    return start();
}

bool file_source::get_info_loaded(img_info& info) {
    if (!start())
        return false;
    info = picture->info;
    const double reduction = decoder->reduction * averager->side;
    info.placement =
        img_placement(picture->orientation, info.width / reduction, info.height / reduction);
    info.x_resolution *= double(averager->width) / info.width;
    info.y_resolution *= double(averager->height) / info.height;
    info.width = averager->width;
    info.height = averager->height;
    return true;
}

bool file_source::read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) {
    if (!start())
        return false;
    if (x < averager->first_column || x + count > averager->first_column + averager->columns) {
        access.area = {};
        if (!start_again(keeping))
            return false;
    }
    const uint32_t* found = find(row);
    if (!found)
        return false;
    std::copy_n(found + (x - averager->first_column), count, pixels);
    if (keeping == Keeping::until_read)
        rows[size_t(row)] = {};
    return true;
}

const uint32_t* file_source::find(int32_t row) {
    pool_vector<uint32_t>& wanted = rows[size_t(row)];
    if (!wanted.empty())
        return wanted.data();
    if (row >= first_lost_row)
        return grey.data();
    if (decoder->any_order)
        return decode(row) ? wanted.data() : replace_lost(row);
    // A row that is gone: somebody reads the picture several times.
    if (row < next_row)
        return start_again(Keeping::all) ? find(row) : nullptr;
    if (keeping == Keeping::recent)
        next_row = row;
    for (; next_row <= row; next_row++)
        if (!decode(next_row))
            return replace_lost(next_row);
    return wanted.data();
}

// What a damaged picture lacks is grey. Pictures that stand turned in their files are read from the
// last row on, or need all rows at once, and would show nothing otherwise.
const uint32_t* file_source::replace_lost(int32_t row) {
    if (!img_forgive_damage(core))
        return nullptr;
    if (!decoder->any_order)
        first_lost_row = row;
    grey.assign(size_t(averager->columns), img_grey);
    return grey.data();
}

bool file_source::decode(int32_t row) {
    if (core.aborted())
        return error_aborted(core);
    pool_vector<uint32_t>& pixels = rows[size_t(row)];
    if (keeping == Keeping::recent) {
        int32_t& oldest = recent_rows[decoded_rows++ % recent_rows.size()];
        pixels = std::exchange(rows[size_t(oldest)], {});
        oldest = row;
    }
    pixels.resize(size_t(averager->columns));
    if (averager->read(row, pixels.data())) {
        if (profile)
            profile->convert(pixels);
        if (colours.convert(core, pixels))
            return true;
    }
    pixels = {};
    return false;
}

} // namespace

Ref<img_source> img_new_file_source(Core& core, Ref<const img_picture> picture,
                                    const img_given_colours& colours) {
    std::string key = picture->file.key();
    return img_new_shared_source(core, make_counted<file_source>(core, std::move(picture), colours),
                                 std::move(key), colours);
}

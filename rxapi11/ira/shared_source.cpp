#include "rxapi11/ira/shared_source.h"

#include "rxapi11/general/core.h"
#include "rxapi11/ira/averaging.h"
#include "rxapi11/ira/buffer.h"

#include <algorithm>
#include <cmath>
#include <list>
#include <map>
#include <tuple>

namespace {

// The whole picture at one size.
struct Level {
    img_info info;
    img_buffer pixels;
};

class level_decoder final : public img_decoder {
public:
    explicit level_decoder(const Level& level) : level(level) {
        width = columns = level.info.width;
        height = level.info.height;
    }
    bool read(int32_t row, uint32_t* pixels) override {
        std::copy_n(level.pixels.row(row), width, pixels);
        return true;
    }

private:
    const Level& level;
};

Level halved(const Level& level) {
    level_decoder decoder(level);
    img_averager averager(decoder, 2, level.info.has_opacity);
    Level half = {level.info, img_buffer(averager.width, averager.height)};
    for (int32_t row = 0; row < averager.height; row++)
        averager.read(row, half.pixels.row(row));
    const auto& [a, b, c, d, e, f] = level.info.placement;
    half.info.placement = {a / 2, b / 2, c / 2, d / 2, e / 2, f / 2};
    half.info.x_resolution *= double(averager.width) / level.info.width;
    half.info.y_resolution *= double(averager.height) / level.info.height;
    half.info.width = averager.width;
    half.info.height = averager.height;
    return half;
}

// The drawings of one picture that are going to read it.
struct Group {
    double work = 0;          // of each decoding its own part; the whole picture once is 1
    double finest = HUGE_VAL; // the smallest reduction that one of them wants
    bool tried = false;
    double reduction = 1;    // of the first level
    std::list<Level> levels; // none when each decodes for itself
    int64_t bytes = 0;
};

using Key = std::tuple<std::string, const csc_map*, int32_t>;

struct Groups {
    std::map<Key, std::weak_ptr<Group>> by_key;

    std::shared_ptr<Group> join(const Key& key) {
        std::erase_if(by_key, [](const auto& entry) { return entry.second.expired(); });
        std::weak_ptr<Group>& known = by_key[key];
        std::shared_ptr<Group> group = known.lock();
        if (!group)
            known = group = std::make_shared<Group>();
        return group;
    }

    int64_t bytes() const {
        int64_t sum = 0;
        for (const auto& entry : by_key)
            if (const auto group = entry.second.lock())
                sum += group->bytes;
        return sum;
    }
};

// Even a small part takes some work, since decoders pass through all that lies before it.
double work_of(const pixel_box& area, const img_info& info) {
    constexpr double least = 0.25;
    if (area.width <= 0 || area.height <= 0)
        return 1;
    return std::clamp(double(area.width) / info.width * area.height / info.height, least, 1.0);
}

class shared_source final : public img_source {
public:
    shared_source(Core& core, Ref<img_source> own, Key key)
        : core(core), own(std::move(own)), key(std::move(key)) {}

    bool get_info(img_info& info) override { return own->get_info(info); }
    bool set_access(const img_access& access) override;
    void begin() override {
        if (group && group->work <= 1)
            own->begin();
    }
    bool get_info_loaded(img_info& info) override {
        if (!find_level())
            return own->get_info_loaded(info);
        info = level->info;
        return true;
    }
    bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) override {
        if (!find_level())
            return own->read_row(row, x, count, pixels);
        std::copy_n(level->pixels.row(row) + x, count, pixels);
        return true;
    }
    const uint32_t* row_in_place(int32_t row) override {
        return level ? level->pixels.row(row) : nullptr;
    }
    void release_data() override {
        level = nullptr;
        group = nullptr;
        own->release_data();
    }
    Ref<img_source> clone() override {
        return make_counted<shared_source>(core, own->clone(), key);
    }
    bool enum_properties(const PropertySetter& set) override { return own->enum_properties(set); }

private:
    bool find_level();
    void decode_for_all();

    Core& core;
    const Ref<img_source> own; // also keeps the colour map alive that the key names
    const Key key;
    double reduction = 1;
    std::shared_ptr<Group> group;
    const Level* level = nullptr; // of the group
};

bool shared_source::set_access(const img_access& access) {
    release_data();
    img_info info;
    if (!own->get_info(info) || !own->set_access(access))
        return false;
    reduction = img_wanted_reduction(info, access);
    group = core.state<Groups>().join(key);
    group->work += work_of(access.area, info);
    group->finest = std::min(group->finest, reduction);
    return true;
}

// False when this drawing has to decode for itself.
bool shared_source::find_level() {
    if (level || !group)
        return level != nullptr;
    if (!std::exchange(group->tried, true) && group->work > 1)
        decode_for_all();
    constexpr double slack = 1.001;
    if (group->levels.empty() || group->reduction > reduction * slack) {
        group = nullptr;
        return false;
    }
    auto found = group->levels.begin();
    for (double next = 2 * group->reduction; next <= reduction * slack; next *= 2, ++found) {
        if (found->info.width == 1 || found->info.height == 1)
            break;
        if (std::next(found) == group->levels.end())
            group->levels.push_back(halved(*found));
    }
    level = &*found;
    return true;
}

void shared_source::decode_for_all() {
    const ErrorsAside errors(core);
    const Ref<img_source> whole = own->clone();
    img_info full, info;
    if (!whole->get_info(full))
        return;
    const img_size size = img_size_of(full);
    if (!whole->set_access(
            {size.x_resolution / group->finest, size.y_resolution / group->finest}) ||
        !whole->get_info_loaded(info))
        return;
    const int64_t first_bytes = int64_t(info.width) * info.height * 4;
    const int64_t bytes = first_bytes + first_bytes / 3; // with all its halves
    if (bytes > img_sharing_budget - core.state<Groups>().bytes())
        return;
    img_buffer pixels(info.width, info.height);
    for (int32_t row = 0; row < info.height; row++)
        if (!whole->read_row(row, 0, info.width, pixels.row(row)))
            return;
    group->reduction =
        (full.placement.a + full.placement.c) / (info.placement.a + info.placement.c);
    group->bytes = bytes;
    group->levels.push_back({info, std::move(pixels)});
}

} // namespace

Ref<img_source> img_new_shared_source(Core& core, Ref<img_source> own, std::string key,
                                      const img_given_colours& colours) {
    return make_counted<shared_source>(core, std::move(own),
                                       Key(std::move(key), colours.map.get(), colours.space));
}

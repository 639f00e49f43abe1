#include "rxapi11/ira/raw_source.h"

namespace {

class raw_source final : public img_source {
public:
    raw_source(Core& core, const img_info& info, const img_layout& layout,
               const img_given_colours& given, Ref<img_raw_rows> rows)
        : core(core), info(info), layout(layout), given(given), rows(std::move(rows)) {}

    bool get_info(img_info& answer) override {
        answer = info;
        return true;
    }
    bool get_info_loaded(img_info& answer) override { return get_info(answer) && prepare(); }
    bool read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) override;
    void release_data() override {
        prepared = false;
        rows->release_cache();
    }
    Ref<img_source> clone() override {
        return make_counted<raw_source>(core, info, layout, given, rows);
    }

private:
    bool prepare() {
        const bool inks = layout.channels == 4 && !layout.opacity;
        return prepared || (prepared = colours.prepare(core, inks, given));
    }

    Core& core;
    const img_info info;
    const img_layout layout;
    const img_given_colours given;
    const Ref<img_raw_rows> rows;
    img_page_colours colours;
    bool prepared = false;
};

bool raw_source::read_row(int32_t row, int32_t x, int32_t count, uint32_t* pixels) {
    const uint8_t* bytes = prepare() ? rows->row(row) : nullptr;
    if (!bytes)
        return false;
    img_unpack_row(layout, bytes, x, count, pixels);
    return colours.convert(core, {pixels, size_t(count)});
}

} // namespace

Ref<img_source> img_new_raw_source(Core& core, const img_info& info, const img_layout& layout,
                                   const img_given_colours& colours, Ref<img_raw_rows> rows) {
    return make_counted<raw_source>(core, info, layout, colours, std::move(rows));
}

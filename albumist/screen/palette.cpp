#include "albumist/screen/palette.h"

#include <cassert>
#include <memory>
#include <mutex>
#include <new>

#include "platform/base/text.h"

namespace {

struct SharedPalette {
    std::mutex mutex;
    std::unique_ptr<const vwd_palette> palette; // None while nobody holds it.
    int count = 0;
};

SharedPalette& GetShared() {
    static SharedPalette shared;
    return shared;
}

std::unique_ptr<const vwd_palette> MakePalette() {
    const auto level = [](int i, int count) {
        return static_cast<uint32_t>(i * 255 / (count - 1));
    };
    auto palette = std::make_unique<vwd_palette>();
    for (int r = 0; r < vwd_palette_red_levels; ++r)
        for (int g = 0; g < PFC_NUM_GREEN_LEVELS; ++g)
            for (int b = 0; b < PFC_NUM_BLUE_LEVELS; ++b)
                palette->colours[static_cast<size_t>(vwd_palette_index(r, g, b))] =
                    level(r, vwd_palette_red_levels) << 16 | level(g, PFC_NUM_GREEN_LEVELS) << 8 |
                    level(b, PFC_NUM_BLUE_LEVELS);
    return palette;
}

} // namespace

const vwd_palette* vwd_acquire_palette(char* error_text) {
    SharedPalette& shared = GetShared();
    const std::lock_guard guard(shared.mutex);
    try {
        if (!shared.palette)
            shared.palette = MakePalette();
    } catch (const std::bad_alloc&) {
        if (error_text)
            platform::CopyText(error_text, vwd_error_text_size, "Memory allocation failure.");
        return nullptr;
    }
    ++shared.count;
    return shared.palette.get();
}

void vwd_release_palette() {
    SharedPalette& shared = GetShared();
    const std::lock_guard guard(shared.mutex);
    assert(shared.count > 0);
    if (shared.count > 0 && --shared.count == 0)
        shared.palette.reset();
}

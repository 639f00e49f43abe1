#include "rxapi11/formats/formats.h"
#include "rxapi11/ira/pixels.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {

// 24 bits a pixel, or 32 with the opacity. The last row comes first in the file, so rows are
// written from its end towards its start.
class bmp_writer final : public img_writer {
public:
    bool begin(stream& to, const img_page& about) override;
    bool write(const uint32_t* pixels) override;
    bool end() override { return true; }

private:
    stream* file = nullptr;
    img_page page;
    int32_t rows_left = 0;
    pool_vector<uint8_t> line;
    static constexpr uint32_t headers = 14 + 124;
};

bool bmp_writer::begin(stream& to, const img_page& about) {
    file = &to;
    page = about;
    rows_left = page.height;
    const bool opacity = page.opacity != img_opacity::none;
    line.assign((size_t(page.width) * (opacity ? 32 : 24) + 31) / 32 * 4, 0);
    const uint64_t pixels = uint64_t(line.size()) * uint64_t(page.height);
    if (pixels + headers > UINT32_MAX)
        return false;

    std::array<uint8_t, headers> header{};
    const auto put = [&](size_t at, uint64_t value, int size = 4) {
        for (int i = 0; i < size; i++)
            header[at + size_t(i)] = uint8_t(value >> 8 * i);
    };
    const auto per_metre = [](double resolution) {
        return uint64_t(std::clamp(std::round(resolution * 1000), 0.0, 2e9));
    };
    put(0, 'B' | 'M' << 8, 2);
    put(2, headers + pixels);
    put(10, headers);
    put(14, headers - 14);
    put(18, uint64_t(page.width));
    put(22, uint64_t(page.height));
    put(26, 1, 2);
    put(28, opacity ? 32 : 24, 2);
    put(30, opacity ? 3 : 0); // masks
    put(34, pixels);
    put(38, per_metre(page.x_resolution));
    put(42, per_metre(page.y_resolution));
    if (opacity) {
        constexpr uint32_t masks[] = {0xFF0000, 0xFF00, 0xFF, 0xFF000000};
        for (size_t i = 0; i < 4; i++)
            put(54 + i * 4, masks[i]);
    }
    put(70, 0x73524742); // sRGB
    return file->write(header.data(), header.size()) == header.size();
}

bool bmp_writer::write(const uint32_t* pixels) {
    uint8_t* to = line.data();
    for (int32_t i = 0; i < page.width; i++) {
        const uint32_t pixel = pixels[i];
        *to++ = uint8_t(pixel >> 16);
        *to++ = uint8_t(pixel >> 8);
        *to++ = uint8_t(pixel);
        if (page.opacity != img_opacity::none)
            *to++ = uint8_t(pixel >> 24);
    }
    rows_left--;
    return file->seek(headers + rows_left * int64_t(line.size()), 0) &&
           file->write(line.data(), line.size()) == line.size();
}

} // namespace

std::unique_ptr<img_writer> bmp_new_writer(Core&) {
    return std::make_unique<bmp_writer>();
}

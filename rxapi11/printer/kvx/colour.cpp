#include "rxapi11/printer/kvx/colour.h"

#include <algorithm>

namespace {

constexpr int no_gamma = 2;
constexpr const char* gamma_files[] = {"gamma14.tab", "gamma10.tab", nullptr, "gamma18.tab",
                                       "gamma22.tab"};

int gamma_setting(const kvx_adjustments& adjustments) {
    return size_t(adjustments.gamma) < std::size(gamma_files) ? adjustments.gamma : no_gamma;
}

int strength(int adjustment) {
    return std::clamp(adjustment, -1000, 1000) * 127 / 50;
}

int brightened(int value, int by) {
    if (by > 0)
        return std::min(255, value * (21760 + 85 * by) / 21760);
    return std::clamp((2755 * by + value * (12800 + 14 * by)) / 12800, 0, 255);
}

int scaled(int value, int by) {
    if (by > 0 && by < 128)
        return std::min(255, value * (16256 + 127 * by) / 16256);
    return by < 0 && by >= -128 ? value * (32640 + 127 * by) / 32640 : value;
}

// How light a colour looks: green counts most, and a grey is itself.
uint8_t grey_of(const uint8_t* pixel) {
    return uint8_t((77 * pixel[0] + 150 * pixel[1] + 29 * pixel[2] + 128) / 256);
}

} // namespace

kvx_inks::kvx_inks(const kvx_mode& mode)
    : first(mode.inks == 1 ? kvx_ink_letters.find('K') : 0), count(size_t(mode.inks)),
      places(count > 4 ? 8 : 4) {
    if (count != 1 && count != 4 && count != 6)
        throw kvx_failure(kvx_code::unsupported);
}

kvx_colour_stage::kvx_colour_stage(const kvx_files& files, const kvx_mode& mode,
                                   const kvx_adjustments& adjustments)
    : inks(mode),
      main_table(files.load(adjustments.other_main_table ? mode.other_main_table : mode.main_table),
                 gamma_setting(adjustments)),
      ink_table(files.load(mode.ink_table), gamma_setting(adjustments)) {
    if (main_table.outputs() != 3 || ink_table.outputs() < inks.count)
        throw kvx_failure(kvx_code::cannot_read);
    const char* gamma_file = gamma_files[gamma_setting(adjustments)];
    if (gamma_file && !main_table.has_node_positions())
        gamma = kvx_read_curve(files.load(gamma_file));
    if (adjustments.bright || adjustments.brightness ||
        adjustments.curves != std::array<int, 4>{}) {
        amounts = kvx_read_curve(files.load(adjustments.bright ? "bright.tab" : "normal.tab"));
        make_curves(adjustments);
    }
}

void kvx_colour_stage::make_curves(const kvx_adjustments& adjustments) {
    for (size_t i = 0; i < curves.size(); i++)
        for (int value = 0; value < 256; value++)
            curves[i][size_t(value)] =
                uint8_t(scaled(brightened(value, strength(adjustments.brightness)),
                               strength(adjustments.curves[i])));
}

void kvx_colour_stage::apply_curves(std::span<uint8_t> pixels) const {
    for (size_t at = 0; at < pixels.size(); at += 3) {
        const uint8_t amount[] = {(*amounts)[pixels[at]], (*amounts)[pixels[at + 1]],
                                  (*amounts)[pixels[at + 2]]};
        const uint8_t grey = std::ranges::min(amount);
        for (size_t i = 0; i < 3; i++)
            pixels[at + i] =
                uint8_t(std::max(255 - curves[i][amount[i] - grey] - curves[3][grey], 0));
    }
}

void kvx_colour_stage::convert(std::span<uint8_t> pixels, uint8_t* ink_row) const {
    const size_t count = pixels.size() / 3;
    if (inks.count == 1) {
        for (size_t i = 0; i < count; i++) {
            const uint8_t grey = grey_of(&pixels[i * 3]);
            ink_row[i * inks.places + inks.first] =
                amounts ? curves[3][(*amounts)[grey]] : uint8_t(255 - grey);
        }
        return;
    }
    if (gamma)
        for (uint8_t& value : pixels)
            value = (*gamma)[value];
    main_table.convert(pixels.data(), pixels.data(), count, 3);
    if (amounts)
        apply_curves(pixels);
    ink_table.convert(pixels.data(), ink_row, count, inks.places);
}

#include "tools/art/paper.h"

#include <algorithm>
#include <cstdint>

#include "platform/jpeg/encode.h"
#include "tools/art/path.h"

namespace art {

namespace {

constexpr int pixels_per_cm = 50, side = 30 * pixels_per_cm;
using Field = std::vector<float>;

// Random heights a cell apart, with smooth slopes between them.
void AddSwell(Field& field, int cell, double height, Random& random) {
    const int knots = side / cell + 2;
    Field grid(knots * knots);
    for (float& knot : grid)
        knot = float(random.Between(-height, height));
    for (int y = 0; y < side; y++) {
        const float v = float(y % cell) / cell;
        for (int x = 0; x < side; x++) {
            const float u = float(x % cell) / cell, *knot = &grid[y / cell * knots + x / cell];
            field[y * side + x] += (knot[0] * (1 - u) + knot[1] * u) * (1 - v) +
                                   (knot[knots] * (1 - u) + knot[knots + 1] * u) * v;
        }
    }
}

void AddFibre(Field& field, Random& random) {
    Point at{random.Between(0, side), random.Between(0, side)};
    Point step = Turn(random.Between(0, 360), 0.5);
    const Point bend = Turn(random.Between(-1.5, 1.5));
    const double tone = random.Between(-9, 5);
    for (int left = int(random.Between(20, 110)); left > 0; left--) {
        at += step *= bend;
        if (std::min(at.real(), at.imag()) >= 0 && std::max(at.real(), at.imag()) < side)
            field[int(at.imag()) * side + int(at.real())] += float(tone);
    }
}

} // namespace

std::string PaperPicture() {
    Random random(7);
    Field tones(side * side);
    AddSwell(tones, 70, 1.8, random);
    AddSwell(tones, 11, 1.8, random);
    AddSwell(tones, 3, 3.2, random);
    for (int i = 0; i < 2200; i++)
        AddFibre(tones, random);

    const platform::JpegSettings settings = {.width = side,
                                             .height = side,
                                             .quality = 88,
                                             .unit = platform::JpegSettings::Unit::centimetre,
                                             .pixels_per_unit = pixels_per_cm};
    uint8_t row[3 * side];
    return platform::EncodeJpeg(settings, [&](int y) {
        constexpr float pulp[] = {243, 237, 223};
        for (int i = 0; i < 3 * side; i++)
            row[i] = uint8_t(std::clamp(pulp[i % 3] + tones[y * side + i / 3], 0.f, 255.f));
        return row;
    });
}

} // namespace art

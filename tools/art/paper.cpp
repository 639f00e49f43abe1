#include "tools/art/paper.h"

#include <algorithm>
#include <cstdio>

#include <jpeglib.h>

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

    jpeg_compress_struct jpeg;
    jpeg_error_mgr errors;
    jpeg.err = jpeg_std_error(&errors);
    jpeg_create_compress(&jpeg);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    jpeg_mem_dest(&jpeg, &bytes, &size);
    jpeg.image_width = jpeg.image_height = side;
    jpeg.input_components = 3;
    jpeg.in_color_space = JCS_RGB;
    jpeg_set_defaults(&jpeg);
    jpeg_set_quality(&jpeg, 88, TRUE);
    jpeg.density_unit = 2; // Centimetres.
    jpeg.X_density = jpeg.Y_density = pixels_per_cm;
    jpeg_start_compress(&jpeg, TRUE);
    for (int y = 0; y < side; y++) {
        constexpr float pulp[] = {243, 237, 223};
        JSAMPLE row[3 * side], *rows = row;
        for (int i = 0; i < 3 * side; i++)
            row[i] = JSAMPLE(std::clamp(pulp[i % 3] + tones[y * side + i / 3], 0.f, 255.f));
        jpeg_write_scanlines(&jpeg, &rows, 1);
    }
    jpeg_finish_compress(&jpeg);
    jpeg_destroy_compress(&jpeg);
    const std::string file(bytes, bytes + size);
    std::free(bytes);
    return file;
}

} // namespace art

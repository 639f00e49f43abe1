// Pictures drawn the plain way: each pixel of the page by itself, from the matrix.
#pragma once

#include "rxapi11/general/matrix.h"
#include "rxapi11/rot/transformer.h"
#include "rxapi11/trials/memory_source.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <vector>

namespace reference {

using Channels = std::array<double, 4>;

struct Sampler {
    const rot_mapping& mapping;
    pixel_box band;
    img_buffer picture;
    bool premultiplied;
    std::vector<double> weights; // of the samples, one grid row after the other

    Channels pixel(double x, double y) const {
        const int32_t column = std::clamp(int32_t(std::floor(x)), 0, picture.width() - 1);
        const int32_t row = std::clamp(int32_t(std::floor(y)), 0, picture.rows() - 1);
        const uint32_t word = picture.row(row)[column];
        Channels c;
        for (size_t i = 0; i < 4; i++)
            c[i] = word >> (8 * i) & 255;
        for (size_t i = 0; i < 3 && premultiplied; i++)
            c[i] = std::floor((c[i] * c[3] + 127) / 255);
        return c;
    }

    Channels sample(double x, double y) const {
        if (!mapping.bilinear)
            return pixel(x, y);
        const double fx = x - 0.5 - std::floor(x - 0.5), fy = y - 0.5 - std::floor(y - 0.5);
        const Channels a = pixel(x - 0.5, y - 0.5), b = pixel(x + 0.5, y - 0.5);
        const Channels c = pixel(x - 0.5, y + 0.5), d = pixel(x + 0.5, y + 0.5);
        Channels result;
        for (size_t i = 0; i < 4; i++)
            result[i] =
                (a[i] * (1 - fx) + b[i] * fx) * (1 - fy) + (c[i] * (1 - fx) + d[i] * fx) * fy;
        return result;
    }

    // Of a sample, counted from the band's first one.
    rot_point place(double across, double down) const {
        const auto first = rip_map(mapping.to_source, band.x + 0.5 / mapping.grid_x,
                                   band.y + 0.5 / mapping.grid_y);
        const rot_point &x_step = mapping.x_substep, &y_step = mapping.y_substep;
        return {first.x + across * x_step.x + down * y_step.x,
                first.y + across * x_step.y + down * y_step.y};
    }

    // A pixel of the band, or nothing when one of its samples lies outside of the picture. Samples
    // at the border between two pixels may take either; `unsure` tells that there are some.
    std::optional<Channels> draw(int32_t column, int32_t row, bool& unsure) const {
        Channels sum{};
        double total = 0;
        unsure = false;
        bool inside = true;
        for (int32_t j = 0; j < mapping.grid_y; j++) {
            for (int32_t i = 0; i < mapping.grid_x; i++) {
                const rot_point at =
                    place(double(column * mapping.grid_x + i), double(row * mapping.grid_y + j));
                const auto near_border = [&](double place, double size) {
                    const double off = std::fabs(place - std::round(place));
                    return off < 1e-6 && (!mapping.bilinear || std::round(place) == 0 ||
                                          std::round(place) == size);
                };
                unsure |= near_border(at.x, picture.width()) || near_border(at.y, picture.rows());
                // Pages that run along columns may read all samples of a column from one row.
                if (mapping.orientation == rot_orientation::along_columns && !mapping.bilinear)
                    unsure |= std::floor(at.y) !=
                              std::floor(place(0, double(row * mapping.grid_y)).y +
                                         (column * mapping.grid_x + i) * mapping.x_substep.y);
                inside &= at.x >= 0 && at.y >= 0 && at.x < picture.width() && at.y < picture.rows();
                const Channels c = sample(at.x, at.y);
                const double weight = weights[size_t(j * mapping.grid_x + i)];
                for (size_t k = 0; k < 4; k++)
                    sum[k] += weight * c[k];
                total += weight;
            }
        }
        for (double& channel : sum)
            channel /= total;
        return inside ? std::optional(sum) : std::nullopt;
    }
};

} // namespace reference

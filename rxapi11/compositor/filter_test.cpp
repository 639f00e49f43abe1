#include "rxapi11/compositor/convolver.h"
#include "rxapi11/compositor/filter.h"
#include "rxapi11/compositor/page_test.h"
#include "rxapi11/compositor/reference_test.h"

#include <gmock/gmock.h>

#include <cmath>
#include <random>

using testing::ElementsAre;

static sur_filter make_filter(int32_t rows, int32_t columns, std::vector<double> coefficients,
                              uint8_t channels = 14) {
    sur_filter filter;
    filter.rows = rows;
    filter.columns = columns;
    filter.coefficients.assign(coefficients.begin(), coefficients.end());
    filter.channels = channels;
    return filter;
}

// Paints rows into a capture that is wider than the page by `margin` on both sides, and filters the
// last ones into a row of the page.
struct FilterBench {
    FilterBench(int32_t operation, const sur_filter& filter, int32_t width, int32_t margin)
        : begin(sur_capture_begin, -margin, width + 2 * margin),
          source(sur_copy, -margin, width + 2 * margin),
          end(sur_capture_end, -margin, width + 2 * margin), result(operation, 0, width),
          device(width, 1) {
        begin.object.capture_rows = filter.rows;
        result.object.filter = &filter;
        begin.object.number = end.object.number = result.object.number = 4;
    }

    std::vector<uint32_t> run(const std::vector<std::vector<uint32_t>>& rows) {
        sur_object* list[] = {&result.object, &begin.object, &end.object};
        swdil_prepare_list(list);
        swdil_page page(current_core());
        EXPECT_TRUE(page.begin_page(device, false, ""));
        source.pixels(rows[0]);
        source.object.opaque = opaque;
        for (TestObject* object : {&begin, &source, &end, &result})
            EXPECT_TRUE(page.prepare_object(object->active));
        for (const auto& row : rows) {
            source.data = row;
            source.active.colour_row.pixels = source.active.opacity_row.pixels = source.data.data();
            for (TestObject* object : {&begin, &source, &end})
                EXPECT_TRUE(object->active.draw(object->active));
        }
        EXPECT_TRUE(result.active.draw(result.active));
        EXPECT_TRUE(page.end_scanline());
        return device.rows[0];
    }

    TestObject begin, source, end, result;
    TestDevice device;
    bool opaque = false;
};

TEST(Filter, RoundsHalvesToEven) {
    const sur_filter filter = make_filter(1, 3, {0.25, 0.5, 0.25});
    FilterBench bench(sur_convolution, filter, 5, 0);
    bench.opaque = true;
    const uint32_t black = pixel(0, 0, 0), white = pixel(255, 255, 255);
    EXPECT_THAT(
        bench.run({{black, black, white, black, black}}),
        ElementsAre(black, pixel(64, 64, 64), pixel(128, 128, 128), pixel(64, 64, 64), black));
}

TEST(Filter, TellsTheSymmetryOfKernels) {
    EXPECT_EQ(swdil_kernel_symmetry(make_filter(1, 3, {1, 2, 1})), 3);
    EXPECT_EQ(swdil_kernel_symmetry(make_filter(1, 3, {1, 2, 3})), 1);
    EXPECT_EQ(swdil_kernel_symmetry(make_filter(2, 2, {1, 1, 2, 2})), 2);
    EXPECT_EQ(swdil_kernel_symmetry(make_filter(2, 2, {1, 2, 3, 4})), 0);
}

// Random pictures and kernels of every symmetry against the plain sum.
TEST(Filter, ConvolvesLikeThePlainSum) {
    std::mt19937 random(3);
    for (int round = 0; round < 64; ++round) {
        const int32_t rows = 1 + round % 5, columns = 1 + round / 5 % 4, width = 40;
        const bool premultiplied = round & 1;
        const uint8_t channels = uint8_t(random() % 16);
        std::vector<double> kernel(size_t(rows * columns));
        // Eighths and sixteenths have exact sums, so the order of adding does not matter.
        for (int32_t r = 0; r < rows; ++r)
            for (int32_t c = 0; c < columns; ++c) {
                const int32_t rr = round & 2 ? std::min(r, rows - 1 - r) : r;
                const int32_t cc = round & 4 ? std::min(c, columns - 1 - c) : c;
                kernel[size_t(r * columns + c)] = ((rr * 7 + cc * 3 + round) % 9 - 3) / 16.0;
            }
        sur_filter filter = make_filter(rows, columns, kernel, channels);
        filter.premultiplied = premultiplied;
        filter.bias = {0, 100, 200};

        const int32_t margin = 4;
        std::vector<std::vector<uint32_t>> picture(size_t(rows + 2));
        for (auto& row : picture)
            for (int32_t i = 0; i < width + 2 * margin; ++i)
                row.push_back(random());

        double sum = 0;
        for (double k : kernel)
            sum += k;
        std::vector<uint32_t> expected;
        for (int32_t x = 0; x < width; ++x) {
            reference::Pixel result{};
            for (size_t plane = 4; plane-- > 0;) {
                const auto sample = [&](int32_t r, int32_t c) {
                    const uint32_t p =
                        picture[size_t(2 + r)][size_t(x + margin + c - (columns - 1) / 2)];
                    const auto value = uint8_t(p >> (8 * plane));
                    return premultiplied && plane < 3 ? reference::product(int(p >> 24), value)
                                                      : value;
                };
                const int limit = premultiplied && plane < 3 ? result[3] : 255;
                if (!(channels & (8 >> plane))) {
                    result[plane] =
                        uint8_t(std::min<int>(sample((rows - 1) / 2, (columns - 1) / 2), limit));
                    continue;
                }
                double total = premultiplied || plane == 3 ? 0 : (1 - sum) * filter.bias[plane];
                for (int32_t r = 0; r < rows; ++r)
                    for (int32_t c = 0; c < columns; ++c)
                        total += kernel[size_t(r * columns + c)] * sample(r, c);
                result[plane] = uint8_t(total < 1        ? 0
                                        : total >= limit ? limit
                                                         : std::nearbyint(total));
            }
            if (premultiplied)
                for (size_t k = 0; k < 3; ++k)
                    result[k] = reference::quotient(result[3], result[k]);
            expected.push_back(pixel(result[0], result[1], result[2], result[3]));
        }
        FilterBench bench(sur_convolution, filter, width, margin);
        ASSERT_EQ(bench.run(picture), expected) << "round " << round;
    }
}

// Blurs are summed down and across, and what sharpens by a round blur takes the same way; the plain
// sum differs by less than anybody can see.
TEST(Filter, BlursAndSharpensInTwoSteps) {
    constexpr int32_t side = 15, width = 70;
    std::mt19937 random(8);
    std::vector<std::vector<uint32_t>> picture(side);
    for (auto& row : picture)
        for (int32_t i = 0; i < width + 14; ++i)
            row.push_back(i > 50 ? pixel(0, 0, 0) : random() | 0xFF000000);
    for (bool sharpens : {false, true}) {
        std::vector<double> kernel;
        double sum = 0;
        for (int32_t r = -7; r <= 7; ++r)
            for (int32_t c = -7; c <= 7; ++c) {
                const int32_t distance = r * r + c * c;
                kernel.push_back(sharpens && distance > 50 ? 0 : std::exp(-distance / 18.0));
                sum += kernel.back();
            }
        for (double& weight : kernel)
            weight /= sharpens ? -sum : sum;
        kernel[size_t(side * side / 2)] += sharpens ? 2 : 0;

        std::vector<uint32_t> expected;
        for (int32_t x = 0; x < width; ++x) {
            std::array<uint32_t, 3> bytes;
            for (size_t plane = 0; plane < 3; ++plane) {
                double total = 0;
                for (int32_t i = 0; i < side * side; ++i)
                    total += kernel[size_t(i)] *
                             uint8_t(picture[size_t(i / side)][size_t(x + i % side)] >> 8 * plane);
                bytes[plane] = total < 1 ? 0 : uint32_t(std::nearbyint(std::min(total, 255.0)));
            }
            expected.push_back(pixel(bytes[0], bytes[1], bytes[2]));
        }
        const sur_filter filter = make_filter(side, side, kernel);
        FilterBench bench(sur_convolution, filter, width, 7);
        bench.opaque = true;
        EXPECT_EQ(bench.run(picture), expected);
    }
}

TEST(Filter, GradientsAddTheStrengthOfEachKernel) {
    // 100 * -0.037 = -3.7 counts as 3, and 100 * 0.022 = 2.2 as 2.
    sur_filter filter = make_filter(1, 1, {-0.037, 0.022}, 8);
    filter.kernels = 2;
    FilterBench bench(sur_gradient, filter, 2, 0);
    EXPECT_THAT(bench.run({{pixel(100, 100, 100, 9), pixel(255, 0, 0)}}),
                ElementsAre(pixel(5, 100, 100, 9), pixel(14, 0, 0)));
}

TEST(Filter, UnsharpMasksMixByTheDifference) {
    // The first channel is doubled; its difference alone decides, from nothing to everything.
    sur_filter filter = make_filter(1, 1, {2}, 8);
    filter.threshold[15] = 4;
    filter.threshold[19] = -0.5;
    FilterBench bench(sur_unsharp_mask, filter, 3, 0);
    EXPECT_THAT(bench.run({{pixel(20, 1, 2), pixel(60, 1, 2), pixel(120, 1, 2)}}),
                ElementsAre(pixel(20, 1, 2), // 4 * 20 - 127 is below 0
                            pixel(87, 1, 2), // 4 * 60 - 127 = 113 of 255 from 60 to 120
                            pixel(240, 1, 2)));
}

// Filters of both kinds read one capture, each in its own form.
TEST(Capture, ServesStraightAndPremultipliedFilters) {
    const sur_filter straight = make_filter(1, 1, {1}, 15);
    sur_filter premultiplied = straight;
    premultiplied.premultiplied = true;
    TestPage page;
    TestObject& begin = page.add(sur_capture_begin, 0, 6);
    begin.object.capture_rows = 1;
    page.add(sur_copy, 0, 6).flat(90, 90, 90, 10);
    page.add(sur_capture_end, 0, 6);
    page.add(sur_convolution, 0, 3).object.filter = &straight;
    page.add(sur_convolution, 3, 3).object.filter = &premultiplied;
    const uint32_t kept = pixel(90, 90, 90, 10), rounded = pixel(102, 102, 102, 10);
    EXPECT_THAT(page.row(6), ElementsAre(kept, kept, kept, rounded, rounded, rounded));
    EXPECT_EQ(begin.object.capture_users, 3);
}

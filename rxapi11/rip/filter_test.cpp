#include "rxapi11/rip/filter_kernel.h"

#include <gmock/gmock.h>

#include <cmath>

using testing::DoubleNear;
using testing::ElementsAre;
using testing::Pointwise;

namespace {

rip_filter_scope scope_of(const rip_matrix& matrix, bool premultiplied = true) {
    rip_filter_scope scope;
    scope.matrix = matrix;
    scope.premultiplied = premultiplied;
    scope.colour_space = csc_render_space_index(current_core());
    return scope;
}

rip_node_ref drawing() {
    static const rip_node_ref fill =
        rip_node_new_page_fill(rip_intern_paint(current_core(), {}), false);
    return fill;
}

bool one(double, double, double& weight) {
    weight = 1;
    return true;
}

rip_kernel kernel_of(std::vector<double> weights) {
    const auto side = int32_t(std::sqrt(double(weights.size())));
    return {side, side, {weights.begin(), weights.end()}};
}

} // namespace

TEST(Kernel, IsSampledInPixelsOfTheDevice) {
    const double half = std::sqrt(0.5);
    const struct {
        rip_matrix matrix;
        int32_t side;
    } cases[] = {
        {{1, 0, 0, 1, 9, 9}, 3}, {{2, 0, 0, 2, 0, 0}, 5}, {{half, half, -half, half, 0, 0}, 5}};
    rip_kernel kernel;
    for (const auto& c : cases) {
        ASSERT_TRUE(rip_sample_kernel(current_core(), c.matrix, one, {1}, kernel));
        EXPECT_EQ(kernel.columns, c.side);
        EXPECT_EQ(kernel.rows, c.side);
    }
    // Turned by 45 degrees the square stands on a corner.
    EXPECT_EQ(kernel.at(1, 1), 0);
    EXPECT_GT(kernel.at(1, 2), 0);
}

// x grows to the right of the page, but weighs the neighbour on the left.
TEST(Kernel, MirrorsItsFunction) {
    const auto ramp = [](double x, double y, double& weight) {
        weight = x + 10 * y;
        return true;
    };
    rip_kernel kernel;
    ASSERT_TRUE(rip_sample_kernel(current_core(), {1, 0, 0, -1, 0, 0}, ramp, {1}, kernel));
    EXPECT_THAT(kernel.weights, ElementsAre(-9, -10, -11, 1, 0, -1, 11, 10, 9));
}

// Pixels at the border lie half outside.
TEST(Kernel, TakesMeansOverPixels) {
    rip_kernel kernel;
    ASSERT_TRUE(rip_sample_kernel(current_core(), {}, one, {1, 1, true}, kernel));
    const double edge = 5.0 / 6;
    EXPECT_THAT(kernel.weights,
                Pointwise(DoubleNear(1e-12), {edge * edge, edge, edge * edge, edge, 1.0, edge,
                                              edge * edge, edge, edge * edge}));
}

TEST(Kernel, IsIntegratedOverThePartsOfPixelsInside) {
    const auto area = [](const rip_pixel_shape& pixel, double& weight) {
        weight = pixel.area;
        return true;
    };
    rip_kernel kernel;
    ASSERT_TRUE(rip_integrate_kernel(current_core(), {2, 0, 0, 2, 0, 0}, area, {0.6}, kernel));
    // Only the corner pixels lie outside altogether.
    EXPECT_THAT(kernel.weights, testing::Contains(0.25).Times(21));
}

TEST(Kernel, RefusesFlatMatricesAndEndlessSizes) {
    rip_kernel kernel;
    EXPECT_FALSE(rip_sample_kernel(current_core(), {1, 1, 1, 1, 0, 0}, one, {1}, kernel));
    EXPECT_EQ(current_core().errors.number, 1301097);
    error_clear(current_core());
    EXPECT_FALSE(rip_sample_kernel(current_core(), {}, one, {1e9}, kernel));
    error_clear(current_core());
}

TEST(Kernel, SumsUpToItsTotal) {
    const struct {
        std::vector<double> weights;
        double total;
        std::vector<double> expected;
    } cases[] = {
        {{0, 1, 0, 1, 4, 1, 0, 1, 0}, 2, {0, .25, 0, .25, 1, .25, 0, .25, 0}},
        {{0, -1, 0, 0, -1, 0, 0, 0, 0}, -1, {0, -.5, 0, 0, -.5, 0, 0, 0, 0}},
        {{0, -1, 0, 0, 3, 0, 0, 0, 0}, 1, {0, -2, 0, 0, 3, 0, 0, 0, 0}},
        {{0, -1, 0, 0, 3, 0, 0, 0, 0}, 5, {0, -1, 0, 0, 6, 0, 0, 0, 0}},
        {{0, -.002, 0, 0, 3, 0, 0, -.001, 0}, 2, {0, -.501, 0, 0, 3, 0, 0, -.499 - .001, 0}},
        {{0, 0, 0, 0, 0, 0, 0, 0, 0}, 1, {1}},
        {{0, 1, 0, 0, 1, 0, 0, 0, 0}, -3, {-3}},
    };
    for (const auto& c : cases) {
        rip_kernel kernel = kernel_of(c.weights);
        rip_normalize_kernel(kernel, c.total);
        EXPECT_THAT(kernel.weights, Pointwise(DoubleNear(0.002), c.expected)) << c.total;
        double sum = 0;
        for (double weight : kernel.weights)
            sum += weight;
        EXPECT_NEAR(sum, c.total, 1e-12);
    }
    rip_kernel kernel = kernel_of({0, 0, 0, 1, 2, 0, 0, 0, 0});
    rip_trim_kernel(kernel);
    EXPECT_EQ(kernel.rows, 1);
    EXPECT_THAT(kernel.weights, ElementsAre(1, 2, 0));
}

TEST(Filter, LooksUpTables) {
    const auto weights = [](const rip_node_ref& node) { return node->filter->kernel.coefficients; };
    Core& core = current_core();
    // A pyramid over four pixels, with a step at x = 0.
    rip_kernel_table table;
    EXPECT_EQ(rip_frame_positions(std::vector<double>{0, 0, 0}, 2, table.x), rip_positions::good);
    EXPECT_EQ(rip_frame_positions(std::vector<double>{0}, 2, table.y), rip_positions::good);
    const double f[] = {4, 8, 16};
    table.weights = f;
    const auto general = rip_convolve_general_table(core, drawing(), table, {2, 36}, scope_of({}));
    // On the page the step is the other way round than on the kernel.
    EXPECT_THAT(weights(general), ElementsAre(4, 4, 1, 8, 8, 2, 4, 4, 1));

    const double square[] = {0, 0, 0, 0, 4, 0, 0, 0, 0};
    const auto regular =
        rip_convolve_regular_table(core, drawing(), 3, square, {2, 16}, scope_of({}));
    EXPECT_THAT(weights(regular), ElementsAre(1, 2, 1, 2, 4, 2, 1, 2, 1));

    std::vector<double> framed;
    EXPECT_EQ(rip_frame_positions(std::vector<double>{-2}, 1, framed), rip_positions::falling);
    EXPECT_EQ(rip_frame_positions(std::vector<double>{2}, 1, framed), rip_positions::falling);
    EXPECT_EQ(rip_frame_positions(std::vector<double>{0, 0, 0, 0}, 1, framed),
              rip_positions::too_often_equal);
    EXPECT_EQ(rip_frame_positions(std::vector<double>{-1, -1, -1}, 1, framed),
              rip_positions::too_often_equal);
}

TEST(Filter, BecomesSomethingSimplerWhenItCan) {
    Core& core = current_core();
    const rip_node_ref input = drawing();
    const auto peak = [](double x, double y, double& weight) {
        weight = x == 0 && y == 0;
        return true;
    };
    rip_filter_scope scope = scope_of({});
    EXPECT_EQ(rip_convolve_func(core, input, peak, {1}, scope), input);
    const double zeros[9] = {};
    EXPECT_EQ(rip_convolve_regular_table(core, input, 3, zeros, {1}, scope), input);
    EXPECT_EQ(rip_unsharp_mask(core, input, {1, 1, 1, 1}, scope), input);

    // One weight is a colour matrix. Premultiplied colours follow the opacity by themselves.
    const auto diagonal = [&](bool premultiplied, int32_t channels) {
        scope.premultiplied = premultiplied;
        scope.channels = channels;
        const auto matrix = rip_convolve_func(core, input, peak, {1, 0.5}, scope)->matrix->values;
        return std::array{matrix[0], matrix[6], matrix[12], matrix[18]};
    };
    EXPECT_THAT(diagonal(true, 15), ElementsAre(1, 1, 1, .5f));
    EXPECT_THAT(diagonal(true, 9), ElementsAre(1, 2, 2, .5f));
    EXPECT_THAT(diagonal(false, 9), ElementsAre(.5f, 1, 1, .5f));

    scope.channels = 0;
    EXPECT_EQ(rip_convolve_func(core, input, one, {1}, scope), input);
    scope.channels = 15;
    EXPECT_TRUE(rip_convolve_func(core, input, peak, {1, 0}, scope)->paint->invisible());
}

TEST(Filter, NamesWhatCannotWorkWithInks) {
    Core& core = current_core();
    rip_filter_scope inks = scope_of({});
    inks.colour_space = csc_cmyk_image_setter;
    const double weights[] = {1, 2, 3, 4};
    const auto error = [&](const rip_node_ref& filtered) {
        EXPECT_FALSE(filtered);
        const int number = core.errors.number;
        error_clear(core);
        return number;
    };
    EXPECT_EQ(error(rip_convolve_func(core, drawing(), one, {1}, inks)), 1301206);
    EXPECT_EQ(error(rip_convolve_regular_table(core, drawing(), 2, weights, {1}, inks)), 1301207);
    const rip_kernel_table table = {{-1, 0, 1}, {-1, 0, 1}, std::span(weights).first(1)};
    EXPECT_EQ(error(rip_convolve_general_table(core, drawing(), table, {1}, inks)), 1301208);
}

TEST(Filter, SharpensByWhatABlurTakesAway) {
    const rip_node_ref node =
        rip_unsharp_mask(current_core(), drawing(), {1, 0.5, 0.1, 0.6}, scope_of({}));
    ASSERT_EQ(node->operation, sur_unsharp_mask);
    const sur_filter& filter = node->filter->kernel;
    EXPECT_EQ(filter.rows, 7);
    double sum = 0;
    for (double weight : filter.coefficients)
        sum += weight;
    EXPECT_NEAR(sum, 1, 1e-12);
    // A Gaussian's peak is 0.159 at this radius; a pixel's mean lies a little below it.
    EXPECT_NEAR(filter.coefficients[24], 1.5 - 0.5 * 0.150, 0.003);
    EXPECT_THAT(std::vector(filter.threshold.begin() + 15, filter.threshold.end()),
                Pointwise(testing::FloatEq(), {.5f, .5f, .5f, .5f, -.2f}));
    EXPECT_EQ(rip_unsharp_mask(current_core(), drawing(), {1, 0.5, 0, 0}, scope_of({}))->operation,
              sur_convolution);
}

TEST(Filter, GradientsFollowThePage) {
    Core& core = current_core();
    const double sobel[] = {-1, 0, 1, -2, 0, 2, -1, 0, 1, 1, 2, 1, 0, 0, 0, -1, -2, -1};
    // Turned by a right angle, x becomes what y was.
    const auto turned =
        rip_gradient(core, drawing(), {2, 3, sobel}, 2, scope_of({0, 1, -1, 0, 0, 0}));
    EXPECT_THAT(turned->filter->kernel.coefficients,
                ElementsAre(2, 4, 2, 0, 0, 0, -2, -4, -2, 2, 0, -2, 4, 0, -4, 2, 0, -2));

    const auto plain = rip_gradient(core, drawing(), {}, 1, scope_of({3, 0, 0, 3, 0, 0}));
    EXPECT_EQ(plain->filter->kernel.kernels, 4);
    EXPECT_EQ(plain->filter->kernel.coefficients[1], -3);
    // What comes out is no colour.
    EXPECT_FALSE(rip_convolve_func(core, plain, one, {1}, scope_of({})));
    EXPECT_EQ(core.errors.number, 1301038);
    error_clear(core);
}

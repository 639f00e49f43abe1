// Filters: the pictures of a page blurred, sharpened and compared with their surroundings.
#include "rxapi11/rip/filter.h"

#include "rxapi11/api/gob.h"
#include "rxapi11/api/guard.h"
#include "rxapi11/rip/device.h"
#include "rxapi11/rip/state.h"

namespace {

// Draws the gob and hands the drawing to `apply`, together with what all filters take.
template <typename Apply>
RX_Gob* filter(RX_Gob* gob, int channels, int flag, const Apply& apply) {
    auto material = Ref<RX_Gob>::adopt(gob);
    return exported([&](Core& core) -> RX_Gob* {
        const rip_node_ref drawing = material ? rip_draw(core, material->payload) : nullptr;
        if (!drawing)
            return nullptr;
        rip_filter_scope scope;
        scope.channels = channels;
        scope.premultiplied = flag != 0;
        scope.matrix = rip_current_matrix(core);
        scope.colour_space = working_space(core);
        rip_node_ref filtered = apply(core, drawing, scope);
        if (!filtered)
            return nullptr;
        if (material->node() && *material->node() == filtered)
            return material.release();
        return make_counted<RX_Gob>(std::move(filtered)).release();
    });
}

// Convolutions share two arguments and how they are checked.
bool can_convolve(Core& core, const rip_kernel_size& size, const rip_filter_scope& scope) {
    if (!(size.radius > 0))
        return error_issue(core, 1201030);
    return (scope.channels & 15) || error_issue(core, 1201044);
}

bool frame(Core& core, const double* positions, int count, double radius, int32_t falling,
           int32_t too_often_equal, std::vector<double>& framed) {
    switch (rip_frame_positions({positions, size_t(count)}, radius, framed)) {
    case rip_positions::falling:
        return error_issue(core, falling);
    case rip_positions::too_often_equal:
        return error_issue(core, too_often_equal);
    case rip_positions::good:
        break;
    }
    return true;
}

} // namespace

RX_Gob* RX_gradient(RX_Gob* gob, int kernel_count, int kernel_size, const double* kernels,
                    double scale, int channels, int flag) {
    return filter(gob, channels, flag, [&](Core& core, const auto& drawing, const auto& scope) {
        const int32_t error = kernels && kernel_count <= 0 ? 1201026
                              : kernels && kernel_size < 2 ? 1201027
                              : !(scale > 0)               ? 1201028
                              : (scope.channels & 15) == 0 ? 1201029
                                                           : 0;
        if (error) {
            error_issue(core, error);
            return rip_node_ref();
        }
        rip_gradient_kernels given;
        if (kernels)
            given = {kernel_count,
                     kernel_size,
                     {kernels, size_t(kernel_count) * size_t(kernel_size) * size_t(kernel_size)}};
        return rip_gradient(core, drawing, given, scale, scope);
    });
}

RX_Gob* RX_convolve_func(RX_Gob* gob, RX_Kernel kernel, void* user, int integrate, double radius,
                         double total, int channels, int flag) {
    return filter(gob, channels, flag, [&](Core& core, const auto& drawing, const auto& scope) {
        const rip_kernel_size size = {radius, total, integrate != 0};
        const auto call = [&](double x, double y, double& weight) {
            return kernel(x, y, user, &weight) || error_issue(core, 1202006);
        };
        return can_convolve(core, size, scope) ? rip_convolve_func(core, drawing, call, size, scope)
                                               : nullptr;
    });
}

RX_Gob* RX_convolve_integral_func(RX_Gob* gob, RX_IntegralKernel kernel, void* user, double radius,
                                  double total, int channels, int flag) {
    return filter(gob, channels, flag, [&](Core& core, const auto& drawing, const auto& scope) {
        const rip_kernel_size size = {radius, total};
        const auto call = [&](const rip_pixel_shape& p, double& weight) {
            return kernel(p.x, p.y, p.edge1_x, p.edge1_y, p.edge2_x, p.edge2_y, p.area, user,
                          &weight) ||
                   error_issue(core, 1202006);
        };
        return can_convolve(core, size, scope)
                   ? rip_convolve_integral_func(core, drawing, call, size, scope)
                   : nullptr;
    });
}

RX_Gob* RX_convolve_regular_table(RX_Gob* gob, int size, const double* values, int integrate,
                                  double radius, double total, int channels, int flag) {
    return filter(gob, channels, flag, [&](Core& core, const auto& drawing, const auto& scope) {
        const rip_kernel_size kernel = {radius, total, integrate != 0};
        const bool usable = (size > 0 || error_issue(core, 1201031)) &&
                            (values || error_issue(core, 1201032)) &&
                            can_convolve(core, kernel, scope);
        const size_t count = size_t(size);
        return usable ? rip_convolve_regular_table(core, drawing, count, {values, count * count},
                                                   kernel, scope)
                      : nullptr;
    });
}

RX_Gob* RX_convolve_general_table(RX_Gob* gob, int x_count, int y_count, const double* x_positions,
                                  const double* y_positions, const double* values, int integrate,
                                  double radius, double total, int channels, int flag) {
    return filter(gob, channels, flag, [&](Core& core, const auto& drawing, const auto& scope) {
        const rip_kernel_size size = {radius, total, integrate != 0};
        rip_kernel_table table;
        const bool usable =
            ((x_count > 0 && y_count > 0) || error_issue(core, 1201031)) &&
            ((x_positions && y_positions && values) || error_issue(core, 1201033)) &&
            can_convolve(core, size, scope) &&
            frame(core, x_positions, x_count, radius, 1201034, 1201045, table.x) &&
            frame(core, y_positions, y_count, radius, 1201035, 1201036, table.y);
        if (!usable)
            return rip_node_ref();
        table.weights = {values, size_t(x_count) * size_t(y_count)};
        return rip_convolve_general_table(core, drawing, table, size, scope);
    });
}

RX_Gob* RX_unsharp_mask(RX_Gob* gob, int in_device_space, double radius, double amount, double low,
                        double high, int channels, int flag) {
    return filter(
        gob, channels, flag, [&](Core& core, const auto& drawing, rip_filter_scope scope) {
            const bool usable = (radius > 0 || error_issue(core, 1201037)) &&
                                (amount > 0 || error_issue(core, 1201038)) &&
                                ((scope.channels & 15) || error_issue(core, 1201044));
            if (!usable)
                return rip_node_ref();
            if (const pri_device* device = rip_current_device(core); device && in_device_space)
                scope.matrix = device->matrix;
            return rip_unsharp_mask(core, drawing, {radius, amount, low, high}, scope);
        });
}

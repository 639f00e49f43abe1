// Kernels on their way from the page to the pixels of the device.
#pragma once

#include "rxapi11/rip/filter.h"

// One weight for each pixel around the centre, row by row; both sides are odd.
struct rip_kernel {
    int32_t columns = 1;
    int32_t rows = 1;
    pool_vector<double> weights = {0};

    double& at(int32_t row, int32_t column) { return weights[size_t(row) * columns + column]; }
    double& centre() { return weights[weights.size() / 2]; }
    static rip_kernel single(double weight) { return {1, 1, {weight}}; }
};

// Both answer false with an error pending, also when the matrix presses the page flat.
bool rip_sample_kernel(Core& core, const rip_matrix& matrix, const rip_kernel_function& function,
                       const rip_kernel_size& size, rip_kernel& kernel);
bool rip_integrate_kernel(Core& core, const rip_matrix& matrix,
                          const rip_integral_function& function, const rip_kernel_size& size,
                          rip_kernel& kernel);

// Makes the weights sum up to the total. Kernels that cannot become the single weight `total`.
void rip_normalize_kernel(rip_kernel& kernel, double total);
// Drops rows and columns at the border that do nothing, always two opposite ones.
void rip_trim_kernel(rip_kernel& kernel);

#include "platform/draw/density.h"

#include <atomic>

namespace platform {
namespace {

std::atomic<int> process_density = 1;

} // namespace

int GetDensity() {
    return process_density;
}

void SetDensity(int density) {
    process_density = std::clamp(density, 1, 2);
}

} // namespace platform

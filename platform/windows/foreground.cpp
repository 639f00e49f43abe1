#include "platform/windows/foreground.h"

#include <cstdlib>
#include <mutex>
#include <utility>

namespace platform {
namespace {

std::mutex mutex;
std::string handed_over;

} // namespace

std::string GetForegroundPermission() {
    const char* token = std::getenv("XDG_ACTIVATION_TOKEN");
    return token ? token : "";
}

void AllowSetForegroundWindow(const std::string& permission) {
    const std::lock_guard lock(mutex);
    handed_over = permission;
}

std::string TakeForegroundPermission() {
    const std::lock_guard lock(mutex);
    return std::exchange(handed_over, {});
}

} // namespace platform

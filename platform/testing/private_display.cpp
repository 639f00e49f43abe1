#include "platform/testing/private_display.h"

#include <cstdlib>
#include <stdexcept>
#include <unistd.h>

namespace platform {

PrivateDisplay::PrivateDisplay(const std::string& folder, int width, int height, int density) {
    const std::string number_file = folder + "/display";
    server_.emplace("Xvfb -noreset -displayfd 3 -screen 0 " + std::to_string(width * density) +
                    "x" + std::to_string(height * density) + "x24 2>/dev/null 3>" + number_file);
    std::string number;
    if (!Soon([&] {
            return (number = OutputOf("cat " + number_file + " 2>/dev/null")).ends_with('\n');
        }))
        throw std::runtime_error("The X server did not start.");
    setenv("DISPLAY", (":" + std::to_string(std::stoi(number))).c_str(), true);
    setenv("QT_SCALE_FACTOR", std::to_string(density).c_str(), true);
    for (const char* variable : {"QT_QPA_PLATFORM", "QT_IM_MODULE", "WAYLAND_DISPLAY"})
        unsetenv(variable);

    const std::string managed_file = number_file + ".managed";
    manager_.emplace("openbox --sm-disable --startup 'touch " + managed_file + "' >/dev/null 2>&1");
    if (!Soon([&] { return access(managed_file.c_str(), F_OK) == 0; }))
        throw std::runtime_error("The window manager did not start.");
}

} // namespace platform

#include "platform/testing/private_display.h"

#include <chrono>
#include <csignal>
#include <cstdio>
#include <memory>
#include <stdexcept>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace platform {

std::string OutputOf(const std::string& command) {
    const std::unique_ptr<FILE, int (*)(FILE*)> pipe(popen(command.c_str(), "r"), pclose);
    std::string output;
    for (int c = 0; pipe && (c = std::fgetc(pipe.get())) != EOF;)
        output += static_cast<char>(c);
    return output;
}

bool Soon(const std::function<bool()>& holds) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
    while (!holds()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }
    return true;
}

Companion::Companion(const std::string& command) {
    const std::string line = "exec " + command;
    id_ = fork();
    if (id_ != 0)
        return;
    prctl(PR_SET_PDEATHSIG, SIGTERM);
    execl("/bin/sh", "sh", "-c", line.c_str(), nullptr);
    _exit(1);
}

Companion::~Companion() {
    if (exit_code_ || id_ < 0)
        return;
    kill(id_, SIGTERM);
    waitpid(id_, nullptr, 0);
}

std::optional<int> Companion::WaitForExitCode() {
    int status = 0;
    if (!exit_code_ && Soon([&] { return waitpid(id_, &status, WNOHANG) == id_; }))
        exit_code_ = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return exit_code_;
}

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

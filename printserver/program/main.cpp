// The program RxPrintServer: on the desktop where there is one, else in memory.

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <sys/resource.h>

#include "platform/dialogs/dialog.h"
#include "platform/print/devices/printer_devices.h"
#include "platform/windows/desktop/desktop.h"
#include "platform/windows/memory_host.h"
#include "printserver/application.h"

using namespace platform;

namespace {

// Nobody sees its windows, so it has a clock that runs, all the patience in the world, and message
// boxes that go to the error output.
class HostWithoutDisplay : public MemoryHost {
public:
    HostWithoutDisplay() : MemoryHost({1280, 1024}) {}

    uint64_t Now() override {
        const auto time = std::chrono::steady_clock::now().time_since_epoch();
        return static_cast<uint64_t>(time / std::chrono::milliseconds(1));
    }
    bool Idle() override { return false; }
    int WaitTime(int milliseconds) override { return milliseconds; }
    std::optional<int> AnswerMessageBox(const std::string& text, const std::string& caption,
                                        uint32_t) override {
        std::fprintf(stderr, "%s: %s\n", caption.c_str(), text.c_str());
        return IDOK;
    }
};

// The person goes on working, and a print that takes all processors would hold up his windows by a
// tenth of a second. The threads that render take this over from the calling one.
void GiveWay() {
    constexpr int step = 5; // As the album program's own workers.
    setpriority(PRIO_PROCESS, 0, getpriority(PRIO_PROCESS, 0) + step);
}

int Serve(const std::vector<std::string>& arguments, PrintDialogs dialogs) {
    GiveWay();
    RX_set_host(HostForDevices(dialogs));
    return RxPrintServerApp().Main(arguments);
}

} // namespace

int main(int argc, char** argv) {
    const std::vector<std::string> arguments(argv + 1, argv + argc);
    if (HasDisplay())
        return RunOnDesktop(argc, argv, [&] { return Serve(arguments, PrintDialogs::shown); });
    SetHost(std::make_shared<HostWithoutDisplay>());
    return Serve(arguments, PrintDialogs::refused);
}

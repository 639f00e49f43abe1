#include "platform/windows/host.h"

#include <atomic>

#include "platform/windows/memory_host.h"

namespace platform {
namespace {

// The plain pointer is for GetHost, which is called with every message.
std::atomic<Host*> current_host = nullptr;

std::shared_ptr<Host>& KeptHost() {
    static std::shared_ptr<Host>& host = *new std::shared_ptr<Host>;
    return host;
}

} // namespace

Host& GetHost() {
    if (Host* host = current_host)
        return *host;
    static std::once_flag once;
    std::call_once(once, [] {
        if (!current_host)
            SetHost(std::make_shared<MemoryHost>(Size{1280, 1024}));
    });
    return *current_host;
}

void SetHost(std::shared_ptr<Host> host) {
    current_host = host.get();
    KeptHost() = std::move(host);
}

} // namespace platform

#include "rxapi11/pri/host.h"

#include <atomic>

static std::atomic<const RX_Host*> current_host = nullptr;

void pri_set_host(const RX_Host* host) {
    current_host = host;
}

RX_Host pri_host() {
    const RX_Host* host = current_host;
    return host ? *host : RX_Host{};
}

#include "rxapi11/general/client.h"

#include <mutex>

static std::mutex guard;
static ClientSettings& process_settings() {
    static ClientSettings settings;
    return settings;
}

ClientSettings::ClientSettings(Core&) {
    std::lock_guard lock(guard);
    *this = process_settings();
}

void set_client_settings(Core& core, const ClientSettings& settings) {
    core.state<ClientSettings>() = settings;
    std::lock_guard lock(guard);
    process_settings() = settings;
}

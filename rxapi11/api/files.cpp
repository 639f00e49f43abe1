#include "rxapi11/api/guard.h"
#include "rxapi11/general/client.h"
#include "rxapi11/general/memory_files.h"

#include <span>
#include <utility>
#include <vector>

RX_FileAccess RX_register_file_access(RX_FileAccess hook) {
    return exported([&](Core& core) {
        ClientSettings settings = core.state<ClientSettings>();
        RX_FileAccess previous = std::exchange(settings.file_access, hook);
        set_client_settings(core, settings);
        return previous;
    });
}

int RX_register_memory_file(char* name, int pieces, const void* const* addresses,
                            const int* sizes) {
    return exported([&](Core& core) {
        std::vector<std::span<const std::byte>> list;
        for (int i = 0; i < pieces; i++)
            list.emplace_back(static_cast<const std::byte*>(addresses[i]),
                              size_t(std::max(sizes[i], 0)));
        std::string made = register_memory_file(core, list);
        if (made.empty())
            return false;
        name[made.copy(name, 29)] = '\0';
        return true;
    });
}

int RX_remove_memory_file(const char* name) {
    return exported([&](Core& core) { return remove_memory_file(core, name ? name : ""); });
}

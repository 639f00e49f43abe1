#include "rxapi11/api/guard.h"
#include "rxapi11/api/name_list.h"
#include "rxapi11/general/status.h"
#include "rxapi11/pri/host.h"
#include "rxapi11/pri/registry.h"

int RX_device_names(int classes, int* count, RX_Name* names) {
    return exported([&](Core& core) {
        constexpr struct {
            int flag;
            const char* name;
        } list[] = {{RX_PRINTERS, "printer"},
                    {RX_FILES, "file"},
                    {RX_SCREENS, "screen"},
                    {RX_MEMORY, "memory"}};
        std::vector<std::string> found;
        for (auto& device_class : list)
            if ((classes & device_class.flag) &&
                pri_class_has_device(core, device_class.name, nullptr))
                pri_device_names(core, device_class.name, found);
        fill_names(found, count, names);
        return true;
    });
}

int RX_set_default_dev(const char* name, int class_too) {
    return exported([&](Core& core) { return pri_set_default_device(core, name, class_too != 0); });
}

void RX_set_host(const RX_Host* host) {
    pri_set_host(host);
}

void RX_abort_render() {
    abort_requests++;
}

void RX_abort_hard() {
    abort_requests++;
}

const char* RX_status(int detail) {
    return exported([&](Core& core) { return st_status_text(core, detail); });
}

#include "rxapi11/api/start.h"

#include "rxapi11/api/guard.h"
#include "rxapi11/api/memory_image.h"
#include "rxapi11/formats/devices.h"
#include "rxapi11/general/status.h"
#include "rxapi11/lr/render.h"
#include "rxapi11/mswin32/gdi_device.h"
#include "rxapi11/mswin32/window_device.h"
#include "rxapi11/pri/registry.h"
#include "rxapi11/pri/simple_devices.h"
#include "rxapi11/printer/devices.h"
#include "rxapi11/sqm/pool.h"
#include "rxapi11/tile/device.h"

#include <atomic>

namespace {

// Cores that were started and not ended yet, in the whole process.
std::atomic<int> started_cores = 0;

void report_memory(Core&, int detail, std::string& text) {
    if (detail >= 8)
        text +=
            "virtual-memory: requested:" + std::to_string(sqm_bytes_obtained(sqm_thread_pool())) +
            "\n";
}

void report_tiles(Core& core, int detail, std::string& text) {
    const tile_statistics& usage = tile_usage(core);
    if (detail >= 10)
        text += "tile: tiles " + std::to_string(usage.tiles) + " mem-used " +
                std::to_string(usage.row_bytes) + "\n";
}

void report_rendering(Core& core, int detail, std::string& text) {
    text += lr_status_text(core, detail);
}

struct Started {
    explicit Started(Core& core)
        : complete(register_devices(core) && st_add_status_callback(core, report_memory) &&
                   st_add_status_callback(core, report_tiles) &&
                   st_add_status_callback(core, report_rendering)) {
        started_cores++;
    }
    ~Started() { started_cores--; }
    Started(const Started&) = delete;

    const bool complete;

private:
    static bool register_devices(Core& core);
};

bool Started::register_devices(Core& core) {
    return register_picture_devices(core) && pri_inkvop_register(core) &&
           pri_selex_register(core) && pri_kvx_register(core) && pri_eps_register(core) &&
           pri_scitex_register(core) && dcpri_register(core) && gdipri_register(core) &&
           register_ppm_device(core) && register_null_device(core) &&
           register_memory_image_device(core) && pri_set_default_device(core, "gdi_print", false) &&
           pri_register_client_devices(core);
}

} // namespace

Core& started_core() {
    Core& core = current_core();
    core.state<Started>();
    return core;
}

int RX_init(int) {
    return exported([](Core& core) { return core.state<Started>().complete; });
}

int RX_exit() {
    if (!has_current_core())
        return 0;
    end_current_core();
    // The next start of the last thread begins with nothing.
    if (started_cores == 0)
        pri_forget_client_devices();
    return 1;
}

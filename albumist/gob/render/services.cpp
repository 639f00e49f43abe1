#include "albumist/gob/render/services.h"

#include <algorithm>
#include <sched.h>

#include "albumist/foundation/script_host.h"
#include "albumist/gob/render/natives.h"
#include "albumist/screen/device/screen_device.h"

int BGD_RenderThreads() {
    cpu_set_t cores;
    return sched_getaffinity(0, sizeof cores, &cores) == 0 ? std::max(CPU_COUNT(&cores) - 1, 1) : 1;
}

BGD_Services::BGD_Services(int threads) {
    BGD_PixreadHandler::Init();
    // A thread learns of the devices when it first calls the library.
    VWDX_RegisterScreenDevice();
    image_worker.Start(AS_ThreadPriority::below_normal, threads);
    renderer.Start(AS_ThreadPriority::below_normal, threads);
    if (IsScripting()) {
        ImageInfoDealer::RegisterScriptFunctions();
        GOD_RegisterScriptFunctions();
    }
}

BGD_Services::~BGD_Services() {
    renderer.Stop(true, false); // Both wind down at the same time.
    image_worker.Stop();
    renderer.Stop();
    GOD_EndScripting();
}

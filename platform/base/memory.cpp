#include "platform/base/memory.h"

#include <cstdio>
#include <sys/sysinfo.h>

#include "platform/base/file.h"

namespace platform {

MemoryStatus GlobalMemoryStatus() {
    struct sysinfo info = {};
    sysinfo(&info);
    MemoryStatus status;
    status.total = uint64_t(info.totalram) * info.mem_unit;
    status.available = uint64_t(info.freeram + info.bufferram) * info.mem_unit;
    status.total_swap = uint64_t(info.totalswap) * info.mem_unit;
    status.available_swap = uint64_t(info.freeswap) * info.mem_unit;
    // What caches hold is available too, and only this file counts it.
    if (StdioFile file{fopen("/proc/meminfo", "re")}) {
        char line[128];
        unsigned long long kilobytes = 0;
        while (fgets(line, sizeof line, file.get()))
            if (sscanf(line, "MemAvailable: %llu", &kilobytes) == 1)
                status.available = kilobytes * 1024;
    }
    return status;
}

} // namespace platform

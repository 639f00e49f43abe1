#include "platform/base/clock.h"

#include <chrono>
#include <cmath>
#include <ctime>

namespace platform {

uint32_t GetTickCount() {
    timespec now;
    clock_gettime(CLOCK_MONOTONIC, &now);
    return static_cast<uint32_t>(now.tv_sec * 1000 + now.tv_nsec / 1000000);
}

double GetSystemTime() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch())
        .count();
}

CalendarTime ToLocalTime(double seconds) {
    double whole = std::floor(seconds);
    std::time_t moment = static_cast<std::time_t>(whole);
    std::tm fields = {};
    localtime_r(&moment, &fields);
    return {fields.tm_year + 1900, fields.tm_mon + 1,
            fields.tm_mday,        fields.tm_wday,
            fields.tm_hour,        fields.tm_min,
            fields.tm_sec,         static_cast<int>((seconds - whole) * 1000)};
}

} // namespace platform

// The time: a steady count for measuring, and the user's calendar for showing.
#pragma once

#include <cstdint>

namespace platform {

// Milliseconds since the machine was started; starts again at 0 after 49.7 days.
uint32_t GetTickCount();

// Seconds since 1970, as in FileInfo::modified.
double GetSystemTime();

struct CalendarTime {
    int year = 1970;
    int month = 1;   // From 1.
    int day = 1;     // From 1.
    int weekday = 4; // From Sunday, 0.
    int hour = 0;
    int minute = 0;
    int second = 0;
    int millisecond = 0;
};

// The user's local time of a moment, and back. Fields that are too large or too small carry over.
CalendarTime ToLocalTime(double seconds);

} // namespace platform

#include "platform/objects/value.h"

#include <algorithm>
#include <chrono>

namespace platform {
namespace {

using std::chrono::sys_days;
constexpr sys_days day_zero = std::chrono::year(1899) / 12 / 30;
constexpr double milliseconds_a_day = 24 * 60 * 60 * 1000;

} // namespace

Date ToDate(const CalendarTime& time) {
    const sys_days month = std::chrono::year(time.year) / time.month / 1;
    const sys_days day = month + std::chrono::days(time.day - 1);
    const double clock =
        ((time.hour * 60.0 + time.minute) * 60.0 + time.second) * 1000.0 + time.millisecond;
    const double days = static_cast<double>((day - day_zero).count());
    // Before day zero the fraction still counts forward from midnight.
    return {days < 0 ? days - clock / milliseconds_a_day : days + clock / milliseconds_a_day};
}

CalendarTime ToCalendarTime(Date date) {
    constexpr double most_days = 3000000;
    const double days =
        std::isfinite(date.days) ? std::clamp(std::trunc(date.days), -most_days, most_days) : 0;
    auto clock = std::isfinite(date.days)
                     ? static_cast<int64_t>(std::llround(
                           std::fabs(date.days - std::trunc(date.days)) * milliseconds_a_day))
                     : 0;
    sys_days day = day_zero + std::chrono::days(static_cast<int>(days));
    if (clock >= static_cast<int64_t>(milliseconds_a_day)) { // The last moment was rounded up.
        clock = 0;
        day += std::chrono::days(1);
    }
    const std::chrono::year_month_day calendar = day;
    CalendarTime time;
    time.year = static_cast<int>(calendar.year());
    time.month = static_cast<int>(static_cast<unsigned>(calendar.month()));
    time.day = static_cast<int>(static_cast<unsigned>(calendar.day()));
    time.weekday = static_cast<int>(std::chrono::weekday(day).c_encoding());
    time.millisecond = static_cast<int>(clock % 1000);
    time.second = static_cast<int>(clock / 1000 % 60);
    time.minute = static_cast<int>(clock / 60000 % 60);
    time.hour = static_cast<int>(clock / 3600000);
    return time;
}

std::string StatusText(HRESULT status) {
    switch (status) {
    case S_OK:
    case S_FALSE:
        return "The call succeeded.";
    case E_NOTIMPL:
        return "The object does not offer this.";
    case E_NOINTERFACE:
        return "The object has no such interface.";
    case RPC_E_SERVER_DIED:
        return "The program that was called ended during the call.";
    case RPC_E_DISCONNECTED:
        return "The program that holds the object has ended.";
    case RPC_E_TIMEOUT:
        return "The program that was called does not answer.";
    case DISP_E_MEMBERNOTFOUND:
        return "The object has no member of this number.";
    case DISP_E_TYPEMISMATCH:
        return "An argument is of the wrong kind.";
    case DISP_E_OVERFLOW:
        return "A number is out of range.";
    case DISP_E_BADPARAMCOUNT:
        return "The number of arguments is wrong.";
    case CLASS_E_CLASSNOTAVAILABLE:
        return "The program does not offer this class.";
    case REGDB_E_CLASSNOTREG:
        return "The class is not registered.";
    case CO_E_SERVER_EXEC_FAILURE:
        return "The program that offers the class could not be started.";
    case E_OUTOFMEMORY:
        return "There is not enough memory.";
    case E_POINTER:
    case E_INVALIDARG:
        return "An argument is not valid.";
    default:
        return "The call failed.";
    }
}

} // namespace platform

// What objects hand each other when a method is called by its number.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <type_traits>
#include <variant>
#include <vector>

#include "platform/base/clock.h"
#include "platform/objects/status.h"

namespace platform {

class Object;
using ObjectRef = std::shared_ptr<Object>;

// Days since 30 December 1899, with the time of day as their fraction, by the user's clock.
struct Date {
    double days = 0;
    bool operator==(const Date&) const = default;
};
Date ToDate(const CalendarTime& time);
CalendarTime ToCalendarTime(Date date);

// A place in memory. It means something to objects of the same process only, and a call that would
// take it to another one fails.
struct Address {
    void* place = nullptr;
    bool operator==(const Address&) const = default;
};

using Bytes = std::vector<uint8_t>;
using Texts = std::vector<std::string>;
using Value = std::variant<std::monostate, int16_t, int32_t, bool, float, double, Date, std::string,
                           Bytes, Texts, ObjectRef, Address>;

template <typename T>
constexpr bool is_object_pointer = false;
template <typename T>
constexpr bool is_object_pointer<std::shared_ptr<T>> = true;

// The C++ types of parameters as values. Enumerations travel as long numbers.
template <typename T>
Value ToValue(const T& value) {
    if constexpr (std::is_enum_v<T>)
        return static_cast<int32_t>(value);
    else if constexpr (std::is_pointer_v<T>)
        return Address{const_cast<void*>(static_cast<const void*>(value))};
    else if constexpr (is_object_pointer<T>)
        return ObjectRef(value);
    else
        return value;
}

// The number in a value as another kind of number. One that does not fit is an error.
template <typename T, typename From>
T ConvertNumber(From from) {
    if constexpr (std::is_same_v<T, bool>)
        return from != 0;
    else if constexpr (std::is_floating_point_v<T>)
        return static_cast<T>(from);
    else {
        const double number = std::nearbyint(static_cast<double>(from));
        if (!(number >= std::numeric_limits<T>::min() && number <= std::numeric_limits<T>::max()))
            throw ObjectError(DISP_E_OVERFLOW);
        return static_cast<T>(number);
    }
}

template <typename T>
T FromValue(const Value& value) {
    if constexpr (std::is_enum_v<T>) {
        return static_cast<T>(FromValue<int32_t>(value));
    } else if constexpr (std::is_pointer_v<T>) {
        if (const Address* address = std::get_if<Address>(&value))
            return static_cast<T>(address->place);
    } else if constexpr (std::is_arithmetic_v<T>) {
        return std::visit(
            [](const auto& held) -> T {
                using Held = std::decay_t<decltype(held)>;
                if constexpr (std::is_arithmetic_v<Held>)
                    return ConvertNumber<T>(held);
                else if constexpr (std::is_same_v<Held, Date>)
                    return ConvertNumber<T>(held.days);
                else
                    throw ObjectError(DISP_E_TYPEMISMATCH);
            },
            value);
    } else if constexpr (std::is_same_v<T, Date>) {
        return {FromValue<double>(value)};
    } else if (const T* held = std::get_if<T>(&value)) {
        return *held;
    }
    throw ObjectError(DISP_E_TYPEMISMATCH);
}

} // namespace platform

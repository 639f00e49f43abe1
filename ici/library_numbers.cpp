// Numbers: conversions and mathematics.
#include "ici/library.h"
#include "ici/numbers.h"
#include "ici/operators.h"

#include <cerrno>
#include <cmath>

namespace ici {

namespace {

Value to_int(Call& call) {
    const Value& value = only(call);
    int32_t number = 0;
    if (value.is(Kind::Int))
        return value;
    if (value.is(Kind::Float))
        return truncate(value.real());
    if (value.is(Kind::String) && !leading_integer(value.text(), number))
        number = 0;
    return number;
}

Value to_float(Call& call) {
    const Value& value = only(call);
    double number = 0;
    if (value.is_number())
        return value.number();
    if (value.is(Kind::String))
        leading_real(value.text(), number);
    return number;
}

Value to_number(Call& call) {
    const Value& value = only(call);
    if (value.is_number())
        return value;
    if (value.is(Kind::String)) {
        std::string_view text = value.text();
        auto ends = [&](size_t at) {
            return at == text.size() || text[at] == ' ' || (text[at] >= '\t' && text[at] <= '\r');
        };
        int32_t integer = 0;
        if (ends(leading_integer(text, integer)))
            return integer;
        double real;
        if (size_t used = leading_real(text, real); used && ends(used))
            return real;
    }
    throw Error(describe(value) + " is not a number");
}

Value to_string(Call& call) {
    const Value& value = only(call);
    if (value.is(Kind::String))
        return value;
    if (value.is_number())
        return call.ici.make_string(describe(value));
    return call.ici.make_string("<" + std::string(type_name(value)) + ">");
}

Value to_char(Call& call) {
    int32_t code;
    call.take("i", code);
    return value_of(call.ici.core().letters[uint8_t(code)]);
}

Value to_code(Call& call) {
    std::string_view text;
    call.take("s", text);
    return text.empty() ? 0 : int32_t(uint8_t(text[0]));
}

Value absolute(Call& call) {
    const Value& value = only(call);
    if (!value.is_number())
        call.bad_argument(0);
    if (value.is(Kind::Float))
        return std::fabs(value.real());
    return value.integer() < 0 ? int32_t(0 - uint32_t(value.integer())) : value.integer();
}

Value random(Call& call) {
    uint32_t& state = call.ici.core().random_state;
    if (call.count() > 1)
        call.bad_count(1);
    if (call.count() == 1) {
        if (!call[0].is_number())
            call.bad_argument(0);
        double whole;
        double fraction = std::modf(call[0].number(), &whole);
        state = uint32_t(truncate(std::isnan(fraction) ? 0 : fraction * 32767.0));
    }
    state = state * 1103515245u + 12345u;
    return (int32_t(state) >> 16) & 32767;
}

using OneNumber = double (*)(double);
using TwoNumbers = double (*)(double, double);
constexpr OneNumber one_number[] = {std::sin,  std::cos, std::tan, std::asin,  std::acos,
                                    std::atan, std::exp, std::log, std::log10, std::sqrt};
constexpr TwoNumbers two_numbers[] = {std::atan2, std::pow, std::fmod};

Value mathematics(Call& call) {
    constexpr intptr_t count = std::size(one_number);
    double a, b = 0, result;
    errno = 0;
    if (call.native.variant < count) {
        call.take("n", a);
        result = one_number[call.native.variant](a);
    } else {
        call.take("nn", a, b);
        result = two_numbers[call.native.variant - count](a, b);
    }
    if (errno)
        throw Error(std::strerror(errno));
    return result;
}

// Rounds to the nearest int in 32 bits first, as pages rely on.
Value floor_or_ceil(Call& call) {
    double value;
    call.take("n", value);
    double moved = value + 6755399441055744.0;
    uint64_t bits;
    std::memcpy(&bits, &moved, sizeof bits);
    double nearest = double(int32_t(uint32_t(bits)));
    if (call.native.variant == 0)
        return nearest > value ? nearest - 1 : nearest;
    return nearest < value ? nearest + 1 : nearest;
}

Value hypotenuse(Call& call) {
    double sum = 0;
    for (size_t i = 0; i < call.count(); i++) {
        if (!call[i].is_number())
            call.bad_argument(i);
        sum += call[i].number() * call[i].number();
    }
    return std::sqrt(sum);
}

constexpr Native table[] = {
    {"int", to_int},
    {"float", to_float},
    {"num", to_number},
    {"string", to_string},
    {"tochar", to_char},
    {"toint", to_code},
    {"abs", absolute},
    {"rand", random},
    {"sin", mathematics, 0},
    {"cos", mathematics, 1},
    {"tan", mathematics, 2},
    {"asin", mathematics, 3},
    {"acos", mathematics, 4},
    {"atan", mathematics, 5},
    {"exp", mathematics, 6},
    {"log", mathematics, 7},
    {"log10", mathematics, 8},
    {"sqrt", mathematics, 9},
    {"atan2", mathematics, 10},
    {"pow", mathematics, 11},
    {"fmod", mathematics, 12},
    {"floor", floor_or_ceil, 0},
    {"ceil", floor_or_ceil, 1},
    {"hypot", hypotenuse},
};

} // namespace

constinit const std::span<const Native> number_functions = table;

} // namespace ici

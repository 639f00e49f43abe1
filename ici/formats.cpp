// Calls from native code by a format of key letters.
#include "ici/machine.h"

#include <cstdarg>

namespace ici {

namespace {

// A string that isn't marked as a value is the name of a variable, as in compiled code.
Value looked_up(Interpreter& ici, const Value& name) {
    Value value;
    if (name.is(Kind::String) && !ici.look_up(name.text(), value))
        throw Error("\"" + std::string(name.text()) + "\" undefined");
    return name.is(Kind::String) ? value : name;
}

void give(char letter, const Value& result, void* to) {
    constexpr const char* refusal = "incorrect return type";
    switch (letter) {
    case 'o':
        *static_cast<Value*>(to) = result;
        return;
    case 'i':
        if (!result.is(Kind::Int))
            throw Error(refusal);
        *static_cast<int*>(to) = result.integer();
        return;
    case 'f':
        if (!result.is(Kind::Float))
            throw Error(refusal);
        *static_cast<double*>(to) = result.real();
        return;
    case 's':
        if (!result.is(Kind::String))
            throw Error(refusal);
        *static_cast<std::string*>(to) = result.text();
        return;
    default:
        throw Error(refusal);
    }
}

void call_with(Interpreter& ici, Value function, const char* format, va_list values) {
    bool names = ici.options().dialect == Dialect::Page;
    char result_letter = 0;
    void* result_place = nullptr;
    if (format[0] && format[1] == '=') {
        result_letter = format[0];
        result_place = va_arg(values, void*);
        format += 2;
    }
    std::vector<Value> arguments;
    Value self;
    for (; *format; format++) {
        bool literal = format[1] == 'q';
        switch (*format) {
        case 'f':
            arguments.push_back(va_arg(values, double));
            break;
        case 'i':
            arguments.push_back(va_arg(values, int));
            break;
        case 'o':
        case 's': {
            Value value = *format == 's' ? ici.make_string(va_arg(values, const char*))
                                         : *va_arg(values, const Value*);
            arguments.push_back(names && !literal ? looked_up(ici, value) : value);
            break;
        }
        case '@':
            if (arguments.size() != 1)
                throw Error("illegal argument key-letter given to ici_func()");
            self = arguments[0];
            arguments.clear();
            break;
        default:
            throw Error("illegal argument key-letter given to ici_func()");
        }
        format += literal;
    }
    if (function.is(Kind::String))
        function = self.is_null() ? looked_up(ici, function) : ici.fetch(self, function);
    Value result = ici.call(function, arguments, self);
    if (result_letter)
        give(result_letter, result, result_place);
}

} // namespace

void Interpreter::call_format(const Value& function, const char* format, ...) {
    va_list values;
    va_start(values, format);
    try {
        call_with(*this, function, format, values);
    } catch (...) {
        va_end(values);
        throw;
    }
    va_end(values);
}

void Interpreter::call_format(std::string_view name, const char* format, ...) {
    va_list values;
    va_start(values, format);
    try {
        call_with(*this, make_string(name), format, values);
    } catch (...) {
        va_end(values);
        throw;
    }
    va_end(values);
}

} // namespace ici

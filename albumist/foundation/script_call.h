// Calling album scripts from C++.
//
//     double width = script::call<double>("ALB_width", album);
//     script::method(item, "TA_remove");
//
// Where a list of letters says more than types, the same calls can be written
//
//     CallScript("ALB_width", "f=o", &width, album);
//     CallScript("TA_remove", "o@", item);
//
// with the letters o (any value), i (int), f (float) and s (text), in the order of the arguments:
// "X=" stands for the place of the result and "o@" for the item whose method is called. The
// compiler refuses letters that do not fit their arguments.
//
// A failing script throws an ICI_Exception that names the function. What a script gives back lives
// until the next one runs; an ici::Root keeps it.
#pragma once

#include <concepts>
#include <type_traits>

#include "albumist/foundation/exception.h"
#include "albumist/foundation/script_value.h"

namespace script {

template <class T>
concept Scriptable = requires(const T& value) {
    { value.ToScript() } -> std::convertible_to<ici::Value>;
};

// What C++ hands to a script. Flags become 0 or 1.
inline const ici::Value& ToValue(const ici::Value& value) {
    return value;
}
inline const ici::Value& ToValue(const ici::Root& value) {
    return value.get();
}
inline ici::Value ToValue(std::nullptr_t) {
    return {};
}
template <class T>
requires(std::integral<T> || std::is_enum_v<T>) ici::Value ToValue(T value) {
    return ici::Value(static_cast<int32_t>(value));
}
inline ici::Value ToValue(double value) {
    return ici::Value(value);
}
inline ici::Value ToValue(std::string_view text) {
    return Scripting().make_string(text);
}
inline ici::Value ToValue(const std::string& text) {
    return ToValue(std::string_view(text));
}
inline ici::Value ToValue(const char* text) {
    return text ? ToValue(std::string_view(text)) : ici::Value();
}
template <Scriptable T>
ici::Value ToValue(const T& value) {
    return value.ToScript();
}

[[noreturn]] void RefuseResult(std::string_view function);

// What a script hands back: bool is any value's truth, the others must fit exactly.
template <class T>
T FromResult(const ici::Value& value, std::string_view function) {
    if constexpr (std::is_same_v<T, ici::Value>) {
        return value;
    } else if constexpr (std::is_same_v<T, ici::Root>) {
        return ICI_Hold(value);
    } else if constexpr (std::is_same_v<T, bool>) {
        return value.is_true();
    } else if constexpr (std::is_same_v<T, int>) {
        return value.is(ici::Kind::Int) ? value.integer() : (RefuseResult(function), 0);
    } else if constexpr (std::is_same_v<T, double>) {
        return value.is(ici::Kind::Float) ? value.real() : (RefuseResult(function), 0.0);
    } else {
        static_assert(std::is_same_v<T, std::string>, "scripts give no such result");
        if (!value.is(ici::Kind::String))
            RefuseResult(function);
        return std::string(value.text());
    }
}

using Values = std::span<const ici::Value>;

ici::Value Run(std::string_view function, Values arguments);
ici::Value Run(const ici::Value& function, Values arguments);
ici::Value RunMethod(const ici::Value& item, std::string_view method, Values arguments);

template <class Result = void, class... Arguments>
Result call(std::string_view function, const Arguments&... arguments) {
    const ici::Value values[] = {ToValue(arguments)..., {}};
    const ici::Value result = Run(function, {values, sizeof...(Arguments)});
    if constexpr (!std::is_void_v<Result>)
        return FromResult<Result>(result, function);
}

template <class Result = void, class... Arguments>
Result method(const ici::Value& item, std::string_view name, const Arguments&... arguments) {
    const ici::Value values[] = {ToValue(arguments)..., {}};
    const ici::Value result = RunMethod(item, name, {values, sizeof...(Arguments)});
    if constexpr (!std::is_void_v<Result>)
        return FromResult<Result>(result, name);
}

// ---- Calls by letters

// The letter that an argument needs, in capitals for the place of a result.
template <class T>
consteval char LetterOf() {
    using Plain = std::remove_cvref_t<T>;
    if constexpr (std::is_same_v<Plain, ici::Value*> || std::is_same_v<Plain, ici::Root*>)
        return 'O';
    else if constexpr (std::is_same_v<Plain, int*>)
        return 'I';
    else if constexpr (std::is_same_v<Plain, double*>)
        return 'F';
    else if constexpr (std::is_same_v<Plain, std::string*>)
        return 'S';
    else if constexpr (std::integral<Plain> || std::is_enum_v<Plain>)
        return 'i';
    else if constexpr (std::floating_point<Plain>)
        return 'f';
    else if constexpr (!std::is_null_pointer_v<Plain> &&
                       std::is_convertible_v<const Plain&, std::string_view>)
        return 's';
    else
        return 'o';
}

void LettersDoNotFitTheArguments(); // Never defined: calling it stops the compiler.

template <class... Arguments>
struct Letters {
    consteval Letters(const char* letters) {
        const char needed[] = {LetterOf<Arguments>()..., 0};
        size_t count = 0;
        for (const char* letter = letters; *letter; letter++, count++) {
            const bool is_result = letter[1] == '=';
            const char capital = static_cast<char>(*letter - 'a' + 'A');
            if (needed[count] != (is_result ? capital : *letter))
                LettersDoNotFitTheArguments();
            if (letter[1] == '@') {
                if (count != 0 || *letter != 'o')
                    LettersDoNotFitTheArguments();
                is_method = true;
            }
            if (is_result || letter[1] == '@')
                letter++;
        }
        if (count != sizeof...(Arguments))
            LettersDoNotFitTheArguments();
    }
    bool is_method = false;
};

// Sorts the arguments of a call by letters into values and the place of the result.
struct Gathered {
    ici::Value* next;
    void* result = nullptr;
    void (*store)(void* place, const ici::Value& value, std::string_view function) = nullptr;

    template <class T>
    void Add(const T& argument) {
        if constexpr (LetterOf<T>() >= 'a') {
            *next++ = ToValue(argument);
        } else {
            using Place = std::remove_pointer_t<T>;
            result = argument;
            store = [](void* place, const ici::Value& value, std::string_view function) {
                *static_cast<Place*>(place) = FromResult<Place>(value, function);
            };
        }
    }
};

} // namespace script

template <class... Arguments>
void CallScript(std::string_view function,
                std::type_identity_t<script::Letters<Arguments...>> letters,
                const Arguments&... arguments) {
    ici::Value values[sizeof...(Arguments) + 1];
    script::Gathered gathered{values};
    (gathered.Add(arguments), ...);
    const script::Values given(values, gathered.next);
    const ici::Value result = letters.is_method
                                  ? script::RunMethod(given[0], function, given.subspan(1))
                                  : script::Run(function, given);
    if (gathered.result)
        gathered.store(gathered.result, result, function);
}

// The same for a function that is a value itself.
template <class... Arguments>
void CallScriptFunction(const ici::Value& function,
                        std::type_identity_t<script::Letters<Arguments...>> letters,
                        const Arguments&... arguments) {
    (void)letters;
    ici::Value values[sizeof...(Arguments) + 1];
    script::Gathered gathered{values};
    (gathered.Add(arguments), ...);
    const ici::Value result = script::Run(function, {values, gathered.next});
    if (gathered.result)
        gathered.store(gathered.result, result, {});
}

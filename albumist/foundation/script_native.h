// Functions that scripts call and C++ carries out. A table of them is constant data over functions
// with ordinary types:
//
//     int factorise(int a, int b);
//     constexpr ici::Native table[] = {script::Native<factorise>("factorise")};
//     RegisterNatives(table);
//
// The arguments are checked against the types: int, double, std::string_view, ici::Value for
// anything, bool for anything's truth, script::Array, script::Struct and script::Memory for those
// kinds, and T* for an ICI_Handle of that class. A function that wants to look at its arguments
// itself takes the ici::Call, alone or before the others.
#pragma once

#include <new>
#include <tuple>

#include "albumist/foundation/exception.h"
#include "albumist/foundation/script_call.h"
#include "albumist/foundation/script_handle.h"

// Makes a script error of an exception: its message, at most 255 bytes long.
[[noreturn]] void ReportNativeException(const std::exception& exception);

// Makes the functions known to all scripts. Throws an ICI_Exception when the interpreter refuses.
void RegisterNatives(std::span<const ici::Native> table);

namespace script {

struct Array : ici::Value {};
struct Struct : ici::Value {};
struct Memory : ici::Value {};

// How an argument of a type is checked, kept and handed over.
template <class T, char kind, class Kept = T>
struct PlainArgument {
    static constexpr char letter = kind;
    using Storage = Kept;
    static T Get(ici::Call&, size_t, const Storage& kept) { return kept; }
};
template <class T>
struct Argument;
template <>
struct Argument<int> : PlainArgument<int, 'i', int32_t> {};
template <>
struct Argument<double> : PlainArgument<double, 'f'> {};
template <>
struct Argument<std::string_view> : PlainArgument<std::string_view, 's'> {};
template <>
struct Argument<ici::Value> : PlainArgument<ici::Value, 'o'> {};
template <>
struct Argument<Array> : PlainArgument<Array, 'a'> {};
template <>
struct Argument<Struct> : PlainArgument<Struct, 'd'> {};
template <>
struct Argument<Memory> : PlainArgument<Memory, 'm'> {};
template <>
struct Argument<bool> {
    static constexpr char letter = 'o';
    using Storage = ici::Value;
    static bool Get(ici::Call&, size_t, const Storage& kept) { return kept.is_true(); }
};
template <std::derived_from<ICI_Handle> T>
struct Argument<T*> {
    static constexpr char letter = 'h';
    using Storage = ici::Value;
    static T* Get(ici::Call& call, size_t index, const Storage& kept) {
        T* object = ICI_GetHandle<T>(kept);
        return object ? object : (call.bad_argument(index), nullptr);
    }
};

template <class Invoke>
ici::Value Answer(Invoke invoke) {
    if constexpr (std::is_void_v<decltype(invoke())>) {
        invoke();
        return {};
    } else {
        return ToValue(invoke());
    }
}

// Takes the arguments that a function of these types needs, and calls it.
template <class... Types, class Function, size_t... index>
ici::Value TakeAndRun(ici::Call& call, Function function, std::index_sequence<index...>) {
    static constexpr char letters[] = {Argument<Types>::letter..., 0};
    std::tuple<typename Argument<Types>::Storage...> kept;
    call.take(letters, std::get<index>(kept)...);
    return Answer(
        [&] { return function(Argument<Types>::Get(call, index, std::get<index>(kept))...); });
}

template <class Result, class... Arguments>
ici::Value Start(Result (*function)(Arguments...), ici::Call& call) {
    return TakeAndRun<std::remove_cvref_t<Arguments>...>(call, function,
                                                         std::index_sequence_for<Arguments...>());
}
template <class Result, class... Arguments>
ici::Value Start(Result (*function)(ici::Call&, Arguments...), ici::Call& call) {
    const auto with_call = [&](auto... arguments) { return function(call, arguments...); };
    if constexpr (sizeof...(Arguments) == 0)
        return Answer(with_call);
    else
        return TakeAndRun<std::remove_cvref_t<Arguments>...>(
            call, with_call, std::index_sequence_for<Arguments...>());
}

template <auto function>
ici::Value RunNative(ici::Call& call) {
    return Start(function, call);
}

template <auto function>
ici::Value RunGuardedNative(ici::Call& call) {
    try {
        return RunNative<function>(call);
    } catch (const ici::Error&) {
        throw;
    } catch (const std::exception& exception) {
        ReportNativeException(exception);
    }
}

// An exception that leaves the function is the script's error.
template <auto function>
constexpr ici::Native Native(const char* name) {
    return {name, RunGuardedNative<+function>, 0};
}
// An exception that leaves the function passes by all scripts to the C++ code that called them.
template <auto function>
constexpr ici::Native ThrowingNative(const char* name) {
    return {name, RunNative<+function>, 0};
}

} // namespace script

// The pending error: a number with up to ten texts.
//
// Whoever finds that something went wrong raises it with `error_issue` and answers false or
// nothing; callers hand the failure on without raising again. The first error raised is the one
// that is kept until the client clears it, so the report names the cause, not its consequences.
#pragma once

#include <cstdint>
#include <exception>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct Core;

struct ErrorState {
    int32_t number = 0;
    std::vector<std::string> arguments;
    std::string formatted; // what error_text answered last
};

// A number that goes into the error's text in hexadecimal, four digits or more.
struct Hex {
    uint32_t value;
};

// One argument of an error: texts as they are, integers "%d", float "%f", double "%g", Hex "%04x".
struct ErrorArgument {
    ErrorArgument(const char* text) : text(text ? text : "") {}
    ErrorArgument(std::string_view text) : text(text) {}
    ErrorArgument(const std::string& text) : text(text) {}
    ErrorArgument(int value) : text(std::to_string(value)) {}
    ErrorArgument(unsigned value) : text(std::to_string(value)) {}
    ErrorArgument(long value) : text(std::to_string(value)) {}
    ErrorArgument(size_t value) : text(std::to_string(value)) {}
    ErrorArgument(float value);
    ErrorArgument(double value);
    ErrorArgument(Hex value);

    std::string text;
};

// Sets the pending error unless one is pending already. Answers false, so that a failing function
// can say `return error_issue(core, 601000, name);`.
bool error_raise(Core& core, int32_t number, std::span<const ErrorArgument> arguments);

template <typename... Args>
bool error_issue(Core& core, int32_t number, Args&&... args) {
    if constexpr (sizeof...(args) == 0) {
        return error_raise(core, number, {});
    } else {
        const ErrorArgument arguments[] = {ErrorArgument(args)...};
        return error_raise(core, number, arguments);
    }
}

inline constexpr int32_t error_refused = 100001; // by the client's progress callback

inline bool error_no_memory(Core& core) {
    return error_issue(core, 902025);
}
inline bool error_aborted(Core& core) {
    return error_issue(core, 100000);
}
inline bool error_cannot_open(Core& core, std::string_view name) {
    return error_issue(core, 601000, name);
}

// Raises what an exception tells, in the same way.
bool error_of_exception(Core& core, const std::exception& failure);

bool error_pending(const Core& core);
// Forgets the pending error and answers how many arguments it had.
int error_clear(Core& core);
// The message of the pending error in the language of the client, or nullptr when none is pending.
// It stays valid until the next call.
const char* error_text(Core& core);
// The line of the message file that fits the number best, with the places of its arguments still in
// it. Empty when there is none.
std::string error_lookup_text(Core& core, int32_t number);

// Keeps the pending error as it is while something is tried that may fail.
class ErrorsAside {
public:
    explicit ErrorsAside(Core& core);
    ~ErrorsAside();
    ErrorsAside(const ErrorsAside&) = delete;
    ErrorsAside& operator=(const ErrorsAside&) = delete;

private:
    Core& core;
    ErrorState kept;
};

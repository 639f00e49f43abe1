// Gives a variable a value up to the end of a scope, also when something throws there.
#pragma once

#include <utility>

namespace platform {

template <class T>
class ScopedValue {
public:
    ScopedValue(T& variable, T value)
        : variable_(variable), before_(std::exchange(variable, std::move(value))) {}
    ~ScopedValue() { variable_ = std::move(before_); }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

    void Keep() { before_ = variable_; } // What the variable has now outlives the scope.

private:
    T& variable_;
    T before_;
};

} // namespace platform

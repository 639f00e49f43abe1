// Gives a variable a value up to the end of a scope.
#pragma once

#include <utility>

template <class T>
class VQK_ScopedValue {
public:
    VQK_ScopedValue(T& variable, T value)
        : variable_(variable), before_(std::exchange(variable, std::move(value))) {}
    ~VQK_ScopedValue() { variable_ = std::move(before_); }
    VQK_ScopedValue(const VQK_ScopedValue&) = delete;
    VQK_ScopedValue& operator=(const VQK_ScopedValue&) = delete;

private:
    T& variable_;
    T before_;
};

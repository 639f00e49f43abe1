// Shared objects of the library: a count inside the object and a pointer that keeps it.
//
// A counted object belongs to the thread that made it, so the count is a plain number. An object
// that was handed out is not changed any more: sharing replaces copying everywhere.
#pragma once

#include "rxapi11/sqm/pool.h"

#include <cstdint>
#include <utility>

class Counted : public PoolObject {
public:
    Counted() = default;
    Counted(const Counted&) {}
    Counted& operator=(const Counted&) { return *this; }
    virtual ~Counted() = default;

    int32_t references() const { return count; }

private:
    template <typename T>
    friend class Ref;
    mutable int32_t count = 0;
};

// Holds one reference to a counted object, or none.
template <typename T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    explicit Ref(T* object) : object(object) { take(); }
    Ref(const Ref& other) : object(other.object) { take(); }
    Ref(Ref&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template <typename U>
    Ref(const Ref<U>& other) : object(other.get()) {
        take();
    }
    ~Ref() { drop(); }

    Ref& operator=(Ref other) noexcept {
        std::swap(object, other.object);
        return *this;
    }

    T* get() const { return object; }
    T* operator->() const { return object; }
    T& operator*() const { return *object; }
    explicit operator bool() const { return object != nullptr; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.object == b.object; }

    // Gives the reference away as a bare pointer, which somebody has to turn back with `adopt`.
    T* release() { return std::exchange(object, nullptr); }
    static Ref adopt(T* object) {
        Ref ref;
        ref.object = object;
        return ref;
    }

private:
    void take() {
        if (object)
            static_cast<const Counted*>(object)->count++;
    }
    void drop() {
        if (object && --static_cast<const Counted*>(object)->count == 0)
            delete object;
    }

    T* object = nullptr;
};

template <typename T, typename... Args>
Ref<T> make_counted(Args&&... args) {
    return Ref<T>(new T(std::forward<Args>(args)...));
}

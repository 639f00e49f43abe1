// Reference counts that live in the object itself. An object starts with the count 0, each RC_Ptr
// holds one reference, and the last one to go deletes it. Any thread may count.
//
// 1. No reference is given back twice.
// 2. Nobody else deletes an object to which there are references.
#pragma once

#include <atomic>
#include <cassert>
#include <thread>
#include <type_traits>
#include <utility>

class RC_Base {
public:
    RC_Base() = default;
    RC_Base(const RC_Base&) {} // A copy starts its own count.
    RC_Base& operator=(const RC_Base&) { return *this; }
    virtual ~RC_Base() { assert(references_ == 0); }

    void AddRef() const { references_.fetch_add(1, std::memory_order_relaxed); }
    void Release() const {
        const int references = references_.fetch_sub(1, std::memory_order_acq_rel);
        assert(references > 0);
        if (references == 1)
            LastReferenceGone();
    }

protected:
    virtual void LastReferenceGone() const { delete this; }

private:
    mutable std::atomic<int> references_ = 0;
};

// Belongs to the thread that made it and is deleted only there: when another thread drops the last
// reference, the object travels home first. For everything that touches scripts or windows.
class RC_ThreadObject : public RC_Base {
protected:
    void LastReferenceGone() const override;

private:
    std::thread::id home_ = std::this_thread::get_id();
};

template <class T>
class RC_Ptr {
public:
    RC_Ptr() = default;
    RC_Ptr(std::nullptr_t) {}
    RC_Ptr(T* object) : object_(object) {
        if (object_)
            object_->AddRef();
    }
    RC_Ptr(const RC_Ptr& other) : RC_Ptr(other.object_) {}
    RC_Ptr(RC_Ptr&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <class Derived>
    requires std::is_convertible_v<Derived*, T*> RC_Ptr(const RC_Ptr<Derived>& other)
        : RC_Ptr(other.get()) {}
    RC_Ptr& operator=(RC_Ptr other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~RC_Ptr() {
        if (object_)
            object_->Release();
    }

    T* get() const { return object_; }
    T& operator*() const { return *object_; }
    T* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }
    friend bool operator==(const RC_Ptr& a, const RC_Ptr& b) { return a.object_ == b.object_; }

private:
    T* object_ = nullptr;
};

template <class T, class... Arguments>
RC_Ptr<T> RC_Make(Arguments&&... arguments) {
    return RC_Ptr<T>(new T(std::forward<Arguments>(arguments)...));
}

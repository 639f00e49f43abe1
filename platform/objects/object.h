// The root of everything that can be called by number, and of all interfaces (see interface.h).
#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/scoped_value.h"
#include "platform/objects/guid.h"
#include "platform/objects/status.h"
#include "platform/objects/value.h"

namespace platform {

enum class CallKind : uint8_t { method, get, set };

// One call by number, before and after.
struct ObjectCall {
    Guid interface = {}; // None: the object's first one.
    int32_t number = 0;
    CallKind kind = CallKind::method;
    std::vector<Value> arguments = {};

    HRESULT status = S_OK;
    std::string error = {};          // What went wrong, when the status says so.
    std::vector<Value> answers = {}; // The result, if the method has one, then its outputs.
};

// Objects are made with std::make_shared and die with their last reference, whichever process
// holds it.
class Object : public std::enable_shared_from_this<Object> {
public:
    virtual ~Object() = default;

    // Carries out a call by number. It does not throw.
    virtual void Invoke(ObjectCall& call) = 0;
    virtual std::vector<Guid> Interfaces() const { return {}; }
    // The object itself, also when this is a stand-in that passes calls on. Two references mean the
    // same object when their `Self` is the same.
    virtual ObjectRef Self() { return shared_from_this(); }

protected:
    // What the methods of an interface do that an object leaves out. Stand-ins pass the call on.
    virtual void CallByNumber(ObjectCall& call) { call.status = E_NOTIMPL; }

    template <auto function, typename... Arguments>
    auto Call(Arguments&&... arguments);
};

// A call to another process fails with RPC_E_TIMEOUT when that process has sent nothing at all for
// a minute. While one of these lives, its thread's calls have another limit.
class CallTimeLimit {
public:
    // For calls that wait for a person.
    static constexpr std::chrono::milliseconds none = std::chrono::hours(24 * 365);

    explicit CallTimeLimit(std::chrono::milliseconds limit);

    static std::chrono::milliseconds current();

private:
    const ScopedValue<std::chrono::milliseconds> limit_;
};

// Keeps a program that was started for others alive: whoever still needs it holds one. Objects that
// other processes refer to hold one on their own.
class ApplicationLock {
public:
    ApplicationLock();
    ~ApplicationLock();
    ApplicationLock(const ApplicationLock&) = delete;
    ApplicationLock& operator=(const ApplicationLock&) = delete;

    static int count();
    // `end` is called on this thread whenever the last lock is gone. When it answers that the
    // program ends now, no more objects are made for others: they get theirs from a new process.
    static void WhenUnused(std::function<bool()> end);
};

} // namespace platform

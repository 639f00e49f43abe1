// What a module exports that has classes of its own. The program finds it by the registry (see
// create.h), loads it and asks for the class:
//
//     HRESULT DllGetClassObject(const Guid& class_id, const ClassFactory** factory) {
//         static const ClassFactory lamps = MakeFactory<DeskLamp, ModuleLock>();
//         return AnswerClassObject(class_id == DeskLamp::class_id ? &lamps : nullptr, factory);
//     }
//     HRESULT DllCanUnloadNow() { return ModuleLock::count() == 0 ? S_OK : S_FALSE; }
//
// `DllRegisterServer` and `DllUnregisterServer` write and remove the registration.
#pragma once

#include <atomic>

#include "platform/objects/create.h"

extern "C" {

[[gnu::visibility("default")]] platform::HRESULT
DllGetClassObject(const platform::Guid& class_id, const platform::ClassFactory** factory);
[[gnu::visibility("default")]] platform::HRESULT DllCanUnloadNow();
[[gnu::visibility("default")]] platform::HRESULT DllRegisterServer();
[[gnu::visibility("default")]] platform::HRESULT DllUnregisterServer();

} // extern "C"

namespace platform {

// Counts what still needs a module. The class is hidden, so each module has a count of its own.
class [[gnu::visibility("hidden")]] ModuleLock {
public:
    ModuleLock() {
        count_++;
    }
    ~ModuleLock() {
        count_--;
    }
    ModuleLock(const ModuleLock&) = delete;
    ModuleLock& operator=(const ModuleLock&) = delete;

    static int count() {
        return count_;
    }

private:
    static inline std::atomic<int> count_ = 0;
};

inline HRESULT AnswerClassObject(const ClassFactory* found, const ClassFactory** factory) {
    if (!factory)
        return E_POINTER;
    *factory = found;
    return found ? S_OK : CLASS_E_CLASSNOTAVAILABLE;
}

} // namespace platform

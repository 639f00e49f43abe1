// What a module exports that has classes of its own. The program finds it by the registry (see
// create.h), loads it and asks for the class:
//
//     HRESULT DllGetClassObject(const Guid& class_id, const ClassFactory** factory) {
//         static const ClassFactory lamps = MakeFactory<DeskLamp>();
//         return AnswerClassObject(class_id == DeskLamp::class_id ? &lamps : nullptr, factory);
//     }
//     HRESULT DllCanUnloadNow() { return ApplicationLock::count() == 0 ? S_OK : S_FALSE; }
//
// `DllRegisterServer` and `DllUnregisterServer` write and remove the registration.
#pragma once

#include "platform/objects/create.h"
#include "platform/objects/threads.h"

extern "C" {

[[gnu::visibility("default")]] platform::HRESULT
DllGetClassObject(const platform::Guid& class_id, const platform::ClassFactory** factory);
[[gnu::visibility("default")]] platform::HRESULT DllCanUnloadNow();
[[gnu::visibility("default")]] platform::HRESULT DllRegisterServer();
[[gnu::visibility("default")]] platform::HRESULT DllUnregisterServer();

// This library defines it; every module that uses the library exports it.
[[gnu::visibility("default")]] void DllUseThreads(const platform::ThreadServices& services);

} // extern "C"

namespace platform {

inline HRESULT AnswerClassObject(const ClassFactory* found, const ClassFactory** factory) {
    if (!factory)
        return E_POINTER;
    *factory = found;
    return found ? S_OK : CLASS_E_CLASSNOTAVAILABLE;
}

} // namespace platform

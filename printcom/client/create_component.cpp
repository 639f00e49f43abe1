#include "printcom/client/create_component.h"

#include "platform/base/module.h"
#include "platform/objects/module_server.h"

using namespace platform;

HRESULT CreatePrintComponent(ObjectRef& component) {
    const HRESULT status = CreateObject(RXPC_component_class, component);
    if (Succeeded(status))
        return status;
    // It stays loaded: its objects may be anywhere.
    static Module* const module = [] {
        std::error_code error;
        return Module::Load("RxPrintCom.dll", error).release();
    }();
    void* const get_class = module ? module->Symbol("DllGetClassObject") : nullptr;
    const ClassFactory* factory = nullptr;
    if (get_class)
        reinterpret_cast<decltype(&DllGetClassObject)>(get_class)(RXPC_component_class, &factory);
    if (!factory)
        return status;
    component = (*factory)();
    return S_OK;
}

// What the module RxPrintCom offers to those who load it, and its place in the registry.

#include "platform/base/module.h"
#include "platform/base/registry.h"
#include "platform/objects/module_server.h"
#include "printcom/component.h"

using namespace platform;

namespace {

const std::string classes = "HKEY_CLASSES_ROOT\\";
const std::string any_version = "RXPC_PrintComponent.RXPC_PrintComponent";
const ClassEntry entry = {RXPC_component_class, "RXPC_PrintComponent Class", any_version + ".1"};

} // namespace

HRESULT DllGetClassObject(const Guid& class_id, const ClassFactory** factory) {
    static const ClassFactory components = MakeFactory<RXPC_PrintComponent, ModuleLock>();
    return AnswerClassObject(class_id == RXPC_component_class ? &components : nullptr, factory);
}

HRESULT DllCanUnloadNow() {
    return ModuleLock::count() == 0 ? S_OK : S_FALSE;
}

HRESULT DllRegisterServer() {
    const std::string module = GetModuleFileName(&entry);
    const std::string own = classes + "CLSID\\" + entry.id.ToString();
    const std::string library = classes + "TypeLib\\{CC09D895-51EF-11D2-BA2A-00A024BF101B}\\1.0";
    const struct {
        std::string key, name, text;
    } further[] = {
        {classes + any_version, "", entry.name},
        {classes + any_version + "\\CurVer", "", entry.prog_id},
        {own + "\\VersionIndependentProgID", "", any_version},
        {own + "\\Programmable", "", ""},
        {own + "\\InprocServer32", "ThreadingModel", "Apartment"},
        {library, "", "RendrixPrintComponent 1.0 Type Library"},
        {library + "\\409\\win32", "", module},
    };
    UnregisterServer(entry);
    std::error_code error;
    bool written = RegisterServer(entry, ServerKind::module, module, error);
    for (const auto& [key, name, text] : further)
        written = written && UserRegistry().Write(key, name, text, error);
    return written ? S_OK : E_FAIL;
}

// The type library stays registered.
HRESULT DllUnregisterServer() {
    UnregisterServer(entry);
    std::error_code error; // What is gone already needs no removing.
    UserRegistry().RemoveTree(classes + any_version, error);
    return S_OK;
}

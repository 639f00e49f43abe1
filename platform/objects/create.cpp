#include "platform/objects/create.h"

#include <map>
#include <mutex>

#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/base/registry.h"
#include "platform/base/temporary.h"
#include "platform/objects/class_table.h"
#include "platform/objects/connection.h"
#include "platform/objects/module_server.h"
#include "platform/objects/start_server.h"
#include "platform/objects/threads.h"

namespace platform {
namespace {

const std::string classes_root = "HKEY_CLASSES_ROOT\\";

std::string ClassKey(const Guid& class_id) {
    return classes_root + "CLSID\\" + class_id.ToString();
}

HRESULT CreateHere(const ClassFactory& factory, ObjectRef& object) {
    ObjectCall call;
    GuardCall(call, [&] { object = factory(); });
    return Succeeded(call.status) && !object ? E_FAIL : call.status;
}

// ---- From modules

// Modules stay loaded: their objects may be anywhere.
Module* LoadServerModule(const std::string& path) {
    static std::mutex mutex;
    static auto& modules = *new std::map<std::string, std::unique_ptr<Module>>;
    const std::lock_guard lock(mutex);
    std::unique_ptr<Module>& module = modules[path];
    if (!module) {
        std::error_code error;
        module = Module::Load(path, error);
    }
    return module.get();
}

HRESULT CreateFromModule(const std::string& path, const Guid& class_id, ObjectRef& object) {
    Module* module = LoadServerModule(path);
    void* get_class = module ? module->Symbol("DllGetClassObject") : nullptr;
    if (!get_class)
        return CO_E_SERVER_EXEC_FAILURE;
    const ClassFactory* factory = nullptr;
    const HRESULT status =
        reinterpret_cast<decltype(&DllGetClassObject)>(get_class)(class_id, &factory);
    return factory ? CreateHere(*factory, object) : Succeeded(status) ? E_FAIL : status;
}

// ---- From other processes

// REGDB_E_CLASSNOTREG when no running process offers the class.
HRESULT CreateFromRunning(const Guid& class_id, ObjectRef& object) {
    for (const RunningServer& server : FindRunningServers(class_id)) {
        const std::shared_ptr<Connection> connection = Connection::To(server.socket);
        if (!connection) {
            RemoveAbandonedServer(server);
            continue;
        }
        ObjectCall call;
        connection->CreateObject(class_id, call);
        // A server that is just ending, or has taken the class back, is none.
        if (call.status == RPC_E_SERVER_DIED || call.status == RPC_E_DISCONNECTED ||
            call.status == CLASS_E_CLASSNOTAVAILABLE)
            continue;
        if (Succeeded(call.status) && call.answers.size() == 1)
            if (const ObjectRef* answer = std::get_if<ObjectRef>(&call.answers[0]))
                object = *answer;
        return Succeeded(call.status) && !object ? E_FAIL : call.status;
    }
    return REGDB_E_CLASSNOTREG;
}

} // namespace

bool OleInitialize() {
    MakeThreadCallable();
    return PathIsDirectory(GetRuntimePath());
}

HRESULT CreateObject(const Guid& class_id, ObjectRef& object) {
    object = nullptr;
    const OfferedClass own = FindOfferedClass(class_id);
    if (own.factory && own.thread == std::this_thread::get_id())
        return CreateHere(own.factory, object);
    const std::string key = ClassKey(class_id);
    if (const auto module = ReadRegistryText(key + "\\InprocServer32", ""))
        return CreateFromModule(*module, class_id, object);

    const auto program = ReadRegistryText(key + "\\LocalServer32", "");
    HRESULT status = CreateFromRunning(class_id, object);
    // A server may end between its start and our call, because another client was its last one.
    for (int attempt = 0; attempt < 3 && status == REGDB_E_CLASSNOTREG && program; attempt++) {
        if (!StartServer(*program, class_id))
            return CO_E_SERVER_EXEC_FAILURE;
        status = CreateFromRunning(class_id, object);
    }
    return status == REGDB_E_CLASSNOTREG && program ? CO_E_SERVER_EXEC_FAILURE : status;
}

HRESULT CreateObject(std::string_view prog_id, ObjectRef& object) {
    object = nullptr;
    const Guid class_id = ClassFromProgID(prog_id);
    return class_id ? CreateObject(class_id, object) : REGDB_E_CLASSNOTREG;
}

HRESULT CreateObject(const Guid& class_id, const std::string& program, ObjectRef& object) {
    HRESULT status = CreateObject(class_id, object);
    // A server may end between its start and our call, because another client was its last one.
    for (int starts = 0; !Succeeded(status) && starts < 3 && StartServer(program, class_id);
         starts++)
        status = CreateObject(class_id, object);
    return status;
}

Guid ClassFromProgID(std::string_view prog_id) {
    if (prog_id.empty() || prog_id.find('\\') != std::string_view::npos)
        return {};
    std::string key = classes_root + std::string(prog_id);
    // A name without a version may only point to the newest version.
    const auto newest = ReadRegistryText(key + "\\CurVer", "");
    auto text = ReadRegistryText(key + "\\CLSID", "");
    if (!text && newest)
        text = ReadRegistryText(classes_root + *newest + "\\CLSID", "");
    return text ? Guid::Parse(*text).value_or(Guid()) : Guid();
}

bool RegisterServer(const ClassEntry& entry, ServerKind kind, std::string_view path,
                    std::error_code& error) {
    const std::string key = ClassKey(entry.id);
    const char* server = kind == ServerKind::module ? "\\InprocServer32" : "\\LocalServer32";
    std::vector<std::pair<std::string, std::string>> values = {{key, entry.name},
                                                               {key + server, std::string(path)}};
    if (!entry.prog_id.empty()) {
        values.push_back({key + "\\ProgID", entry.prog_id});
        values.push_back({classes_root + entry.prog_id, entry.name});
        values.push_back({classes_root + entry.prog_id + "\\CLSID", entry.id.ToString()});
    }
    for (const auto& [place, text] : values)
        if (!UserRegistry().Write(place, "", text, error))
            return false;
    return true;
}

void UnregisterServer(const ClassEntry& entry) {
    std::error_code error; // What is gone already needs no removing.
    UserRegistry().RemoveTree(ClassKey(entry.id), error);
    if (!entry.prog_id.empty()) // Or all classes would go.
        UserRegistry().RemoveTree(classes_root + entry.prog_id, error);
}

} // namespace platform

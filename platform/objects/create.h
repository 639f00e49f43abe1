// Making objects by the name of their class, and offering classes to others.
//
// A class is looked for in this order: among those that this thread offers itself, in its module,
// in the programs that run, the newest first, and at last in the program that is registered for it,
// which is started with "-Embedding".
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <system_error>
#include <thread>

#include "platform/objects/interface.h"

namespace platform {

// False when this user has no private folder for sockets. Then only the classes of this process and
// of modules can be used.
bool OleInitialize();

// REGDB_E_CLASSNOTREG when nobody has such a class; every other failure means that its server did
// not do it. The calling thread goes on serving calls meanwhile.
HRESULT CreateObject(const Guid& class_id, ObjectRef& object);
HRESULT CreateObject(std::string_view prog_id, ObjectRef& object);
// Where the registry knows no server that starts, it is this program.
HRESULT CreateObject(const Guid& class_id, const std::string& program, ObjectRef& object);

// The class of a name such as "Albumist.ABNewPhoto"; none when it is not registered.
Guid ClassFromProgID(std::string_view prog_id);

using ClassFactory = std::function<ObjectRef()>;

// The usual factory: each object locks the application as long as it lives.
template <class T, class Lock = ApplicationLock>
ClassFactory MakeFactory() {
    struct Locked final : T {
        Lock lock;
    };
    return [] { return std::make_shared<Locked>(); };
}

// Offers a class to all processes of this user as long as it lives. Objects are made on the thread
// that offers the class, and live there.
class ClassRegistration {
public:
    ClassRegistration(const Guid& class_id, ClassFactory factory);
    ~ClassRegistration();
    ClassRegistration(const ClassRegistration&) = delete;
    ClassRegistration& operator=(const ClassRegistration&) = delete;

    // False when other processes cannot reach it: no socket could be made.
    explicit operator bool() const { return !link_.empty(); }

private:
    uint64_t number_ = 0;
    std::string link_;
};

// ---- The registry's part, below HKEY_CLASSES_ROOT

struct ClassEntry {
    Guid id = {};
    std::string name = {};
    std::string prog_id = {};
};
enum class ServerKind { module, program };

bool RegisterServer(const ClassEntry& entry, ServerKind kind, std::string_view path,
                    std::error_code& error);
void UnregisterServer(const ClassEntry& entry);

} // namespace platform

#include "platform/objects/class_table.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <map>
#include <mutex>
#include <sys/socket.h>
#include <sys/stat.h>
#include <unistd.h>

#include "platform/base/path.h"
#include "platform/base/temporary.h"
#include "platform/objects/connection.h"
#include "platform/objects/threads.h"

namespace platform {
namespace {

// Takes in the others.
class Door final : public WatchedSocket {
public:
    using WatchedSocket::WatchedSocket;

    bool CanRead() override {
        const int socket = accept4(handle(), nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) {
            if (errno == EINVAL) // Closed for good.
                return false;
            if (errno != EAGAIN) // No more handles: others will come free.
                std::this_thread::sleep_for(std::chrono::milliseconds(20));
        } else if (IsOwnUser(socket)) {
            Connection::Accept(socket);
        } else {
            close(socket);
        }
        return true;
    }
};

struct ClassTable {
    struct Entry {
        Guid id;
        OfferedClass offered;
        std::string link;
    };
    std::mutex mutex;
    std::map<uint64_t, Entry> entries; // By the order of their registration.
    uint64_t last_number = 0;
    bool stopped = false;
    std::shared_ptr<Door> door;
    std::string socket; // The door's file.
};
ClassTable& Table() {
    static ClassTable& table = *new ClassTable;
    return table;
}

std::string Folder() {
    const std::string folder = SystemPath(GetRuntimePath()) + "/" + OnThisDisplay("objects") + "/";
    mkdir(folder.c_str(), 0700); // Inside a folder that nobody else can enter.
    return folder;
}

// Sorts by time.
std::string FreshName() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    char name[64];
    std::snprintf(name, sizeof name, "%016llx-%d",
                  static_cast<unsigned long long>(std::chrono::nanoseconds(now).count()), getpid());
    return name;
}

// Those whose link begins like this.
std::vector<RunningServer> ListServers(const std::string& start) {
    std::vector<RunningServer> servers;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), error)) {
        if (!entry.path().filename().string().starts_with(start))
            continue;
        const std::string socket = std::filesystem::read_symlink(entry.path(), error).string();
        if (!error) // It may have gone just now.
            servers.push_back({entry.path().string(), socket});
    }
    return servers;
}

bool OpenDoor(ClassTable& table) {
    if (table.door)
        return true;
    for (const RunningServer& server : ListServers("{"))
        RemoveAbandonedServer(server);
    const std::string socket = Folder() + FreshName();
    const int handle = ListenSocket(socket);
    if (handle < 0)
        return false;
    table.socket = socket;
    table.door = std::make_shared<Door>(handle);
    Watch(table.door);
    return true;
}

void CloseDoor(ClassTable& table) {
    if (!table.door)
        return;
    unlink(table.socket.c_str());
    shutdown(table.door->handle(), SHUT_RDWR);
    table.door = nullptr;
}

} // namespace

ClassRegistration::ClassRegistration(const Guid& class_id, ClassFactory factory) {
    MakeThreadCallable();
    ClassTable& table = Table();
    const std::lock_guard lock(table.mutex);
    number_ = ++table.last_number;
    ClassTable::Entry& entry = table.entries[number_];
    entry = {class_id, {std::move(factory), std::this_thread::get_id()}, {}};
    const std::string link = Folder() + class_id.ToString() + "." + FreshName();
    if (OpenDoor(table) && symlink(table.socket.c_str(), link.c_str()) == 0)
        entry.link = link_ = link;
}

ClassRegistration::~ClassRegistration() {
    ClassTable& table = Table();
    const std::lock_guard lock(table.mutex);
    if (!link_.empty())
        unlink(link_.c_str());
    table.entries.erase(number_);
    if (table.entries.empty())
        CloseDoor(table);
}

OfferedClass FindOfferedClass(const Guid& class_id) {
    ClassTable& table = Table();
    const std::lock_guard lock(table.mutex);
    if (table.stopped)
        return {};
    for (auto entry = table.entries.rbegin(); entry != table.entries.rend(); ++entry)
        if (entry->second.id == class_id)
            return entry->second.offered;
    return {};
}

void StopOfferingClasses() {
    ClassTable& table = Table();
    const std::lock_guard lock(table.mutex);
    table.stopped = true;
    for (const auto& [number, entry] : table.entries)
        unlink(entry.link.c_str());
}

std::vector<RunningServer> FindRunningServers(const Guid& class_id) {
    std::vector<RunningServer> servers = ListServers(class_id.ToString() + ".");
    std::sort(servers.begin(), servers.end(),
              [](const auto& a, const auto& b) { return a.link > b.link; });
    return servers;
}

void RemoveAbandonedServer(const RunningServer& server) {
    const int socket = ConnectSocket(server.socket);
    const int reason = errno;
    if (socket >= 0) {
        close(socket);
    } else if (reason == ECONNREFUSED || reason == ENOENT) {
        unlink(server.link.c_str());
        unlink(server.socket.c_str());
    }
}

} // namespace platform

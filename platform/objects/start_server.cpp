#include "platform/objects/start_server.h"

#include <atomic>
#include <chrono>
#include <csignal>
#include <memory>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

#include "platform/base/lock.h"
#include "platform/base/path.h"
#include "platform/objects/class_table.h"
#include "platform/objects/threads.h"

extern char** environ;

namespace platform {
namespace {

constexpr auto patience = std::chrono::minutes(2); // The album program reads its artwork first.
constexpr auto pause = std::chrono::milliseconds(5);

// A program in a session of its own: it outlives the one that needed it first.
class StartedProgram {
public:
    explicit StartedProgram(const std::string& path) {
        std::string program = path;
        std::string embedding = "-Embedding";
        char* arguments[] = {program.data(), embedding.data(), nullptr};
        posix_spawnattr_t attributes;
        posix_spawnattr_init(&attributes);
        sigset_t none;
        sigemptyset(&none);
        posix_spawnattr_setsigmask(&attributes, &none);
        posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSID);
        pid_t process = 0;
        if (posix_spawn(&process, path.c_str(), nullptr, &attributes, arguments, environ) == 0) {
            *ended_ = false;
            std::thread([process, ended = ended_] {
                waitpid(process, nullptr, 0);
                *ended = true;
            }).detach();
        }
        posix_spawnattr_destroy(&attributes);
    }
    bool ended() const { return *ended_; }

private:
    std::shared_ptr<std::atomic<bool>> ended_ = std::make_shared<std::atomic<bool>>(true);
};

bool IsOffered(const Guid& class_id) {
    for (const RunningServer& server : FindRunningServers(class_id)) {
        RemoveAbandonedServer(server);
        if (access(server.link.c_str(), F_OK) == 0)
            return true;
    }
    return false;
}

std::string PathOf(std::string_view program) {
    if (program.starts_with('"'))
        program = program.substr(1, program.find('"', 1) - 1);
    return SystemPath(program);
}

} // namespace

bool StartServer(const std::string& program, const Guid& class_id) {
    const std::string path = PathOf(program);
    if (path.empty())
        return false;
    bool ready = false;
    DoAside([&] {
        NamedMutex starting("start-" + class_id.ToString());
        const auto end = std::chrono::steady_clock::now() + patience;
        if (!starting.LockWithin(patience))
            return;
        ready = IsOffered(class_id);
        if (!ready) {
            const StartedProgram started(path);
            while (!(ready = IsOffered(class_id)) && !started.ended() &&
                   std::chrono::steady_clock::now() < end)
                std::this_thread::sleep_for(pause);
        }
        starting.Unlock();
    });
    return ready;
}

} // namespace platform

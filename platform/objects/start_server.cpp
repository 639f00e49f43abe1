#include "platform/objects/start_server.h"

#include <atomic>
#include <chrono>
#include <memory>
#include <thread>
#include <unistd.h>

#include "platform/base/lock.h"
#include "platform/base/path.h"
#include "platform/base/process.h"
#include "platform/base/temporary.h"
#include "platform/objects/class_table.h"
#include "platform/objects/threads.h"

namespace platform {
namespace {

constexpr auto patience = std::chrono::minutes(2); // The album program reads its artwork first.
constexpr auto pause = std::chrono::milliseconds(5);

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
    const auto ready = std::make_shared<std::atomic<bool>>(false);
    const auto start = [ready, path, class_id] {
        NamedMutex starting("start-" + class_id.ToString());
        const auto end = std::chrono::steady_clock::now() + patience;
        if (!starting.LockWithin(patience))
            return;
        *ready = IsOffered(class_id);
        if (!*ready) {
            std::error_code error;
            // Left to itself it might find another folder, and would be looked for in vain.
            const std::string folder = GetRuntimePath();
            const Process server =
                Process::Start({path, "-Embedding"}, error,
                               {"ALBUMIST_RUNTIME_DIR=" + DisplayPath(PathRemoveFileSpec(folder))});
            while (server && !(*ready = IsOffered(class_id)) && !server.WaitWithin(pause) &&
                   std::chrono::steady_clock::now() < end) {
            }
        }
        starting.Unlock();
    };
    return DoAside(start) && *ready;
}

} // namespace platform

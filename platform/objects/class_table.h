// Which classes are on offer: those of this process, and where to reach those of the others.
//
// A process that offers classes listens at one socket in the user's run-time folder, in a folder
// for the display that it runs on. Beside it lies
// a link for each class, named after the class and the time, so whoever looks for a class lists the
// folder and tries the newest first. What a dead process left behind is removed by the next one
// that offers or needs a class.
#pragma once

#include <string>
#include <thread>
#include <vector>

#include "platform/objects/create.h"

namespace platform {

struct OfferedClass {
    ClassFactory factory; // None when this process does not offer the class.
    std::thread::id thread;
};
OfferedClass FindOfferedClass(const Guid& class_id);
void StopOfferingClasses(); // For good: the process is about to end.

struct RunningServer {
    std::string link;
    std::string socket;
};
std::vector<RunningServer> FindRunningServers(const Guid& class_id); // The newest first.
void RemoveAbandonedServer(const RunningServer& server);

} // namespace platform

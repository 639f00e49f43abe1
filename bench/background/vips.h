// The competitor in making small pictures of many photos.
#pragma once

#include "albumist/gob/render/services.h"
#include "platform/base/process.h"

// As many processes as the worker has threads, which write their pixels as they are.
inline bool ShrinkWithVips(const std::vector<std::string>& photos, int side) {
    const auto count = static_cast<size_t>(BGD_RenderThreads());
    std::vector<std::vector<std::string>> commands(
        count, {"vipsthumbnail", "--size", std::to_string(side), "-o", "%s.v"});
    for (size_t i = 0; i < photos.size(); i++)
        commands[i % count].push_back(photos[i]);
    std::vector<platform::Process> processes;
    std::error_code error;
    for (const auto& command : commands)
        processes.push_back(platform::Process::Start(command, error));
    return std::ranges::all_of(processes, [](const platform::Process& process) {
        return process && process.WaitWithin(std::chrono::minutes(5)) == 0;
    });
}

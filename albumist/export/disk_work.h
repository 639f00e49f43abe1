// What an export does in its folder is done on threads that can be left behind, because a disk may
// stop answering. It is done in the order in which it was given. So what an export that nobody
// waits for any more still has to do there is over before a later one begins.
//
// These functions are for the program's thread. A folder may end in a backslash.
#pragma once

#include <functional>
#include <future>
#include <string>

// The work must own all that it uses. Its end comes after that of all that was given for this
// folder before.
std::shared_future<void> EW_StartDiskWork(const std::string& folder, std::function<void()> work);
// Waits for the work that it starts, after a second under a dialog. False when the person does not
// want to: then the work goes on, and nobody hears of it.
bool EW_AwaitDiskWork(const std::string& folder, std::function<void()> work);
// The same for a question that need not wait for what was given before.
bool EW_AskDisk(const std::string& folder, const std::function<void()>& question);

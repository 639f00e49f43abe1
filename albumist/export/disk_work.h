// What an export does in its folder is done on threads that can be left behind, because a disk may
// stop answering. It is done in the order in which it was given. So what an export that nobody
// waits for any more still has to do there is over before a later one begins.
//
// Both functions are for the program's thread.
#pragma once

#include <functional>
#include <future>
#include <string>

// The work must own all that it uses.
void EW_StartDiskWork(const std::string& folder, std::function<void()> work);
// Comes when all is done that was given for this folder so far. None when there was nothing.
std::shared_future<void> EW_EndOfDiskWork(const std::string& folder);

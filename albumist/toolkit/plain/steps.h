// Work that cannot leave the program's thread, because it needs the scripts, is cut into short
// steps. When they take long, a progress dialog comes up, under which the person can change nothing
// but can cancel. The windows then answer between two steps, and while a step waits for another
// process or for work that it does aside. Without the dialog they are still painted in such waits.
#pragma once

#include <functional>
#include <future>
#include <string>

// Calls `step` with 0 to `count` - 1. False when a step answers false or the person cancels. What a
// step throws is passed on.
bool DLG_RunSteps(const std::string& title, const std::string& text, int count,
                  const std::function<bool(int)>& step);

// Waits for work of another thread, after a second under a dialog. False when the person cancels
// that, or the steps that wait for it; then the work goes on, and nobody waits for it.
bool DLG_WaitFor(std::shared_future<void> work, const std::string& title, const std::string& text);

// What an export has changed in its folder, so that it can be taken back. A cancelled export leaves
// that to a thread of the disk (disk_work.h).
#pragma once

#include <atomic>
#include <string>
#include <utility>
#include <vector>

#include "platform/base/file.h"
#include "platform/base/set_aside.h"

struct EW_Traces {
    std::vector<std::string> created_folders; // The deepest last.
    std::vector<std::string> subfolders;      // They go when nothing is left in them.
    // Whoever comes later may have put another file in the place of one of these.
    std::vector<std::pair<std::string, platform::FileIdentity>> files;
    platform::SetAside earlier;        // The export that was there before.
    std::atomic<bool> is_left = false; // Nobody waits for this export any more.

    // Answers where files of the earlier export lie that could not be put back.
    std::vector<std::string> TakeBack();
};

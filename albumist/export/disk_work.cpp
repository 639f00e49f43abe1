#include "albumist/export/disk_work.h"

#include <map>
#include <utility>

#include "platform/base/path.h"
#include "platform/base/patience.h"

namespace {

std::shared_future<void>& LatestEnd(const std::string& folder) {
    static std::map<std::string, std::shared_future<void>> ends;
    return ends[folder];
}

} // namespace

void EW_StartDiskWork(const std::string& folder, std::function<void()> work) {
    std::shared_future<void>& end = LatestEnd(folder);
    // Named for one file that nobody has. Else the person's photos in the folder, which the album
    // asks about, would count as silent with it.
    const std::string name = platform::PathAppend(folder, ".albumist-export");
    // The end keeps this function, which therefore keeps nothing.
    end = platform::StartDiskWork(name, [before = end, work = std::move(work)]() mutable {
              if (before.valid())
                  std::exchange(before, {}).wait();
              std::exchange(work, nullptr)();
          }).share();
}

std::shared_future<void> EW_EndOfDiskWork(const std::string& folder) {
    return LatestEnd(folder);
}

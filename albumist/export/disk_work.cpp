#include "albumist/export/disk_work.h"

#include <map>
#include <utility>

#include "albumist/document/album_shell.h"
#include "albumist/export/folder.h"
#include "albumist/export/texts.h"
#include "albumist/language/export.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/dialogs/resource_module.h"

namespace {

// A file that nobody has. Under the folder's name the person's photos in it, which the album asks
// about, would count as silent with it.
std::string NameOfWork(const std::string& folder) {
    return platform::PathAppend(folder, ".albumist-export");
}

bool WaitFor(std::shared_future<void> work, std::string folder) {
    if (folder.ends_with('\\'))
        folder.pop_back();
    return GetAlbumShell().WaitFor(
        std::move(work), platform::LoadText(IDS_EXPORT_TITLE),
        EW_Text(IDS_EXPORT_SLOW_DISK, platform::DisplayPath(platform::PathStripPath(folder))));
}

} // namespace

std::shared_future<void> EW_StartDiskWork(const std::string& folder, std::function<void()> work) {
    static std::map<std::string, std::shared_future<void>> ends;
    std::shared_future<void>& end = ends[EW_WithBackslash(folder)];
    // The end keeps this function, which therefore keeps nothing.
    end = platform::StartDiskWork(NameOfWork(folder), [before = end,
                                                       work = std::move(work)]() mutable {
              if (before.valid())
                  std::exchange(before, {}).wait();
              std::exchange(work, nullptr)();
          }).share();
    return end;
}

bool EW_AwaitDiskWork(const std::string& folder, std::function<void()> work) {
    return WaitFor(EW_StartDiskWork(folder, std::move(work)), folder);
}

bool EW_AskDisk(const std::string& folder, const std::function<void()>& question) {
    return WaitFor(platform::StartDiskWork(NameOfWork(folder), question), folder);
}

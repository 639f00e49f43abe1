#include "albumist/export/disk_work.h"

#include <map>
#include <utility>

#include "albumist/document/album_shell.h"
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

std::shared_future<void>& LatestEnd(const std::string& folder) {
    static std::map<std::string, std::shared_future<void>> ends;
    return ends[folder];
}

} // namespace

void EW_StartDiskWork(const std::string& folder, std::function<void()> work) {
    std::shared_future<void>& end = LatestEnd(folder);
    // The end keeps this function, which therefore keeps nothing.
    end = platform::StartDiskWork(NameOfWork(folder), [before = end,
                                                       work = std::move(work)]() mutable {
              if (before.valid())
                  std::exchange(before, {}).wait();
              std::exchange(work, nullptr)();
          }).share();
}

std::shared_future<void> EW_EndOfDiskWork(const std::string& folder) {
    return LatestEnd(folder);
}

bool EW_AwaitDiskWork(const std::string& folder, std::function<void()> work) {
    EW_StartDiskWork(folder, std::move(work));
    return EW_AskDisk(folder, [end = EW_EndOfDiskWork(folder)] { end.get(); });
}

bool EW_AskDisk(const std::string& folder, const std::function<void()>& question) {
    std::string name = folder;
    if (name.ends_with('\\'))
        name.pop_back();
    return GetAlbumShell().RunOnDisk(
        NameOfWork(folder), platform::LoadText(IDS_EXPORT_TITLE),
        EW_Text(IDS_EXPORT_SLOW_DISK, platform::DisplayPath(platform::PathStripPath(name))),
        question);
}

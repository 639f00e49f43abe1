#include "albumist/toolkit/plain/slow_disk.h"

#include "albumist/foundation/text.h"
#include "albumist/language/toolkit.h"
#include "albumist/toolkit/plain/steps.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

bool DLG_RunOnDisk(const std::string& path, const std::string& title, const std::string& text,
                   const std::function<void()>& work) {
    return DLG_WaitFor(StartDiskWork(path, work), title, text);
}

bool DLG_AskDisk(const std::string& folder, const std::function<void()>& question) {
    const auto ask = [question, patience = GetDiskPatience()] {
        SetDiskPatience(patience);
        question();
    };
    const std::string name = DisplayPath(PathIsRoot(folder) ? folder : PathStripPath(folder));
    // What is asked in there has names of its own.
    return DLG_RunOnDisk({}, LoadText(IDS_SLOW_DISK_TITLE),
                         UT_SubstituteParams(LoadText(IDS_SLOW_DISK_TEXT), name), ask);
}

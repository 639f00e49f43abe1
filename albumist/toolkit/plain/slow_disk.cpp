#include "albumist/toolkit/plain/slow_disk.h"

#include "albumist/foundation/text.h"
#include "albumist/language/toolkit.h"
#include "albumist/toolkit/plain/steps.h"
#include "platform/base/path.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/special_folder.h"

using namespace platform;

bool DLG_AskDisk(const std::string& folder, const std::function<void()>& question) {
    const auto ask = [question, patience = GetDiskPatience()] {
        SetDiskPatience(patience);
        question();
    };
    // The computer's own disk answers, but a list of its folders also tells what lies in them.
    const std::string home = GetHomeFolder();
    const std::string& place = PathIsRoot(folder) && IsSilent(home) ? home : folder;
    const std::string name = DisplayPath(PathIsRoot(place) ? place : PathStripPath(place));
    // What is asked in there has names of its own.
    return DLG_WaitFor(StartDiskWork({}, ask), LoadText(IDS_SLOW_DISK_TITLE),
                       UT_SubstituteParams(LoadText(IDS_SLOW_DISK_TEXT), name));
}

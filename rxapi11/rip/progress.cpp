#include "rxapi11/rip/progress.h"

#include <algorithm>
#include <utility>

namespace {

struct Progress {
    rip_progress callback = nullptr;
};

} // namespace

rip_progress rip_set_progress(Core& core, rip_progress callback) {
    return std::exchange(core.state<Progress>().callback, callback);
}

bool rip_reports_progress(Core& core) {
    return core.state<Progress>().callback != nullptr;
}

bool rip_report_progress(Core& core, int percent, const char* text) {
    const rip_progress callback = core.state<Progress>().callback;
    if (callback && !callback(std::clamp(percent, 0, 100), text))
        return error_issue(core, 100001);
    return true;
}

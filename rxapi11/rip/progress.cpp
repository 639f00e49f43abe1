#include "rxapi11/rip/progress.h"

#include <algorithm>

namespace {

struct Progress {
    rip_progress callback = nullptr;
};

} // namespace

void rip_set_progress(Core& core, rip_progress callback) {
    core.state<Progress>().callback = callback;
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

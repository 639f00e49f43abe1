#include "rxapi11/rip/progress.h"

#include <algorithm>
#include <ctime>

namespace {

// Clients can count on 50, which leaves time for the step that is under way.
constexpr int64_t milliseconds_between_questions = 20;

// This clock moves in steps of a few milliseconds and costs next to nothing.
int64_t milliseconds_now() {
    timespec time;
    clock_gettime(CLOCK_MONOTONIC_COARSE, &time);
    return int64_t(time.tv_sec) * 1000 + time.tv_nsec / 1000000;
}

struct Progress {
    rip_progress callback = nullptr;
    int percent = 0;
    std::string text;
    int64_t next_question = 0;

    void wait() { next_question = milliseconds_now() + milliseconds_between_questions; }

    bool ask(Core& core, const char* page) {
        wait(); // first, since the callback may call the library
        if (!callback(percent, page))
            core.refused = true;
        return !core.refused;
    }
};

bool ask_when_due(Core& core) {
    Progress& progress = core.state<Progress>();
    return milliseconds_now() < progress.next_question || progress.ask(core, progress.text.c_str());
}

} // namespace

void rip_set_progress(Core& core, rip_progress callback) {
    Progress& progress = core.state<Progress>();
    progress.callback = callback;
    progress.wait();
    core.client_goes_on = callback ? ask_when_due : nullptr;
}

void rip_start_progress(Core& core, const std::string& text) {
    Progress& progress = core.state<Progress>();
    progress.percent = 0;
    progress.text = text;
}

bool rip_reports_progress(Core& core) {
    return core.state<Progress>().callback != nullptr;
}

bool rip_report_progress(Core& core, int percent, const char* text) {
    Progress& progress = core.state<Progress>();
    progress.percent = std::clamp(percent, 0, 100);
    return !progress.callback || progress.ask(core, text) || error_issue(core, error_refused);
}

#include "rxapi11/general/status.h"

#include "platform/base/text.h"

#include <algorithm>
#include <ctime>

namespace {

constexpr size_t most_callbacks = 64;
constexpr size_t room = 4096;
constexpr size_t least_room = 128; // with less left, no further module is asked

struct Status {
    std::vector<status_callback> callbacks;
    std::string text;
    time_t built = 0;
    int detail = 0;
    bool outdated = true;
};

} // namespace

bool st_add_status_callback(Core& core, status_callback callback) {
    Status& status = core.state<Status>();
    if (status.callbacks.size() == most_callbacks)
        return error_issue(core, 904003);
    status.callbacks.push_back(callback);
    return true;
}

bool st_remove_status_callback(Core& core, status_callback callback) {
    Status& status = core.state<Status>();
    auto found = std::ranges::find(status.callbacks, callback);
    if (found == status.callbacks.end())
        return error_issue(core, 901005, reinterpret_cast<size_t>(callback));
    status.callbacks.erase(found);
    status.outdated = true;
    return true;
}

const char* st_status_text(Core& core, int detail) {
    Status& status = core.state<Status>();
    time_t now = std::time(nullptr);
    if (!status.outdated && now <= status.built && detail == status.detail)
        return status.text.c_str();

    std::string text;
    for (status_callback callback : status.callbacks) {
        if (text.size() + least_room >= room)
            break;
        callback(core, detail, text);
    }
    status.text = platform::CutText(text, room);
    status.built = now;
    status.detail = detail;
    status.outdated = false;
    return status.text.c_str();
}

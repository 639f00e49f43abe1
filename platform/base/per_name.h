// Things that a process has once for each name, such as the registry for each settings folder. A
// program only ever asks for one name; its tests give each case folders of its own.
#pragma once

#include <map>
#include <mutex>
#include <string>

namespace platform {

template <class Thing>
class PerName {
public:
    // The thing of this name. The first time it is made from what `make` answers.
    template <class Make>
    Thing& Get(const std::string& name, Make make) {
        const std::lock_guard lock(mutex_);
        const auto found = things_.find(name);
        return (found != things_.end() ? found : things_.try_emplace(name, make()).first)->second;
    }

private:
    std::mutex mutex_;
    std::map<std::string, Thing> things_;
};

} // namespace platform

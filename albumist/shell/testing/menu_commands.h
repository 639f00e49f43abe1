// For tests that go through a menu.
#pragma once

#include <algorithm>
#include <iterator>

#include "platform/base/resource_records.h"

// The items that give a command, at any depth.
inline std::vector<platform::MenuItem> CommandsIn(const std::vector<platform::MenuItem>& menu) {
    std::vector<platform::MenuItem> commands;
    for (const platform::MenuItem& item : menu) {
        std::ranges::move(CommandsIn(item.items), std::back_inserter(commands));
        if (item.id != 0)
            commands.push_back(item);
    }
    return commands;
}

// Where something is in the desktop's tree: the names on the way to it, from the desktop down. The
// empty list is the desktop itself. A list can also be relative to any folder.
//
// The name of a folder ends in a backslash, so lists can be put in order without a look at the
// disk.
#pragma once

#include <string>
#include <vector>

namespace platform {

using ItemIdList = std::vector<std::string>;

inline ItemIdList ILCombine(ItemIdList folder, const ItemIdList& more) {
    folder.insert(folder.end(), more.begin(), more.end());
    return folder;
}

} // namespace platform

// Lists of names for clients: the names go into the client's places of 32 bytes, as far as they
// reach, and `count` becomes the number of names; without places they are only counted.
#pragma once

#include "platform/base/text.h"
#include "rxapi11/rxapi11.h"

#include <algorithm>
#include <span>
#include <string>

inline void fill_names(std::span<const std::string> names, int* count, RX_Name* places) {
    size_t room = places ? size_t(std::max(*count, 0)) : names.size();
    *count = int(std::min(names.size(), room));
    for (size_t i = 0; places && i < size_t(*count); i++)
        platform::CopyText(places[i], names[i]);
}

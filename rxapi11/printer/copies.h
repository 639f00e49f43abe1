// Counts the pages of a printer that makes copies by having a page rendered again.
#pragma once

#include "rxapi11/pri/parameters.h"

#include <algorithm>
#include <cmath>

class page_copies {
public:
    explicit page_copies(Core& core) {
        const double asked = std::floor(pri_number_param(core, "num_copies", 1) + 0.5);
        wanted = left = asked >= 1 ? int32_t(std::min<double>(asked, INT32_MAX)) : 1;
    }

    // Answers whether the same page is to come again.
    bool end_page() {
        ended++;
        if (--left > 0)
            return true;
        left = wanted;
        return false;
    }
    void give_up_page() { left = wanted; }
    int pages_ended() const { return ended; }

private:
    int32_t wanted;
    int32_t left;
    int ended = 0;
};

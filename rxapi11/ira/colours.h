// The colours of pictures on their way to the page.
#pragma once

#include "rxapi11/csc/map.h"

#include <span>

// What is known of a picture's colours: a map from them, or the number of a standard space.
struct img_given_colours {
    Ref<csc_map> map;
    int32_t space = csc_none;
};

class img_page_colours {
public:
    // Pages have their colours from the time on when they are drawn. `inks` tells that pixels are
    // the amounts of four inks and have no opacity. Colours of which nothing is known are RGB.
    bool prepare(Core& core, bool inks, const img_given_colours& from);
    bool convert(Core& core, std::span<uint32_t> pixels) const;

private:
    bool fold_inks = false; // to red, green and blue before anything else
    bool map_inks = false;
    Ref<csc_map> map; // none when the colours are right already
};

// Pictures whose samples lie packed in memory: a client's own, or those that a script gives.
#pragma once

#include "rxapi11/ira/colours.h"
#include "rxapi11/ira/pixels.h"
#include "rxapi11/ira/source.h"

class img_raw_rows : public Counted {
public:
    // The bytes of a row, which stay valid until the next one is asked for. Empty with an error
    // pending.
    virtual const uint8_t* row(int32_t number) = 0;
    virtual void release_cache() {}
};

// `info` describes the picture completely. Four colours are inks.
Ref<img_source> img_new_raw_source(Core& core, const img_info& info, const img_layout& layout,
                                   const img_given_colours& colours, Ref<img_raw_rows> rows);

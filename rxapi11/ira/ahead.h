// Pictures that are decoded before the page comes to them.
//
// Decoding its photos is most of the work of a printed page, and all of them are known before its
// first row is drawn. So threads of the library's own decode them side by side, while the page is
// drawn from the top down. What becomes of the decoded rows is done on the thread of the page, as
// ever. It also decodes whatever cannot be had ahead, and finds out itself what is wrong with that.
#pragma once

#include "rxapi11/ira/picture.h"

// What the pictures that are decoded ahead for one thread may take together, in bytes.
inline constexpr int64_t img_ahead_budget = int64_t(256) << 20;

class img_ahead_decoder : public img_decoder {
public:
    // Waits until it is known what is decoded. False when nothing can be had ahead.
    virtual bool is_ready() = 0;
};

// Nothing when the picture is as well decoded by whoever reads it.
std::unique_ptr<img_ahead_decoder> img_decode_ahead(Core& core, Ref<const img_picture> picture,
                                                    const img_need& need);

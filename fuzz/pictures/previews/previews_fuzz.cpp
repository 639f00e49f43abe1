// The small JPEG pictures that lie beside artwork, also beside a person's own.
#include "albumist/foundation/picture.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const IM_JpegImage image({data, size});
    // Larger ones only take longer.
    if (image.width() > 2000 || image.height() > 2000)
        return 0;
    image.Decode(size % 2);
    image.DecodeBitmap();
    return 0;
}

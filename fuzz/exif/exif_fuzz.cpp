// Feeds bytes to the reader of a photo's Exif data, whose texts must keep to their lengths.
#include <cstdlib>

#include "albumist/gob/render/exif.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const PZ_ExifRecord exif = PZ_ParseExif({data, size});
    for (const std::string* text : {&exif.maker, &exif.model, &exif.maker_note, &exif.user_comment})
        if (text->size() > 63 || text->find('\0') != std::string::npos)
            std::abort();
    if (exif.exif_version.size() > 4)
        std::abort();
    return 0;
}

#include "fuzz/pictures/picture_fuzz.h"
#include "rxapi11/formats/formats.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzz_picture({"tiff", tiff_recognises, tiff_read_header}, data, size);
}

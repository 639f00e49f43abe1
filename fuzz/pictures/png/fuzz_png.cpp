#include "fuzz/pictures/picture_fuzz.h"
#include "rxapi11/png/png.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzz_picture({"png", png_recognises, png_read_header}, data, size);
}

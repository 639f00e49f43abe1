#include "fuzz/pictures/picture_fuzz.h"
#include "rxapi11/jpeg/jpeg.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzz_picture({"jpeg", jpeg_recognises, jpeg_read_header}, data, size);
}

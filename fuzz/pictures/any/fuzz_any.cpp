// What happens before a format is known: a photo of any kind, or of one that is refused by name.
#include "fuzz/pictures/picture_fuzz.h"
#include "rxapi11/formats/open.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    return fuzz_picture({data, size},
                        [](Core& core, const std::string& name) { return img_open(core, name); });
}

// Feeds bytes to the reader of shortcut files.
#include <cstdint>

#include "platform/shell/shortcut.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    platform::ReadShortcut({reinterpret_cast<const char*>(data), size});
    return 0;
}

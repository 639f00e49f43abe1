// Feeds bytes to the reader of messages between processes. What it accepts must come back the same
// after it was written again.
#include <cstdlib>

#include "platform/objects/wire.h"

using namespace platform;

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const std::string_view bytes(reinterpret_cast<const char*>(data), size);
    if (const auto message = DecodeMessage(bytes))
        if (EncodeMessage(*message).substr(4) != bytes)
            std::abort();
    return 0;
}

// Reads any bytes as Rich Text Format, as they come from the clipboard and from albums. What was
// read has to survive being written and read again.
#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "platform/controls/rtf.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    using namespace platform;
    const auto text = ReadRtf({reinterpret_cast<const char*>(data), size});
    if (!text)
        return 0;
    const std::string written = WriteRtf(*text);
    const auto again = ReadRtf(written);
    if (!again || *again != *text || WriteRtf(*again) != written ||
        ReadRtf(WriteRtf(*text, true)) != text)
        std::abort();
    return 0;
}

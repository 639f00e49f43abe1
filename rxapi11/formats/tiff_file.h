// The TIFF library over the streams and errors of this one.
#pragma once

#include "rxapi11/general/stream.h"

#include <string>
#include <tiffio.h>
#include <utility>

// The first bytes of a TIFF file say where everything else lies, so there is room for a mark behind
// them.
inline constexpr std::string_view fpx_mark = "FlashPix";

class tiff_file {
public:
    // "r" reads, "w" writes. The stream has to stay until this object is gone.
    tiff_file(stream& file, const char* mode);
    ~tiff_file() { close(); }
    tiff_file(const tiff_file&) = delete;

    void close() {
        if (tiff)
            TIFFClose(std::exchange(tiff, nullptr));
    }

    // A number of the first directory, or the format's usual value.
    template <typename T>
    T get(uint32_t tag, T otherwise) const {
        T value{};
        return TIFFGetFieldDefaulted(tiff, tag, &value) ? value : otherwise;
    }

    TIFF* tiff = nullptr; // nullptr when the file cannot be used
    std::string error;    // the first thing that went wrong

private:
    static int report(TIFF*, void* owner, const char* part, const char* format, va_list arguments);
    static int ignore(TIFF*, void*, const char*, const char*, va_list) { return 1; }
};

#include "rxapi11/formats/tiff_file.h"

#include "rxapi11/ira/picture.h"

#include <cstdio>
#include <memory>

namespace {

stream& file_of(thandle_t handle) {
    return *static_cast<stream*>(handle);
}

tmsize_t read_stream(thandle_t handle, void* buffer, tmsize_t size) {
    return tmsize_t(file_of(handle).read(buffer, size_t(size)));
}
tmsize_t write_stream(thandle_t handle, void* buffer, tmsize_t size) {
    return tmsize_t(file_of(handle).write(buffer, size_t(size)));
}
toff_t seek_stream(thandle_t handle, toff_t offset, int whence) {
    stream& file = file_of(handle);
    return file.seek(int64_t(offset), whence) ? toff_t(file.tell()) : toff_t(-1);
}
toff_t size_stream(thandle_t handle) {
    stream& file = file_of(handle);
    const int64_t here = file.tell();
    file.seek(0, 2);
    const int64_t end = file.tell();
    file.seek(here, 0);
    return toff_t(end);
}
int close_stream(thandle_t) {
    return 0;
}

} // namespace

tiff_file::tiff_file(stream& file, const char* mode) {
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(
        TIFFOpenOptionsAlloc(), TIFFOpenOptionsFree);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), img_most_memory);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), report, this);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), ignore, nullptr);
    // "m" because a stream cannot be mapped into memory.
    const std::string modes = std::string(mode) + "m";
    tiff =
        TIFFClientOpenExt("picture", modes.c_str(), &file, read_stream, write_stream, seek_stream,
                          close_stream, size_stream, nullptr, nullptr, options.get());
}

int tiff_file::report(TIFF*, void* owner, const char*, const char* format, va_list arguments) {
    auto& error = static_cast<tiff_file*>(owner)->error;
    char text[200];
    if (error.empty() && std::vsnprintf(text, sizeof(text), format, arguments) > 0)
        error = text;
    return 1;
}

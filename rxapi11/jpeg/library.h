// The JPEG library over the streams and errors of this one.
#pragma once

#include "rxapi11/general/c_library.h"
#include "rxapi11/general/stream.h"

#include <cstdio> // the next header needs it
#include <jpeglib.h>

class jpeg_errors : public jpeg_error_mgr, public c_library_errors {
public:
    jpeg_errors();
    // What the library has to say about the last failure.
    const char* text() const { return message; }

private:
    static void leave(j_common_ptr jpeg);
    static void ignore(j_common_ptr) {}
    static void ignore_warning(j_common_ptr, int) {}

    char message[JMSG_LENGTH_MAX];
};

// Reads a file for the library. A file that ends too early ends its picture there; one that cannot
// be read to its end has none.
class jpeg_input : public jpeg_source_mgr {
public:
    jpeg_input(Core& core, std::unique_ptr<stream> file);

private:
    static void begin(j_decompress_ptr) {}
    static boolean fill(j_decompress_ptr jpeg);
    static void skip(j_decompress_ptr jpeg, long count);
    static void end(j_decompress_ptr) {}

    Core& core;
    std::unique_ptr<stream> file;
    uint8_t buffer[16384];
};

class jpeg_output : public jpeg_destination_mgr {
public:
    explicit jpeg_output(stream& file);
    bool complete = true;

private:
    static void begin(j_compress_ptr jpeg);
    static boolean empty(j_compress_ptr jpeg);
    static void end(j_compress_ptr jpeg);
    void write(size_t count);

    stream& file;
    uint8_t buffer[16384];
};

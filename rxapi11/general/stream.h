// Streams: every byte that the library reads or writes.
//
// A stream is opened by name through a chain of file systems: files in memory, a job's own files,
// special prefixes such as "[tmp]" and "[rxn]", the client's hook, then the disk.
#pragma once

#include "rxapi11/general/core.h"

#include <cstddef>
#include <memory>
#include <optional>
#include <string_view>
#include <vector>

class stream {
public:
    virtual ~stream() = default;

    // The number of bytes read or written; fewer than asked for at the end or after a failure.
    virtual size_t read(void* buffer, size_t size) = 0;
    virtual size_t write(const void* buffer, size_t size) = 0;
    // Offsets count from 0 the start, 1 the current place, 2 the end. False when it cannot go
    // there.
    virtual bool seek(int64_t offset, int whence) = 0;
    virtual int64_t tell() = 0;
    // Writes what is still held back and closes; false when not everything arrived.
    virtual bool close() = 0;
};

// Opens a file of the page or the client, modes as in the C library ("rb", "wb", ...). An empty
// answer raises no error: the caller knows best which one fits.
std::unique_ptr<stream> stream_open(Core& core, std::string_view name, std::string_view mode);
// The whole of a file, or nothing when it cannot be opened or read.
std::optional<std::vector<uint8_t>> stream_load(Core& core, std::string_view name);

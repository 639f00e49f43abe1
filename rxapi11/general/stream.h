// Streams: every byte that the library reads or writes.
//
// A stream is opened by name through a chain of file systems (file_system.h): files in memory, a
// job's own files, special prefixes such as "[tmp]" and "[rxn]", the client's hook, then the disk.
// `read` and `write` move blocks; `get` and `put` move single bytes through a small buffer of the
// stream and can be mixed freely with them. New kinds of streams derive from `buffered_stream`
// (buffered_stream.h), which brings that buffer along.
#pragma once

#include "rxapi11/general/core.h"

#include <cstddef>
#include <functional>
#include <memory>
#include <optional>
#include <string>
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

    // Writes what is still held back and has the system write it to the medium.
    virtual bool flush() { return true; }
    // Whether a read has met the end.
    virtual bool at_end() const { return false; }
    // Raises the reason why reading or writing failed; false when nothing did.
    virtual bool check_error(Core&) { return false; }
    // Equal for two streams on the same file, and never empty for a file.
    virtual std::string identity() const { return {}; }
    // For a file whose name may come to mean another one: what opens this very file again, also
    // after it was deleted.
    using Opener = std::function<std::unique_ptr<stream>()>;
    virtual Opener opener() const { return {}; }
    // Closes, and removes the file that was being written.
    virtual void discard() { close(); }

    // The next byte, or -1 when there is none.
    int get() { return next < read_end ? *next++ : refill(); }
    // Gives the byte back that `get` answered last. False when nothing was read.
    virtual bool unget(int) { return false; }
    bool put(uint8_t byte) {
        if (next >= write_end || byte == '\n')
            return put_slowly(byte);
        *next++ = byte;
        return true;
    }
    bool put(std::string_view text);

protected:
    virtual int refill();
    virtual bool put_slowly(uint8_t byte);

    // The place in the buffer, and where its bytes to read or its room to write end.
    uint8_t* next = nullptr;
    uint8_t* read_end = nullptr;
    uint8_t* write_end = nullptr;
};

// Opens a file of the page or the client, modes as in the C library ("rb", "wb", ...). An empty
// answer has usually raised its reason, such as 601019 for a file that does not exist; the caller
// adds its own error, which counts only when none is pending. Use `ErrorsAside` to try a file that
// may be missing.
std::unique_ptr<stream> stream_open(Core& core, std::string_view name, std::string_view mode);
// Opens a file of the library's own data, such as "[rxn]rendrix.msg".
std::unique_ptr<stream> stream_open_data(Core& core, std::string_view name, std::string_view mode);
// A new file for reading and writing that vanishes when it is closed.
std::unique_ptr<stream> stream_open_temporary(Core& core);
// The whole of a file, or nothing when it cannot be opened or read.
std::optional<std::vector<uint8_t>> stream_load(Core& core, std::string_view name);
// The rest of an open stream, or nothing after a failure.
std::optional<std::vector<uint8_t>> stream_load(Core& core, stream& file);

// The process's standard input, output and error (0, 1, 2) as streams that write out each line.
std::unique_ptr<stream> stream_standard(int number);

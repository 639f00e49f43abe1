#include "rxapi11/general/buffered_stream.h"

#include <algorithm>
#include <cstring>

static constexpr size_t buffer_size = 4096;

void buffered_stream::make_buffer() {
    if (buffer.empty())
        buffer.resize(buffer_size);
}

bool buffered_stream::sync() {
    bool done = true;
    if (write_end) {
        size_t held = size_t(next - buffer.data());
        done = write_block(buffer.data(), held) == held;
    } else if (next < read_end) {
        done = seek_block(next - read_end, 1);
    }
    next = read_end = write_end = nullptr;
    return done;
}

size_t buffered_stream::read(void* target, size_t size) {
    if (write_end && !sync())
        return 0;
    size_t held = std::min(size, size_t(read_end - next));
    if (held) {
        std::memcpy(target, next, held);
        next += held;
    }
    if (held == size)
        return size;
    next = read_end = nullptr;
    return held + read_block(static_cast<uint8_t*>(target) + held, size - held);
}

size_t buffered_stream::write(const void* source, size_t size) {
    return sync() ? write_block(source, size) : 0;
}

bool buffered_stream::seek(int64_t offset, int whence) {
    return sync() && seek_block(offset, whence);
}

int64_t buffered_stream::tell() {
    return sync() ? tell_block() : -1;
}

bool buffered_stream::flush() {
    return sync() && flush_block();
}

bool buffered_stream::close() {
    bool written = sync();
    return close_block() && written;
}

int buffered_stream::refill() {
    if (write_end && !sync())
        return -1;
    make_buffer();
    uint8_t* start = buffer.data() + 1;
    if (read_end)
        start[-1] = read_end[-1]; // stays there for `unget`
    size_t count = read_block(start, buffer_size - 1);
    next = start;
    read_end = start + count;
    return count ? *next++ : -1;
}

bool buffered_stream::unget(int byte) {
    if (byte < 0 || !read_end || next == buffer.data())
        return false;
    *--next = uint8_t(byte);
    return true;
}

bool buffered_stream::put_slowly(uint8_t byte) {
    if (!write_end || next == write_end) {
        if (!sync())
            return false;
        make_buffer();
        next = buffer.data();
        write_end = next + buffer_size;
    }
    *next++ = byte;
    return byte != '\n' || !line_buffered || sync();
}

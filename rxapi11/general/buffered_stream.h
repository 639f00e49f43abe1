// The buffer that makes reading and writing single bytes cheap.
//
// A kind of stream derives from this class and says how blocks move (`read_block` and so on); the
// class keeps the place of the file and the bytes in the buffer in step.
#pragma once

#include "rxapi11/general/stream.h"
#include "rxapi11/sqm/pool.h"

class buffered_stream : public stream {
public:
    size_t read(void* buffer, size_t size) final;
    size_t write(const void* buffer, size_t size) final;
    bool seek(int64_t offset, int whence) final;
    int64_t tell() final;
    bool close() final;
    bool flush() final;
    bool at_end() const final { return next >= read_end && block_at_end(); }
    bool unget(int byte) final;

protected:
    virtual size_t read_block(void* buffer, size_t size) = 0;
    virtual size_t write_block(const void* buffer, size_t size) = 0;
    virtual bool seek_block(int64_t offset, int whence) = 0;
    virtual int64_t tell_block() = 0;
    virtual bool close_block() { return true; }
    virtual bool flush_block() { return true; }
    virtual bool block_at_end() const { return false; }

    bool line_buffered = false; // passes each finished line on

private:
    int refill() final;
    bool put_slowly(uint8_t byte) final;
    void make_buffer();
    // Brings the file to the place that the client sees, so that blocks can move.
    bool sync();

    pool_vector<uint8_t> buffer; // its first byte stays free for `unget`
};

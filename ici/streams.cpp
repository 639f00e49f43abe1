#include "ici/object.h"

#include <cstdio>
#include <utility>

namespace ici {

size_t Stream::read(void*, size_t) {
    return 0;
}
bool Stream::write(const void*, size_t) {
    return false;
}
long Stream::seek(long, int) {
    return -1;
}

namespace {

class SystemStream final : public Stream {
public:
    SystemStream(FILE* file, bool owned) : file_(file), owned_(owned) {}
    ~SystemStream() override { close(); }
    size_t read(void* to, size_t size) override {
        // Terminals hand over a line at a time.
        if (file_ == stdin)
            return fgets(static_cast<char*>(to), int(std::min<size_t>(size, 4096)), file_)
                       ? std::strlen(static_cast<char*>(to))
                       : 0;
        return file_ ? fread(to, 1, size, file_) : 0;
    }
    bool write(const void* from, size_t size) override {
        return file_ && fwrite(from, 1, size, file_) == size;
    }
    bool flush() override { return file_ && fflush(file_) == 0; }
    long seek(long offset, int whence) override {
        return file_ ? fseek(file_, offset, whence) : -1;
    }
    int close() override {
        FILE* file = std::exchange(file_, nullptr);
        if (!file)
            return 0;
        return owned_ ? fclose(file) : fflush(file);
    }

private:
    FILE* file_;
    bool owned_;
};

constexpr size_t BufferSize = 4096;

} // namespace

std::unique_ptr<Stream> open_system_file(const std::string& path, const std::string& mode) {
    constexpr std::string_view known = "rwab+";
    if (mode.empty() || mode.find_first_not_of(known) != mode.npos)
        return nullptr;
    FILE* file = fopen(path.c_str(), mode.c_str());
    if (!file)
        return nullptr;
    // A folder opens for reading but is no file.
    if (mode[0] == 'r' && fgetc(file) == EOF && ferror(file)) {
        fclose(file);
        return nullptr;
    }
    if (mode[0] == 'r')
        rewind(file);
    return std::make_unique<SystemStream>(file, true);
}

std::unique_ptr<Stream> standard_stream(int number) {
    return std::make_unique<SystemStream>(number == 0   ? stdin
                                          : number == 1 ? stdout
                                                        : stderr,
                                          false);
}

File::File(std::unique_ptr<Stream> stream, std::string name, int first_line)
    : stream_(std::move(stream)), name_(std::move(name)), line_(first_line) {}

File::~File() {
    close();
}

int File::refill() {
    if (!stream_)
        return -1;
    if (!buffer_)
        buffer_ = std::make_unique<char[]>(BufferSize + 1);
    // One byte stays free in front, so that what was read last can always be put back.
    char last = next_ ? next_[-1] : 0;
    size_t count = stream_->read(buffer_.get() + 1, BufferSize);
    buffer_[0] = last;
    next_ = buffer_.get() + 1;
    end_ = next_ + std::min(count, BufferSize);
    met_end_ = count == 0;
    return count ? uint8_t(*next_++) : -1;
}

void File::unget(int c) {
    if (c < 0)
        return;
    if (!buffer_) {
        buffer_ = std::make_unique<char[]>(BufferSize + 1);
        next_ = end_ = buffer_.get() + 1;
    }
    if (next_ == buffer_.get())
        return;
    next_--;
    const_cast<char&>(*next_) = char(c);
    line_ -= c == '\n';
    met_end_ = false;
}

size_t File::read(void* to, size_t size) {
    size_t done = std::min(size, size_t(end_ - next_));
    if (done) {
        std::memcpy(to, next_, done);
        next_ += done;
    }
    while (done < size && stream_) {
        size_t count = stream_->read(static_cast<char*>(to) + done, size - done);
        if (count == 0) {
            met_end_ = true;
            break;
        }
        done += std::min(count, size - done);
    }
    return done;
}

bool File::write(const void* from, size_t size) {
    if (next_ != end_)
        seek(0, 1); // what was read ahead lies behind the place to write at
    bool written = stream_ && stream_->write(from, size);
    write_failed_ |= !written;
    return written;
}

bool File::flush() {
    bool flushed = stream_ && stream_->flush();
    write_failed_ |= !flushed;
    return flushed;
}

long File::seek(long offset, int whence) {
    if (!stream_)
        return -1;
    if (whence == 1)
        offset -= long(end_ - next_);
    next_ = end_ = buffer_ ? buffer_.get() + 1 : nullptr;
    met_end_ = false;
    return stream_->seek(offset, whence);
}

bool File::at_end() {
    return next_ == end_ && met_end_;
}

int File::close() {
    std::unique_ptr<Stream> stream = std::move(stream_);
    next_ = end_;
    int result = stream ? stream->close() : 0;
    return std::exchange(write_failed_, false) && result == 0 ? -1 : result;
}

} // namespace ici

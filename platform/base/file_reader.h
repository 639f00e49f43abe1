// Reads a file for a thread that does not wait for ever (patience.h). When its disk stops
// answering, the error is `timed_out`, also in the middle of the file.
#pragma once

#include "platform/base/file.h"

namespace platform {

class FileReader {
public:
    FileReader(std::string_view path, std::error_code& error);
    FileReader(FileReader&&) noexcept = default;
    ~FileReader();

    explicit operator bool() const { return file_ && *file_; }

    // As those of File.
    size_t Read(void* buffer, size_t bytes, std::error_code& error);
    int64_t Seek(int64_t offset, int origin, std::error_code& error);
    int64_t Tell() const { return place_; }
    std::optional<FileInfo> Info() const;

private:
    bool FillBlock(std::error_code& error);

    std::string path_;
    std::shared_ptr<File> file_; // Shared with a question that nobody waits for any more.
    int64_t place_ = 0;
    std::vector<char> block_; // So that not every few bytes become a question.
    int64_t block_at_ = 0;
};

} // namespace platform

#include "platform/base/file_reader.h"

#include <algorithm>

#include "platform/base/patience.h"

namespace platform {

FileReader::FileReader(std::string_view path, std::error_code& error) : path_(path) {
    const auto open = [path = path_] {
        std::error_code failure;
        const auto file = std::make_shared<File>(path, Open::reading, failure);
        return std::pair(file, failure);
    };
    const auto opened = AskDisk(path_, open);
    error = opened ? opened->second : std::make_error_code(std::errc::timed_out);
    if (opened)
        file_ = opened->first;
}

FileReader::~FileReader() {
    // Some drives take their time even to close a file.
    if (*this && !WaitsForDisksForEver())
        StartDiskWork(path_, [file = std::move(file_)] {});
}

size_t FileReader::Read(void* buffer, size_t bytes, std::error_code& error) {
    error.clear();
    size_t done = 0;
    while (done < bytes) {
        const bool is_in_block = place_ >= block_at_ && place_ < block_at_ + std::ssize(block_);
        if (!is_in_block && !FillBlock(error))
            break;
        const auto start = block_.begin() + (place_ - block_at_);
        const size_t count = std::min(bytes - done, static_cast<size_t>(block_.end() - start));
        std::copy_n(start, count, static_cast<char*>(buffer) + done);
        done += count;
        place_ += static_cast<int64_t>(count);
    }
    return done;
}

// With what follows the place. False at the end of the file and after an error.
bool FileReader::FillBlock(std::error_code& error) {
    const auto read = [file = file_, place = place_] {
        constexpr size_t block_size = 1 << 17;
        std::error_code failure;
        std::vector<char> block(block_size);
        file->Seek(place, SEEK_SET, failure);
        block.resize(failure ? 0 : file->Read(block.data(), block.size(), failure));
        return std::pair(std::move(block), failure);
    };
    auto answer = AskDisk(path_, read);
    block_ = answer ? std::move(answer->first) : std::vector<char>();
    block_at_ = place_;
    // What was read before an error counts. The error comes again with what follows.
    if (block_.empty())
        error = answer ? answer->second : std::make_error_code(std::errc::timed_out);
    return !block_.empty();
}

int64_t FileReader::Seek(int64_t offset, int origin, std::error_code& error) {
    const std::optional<FileInfo> info = origin == SEEK_END ? Info() : std::nullopt;
    if (origin == SEEK_END && !info) {
        error = std::make_error_code(std::errc::timed_out);
        return -1;
    }
    const int64_t start = info ? static_cast<int64_t>(info->size) : origin == SEEK_CUR ? place_ : 0;
    int64_t place;
    if (__builtin_add_overflow(start, offset, &place) || place < 0) {
        error = std::make_error_code(std::errc::invalid_argument);
        return -1;
    }
    error.clear();
    return place_ = place;
}

std::optional<FileInfo> FileReader::Info() const {
    return AskDisk(path_, [file = file_] { return file->Info(); }).value_or(std::nullopt);
}

} // namespace platform

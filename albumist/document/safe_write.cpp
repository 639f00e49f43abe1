#include "albumist/document/safe_write.h"

#include <cstdio>

#include "platform/base/file.h"

namespace {

// The file is not emptied first, so the room for its old bytes is never given up.
bool Overwrite(std::string_view path, std::string_view contents, std::error_code& error) {
    platform::File file(path, platform::Open::writing, error);
    return file && file.Write(contents.data(), contents.size(), error) && file.Flush(error) &&
           file.Resize(contents.size(), error) && file.Flush(error) && file.Close(error);
}

WriteResult WriteInPlace(std::string_view path, std::string_view contents, std::error_code& error) {
    const std::optional<std::string> old = platform::ReadFile(path, error);
    if (!old || !platform::File(path, platform::Open::writing, error))
        return WriteResult::cannot_open;
    if (Overwrite(path, contents, error))
        return WriteResult::written;
    std::error_code later_error;
    Overwrite(path, *old, later_error);
    return WriteResult::failed;
}

} // namespace

WriteResult WriteWholeOrNotAtAll(std::string_view path, std::string_view contents,
                                 std::error_code& error) {
    platform::FileReplacement replacement(path, error);
    if (replacement.file()) {
        const bool written = replacement.file().Write(contents.data(), contents.size(), error) &&
                             replacement.Commit(error);
        return written ? WriteResult::written : WriteResult::failed;
    }
    const bool is_no_plain_file = error == std::errc::operation_not_supported;
    if (is_no_plain_file || !platform::PathFileExists(path))
        return WriteResult::cannot_open;
    return WriteInPlace(path, contents, error);
}

// Writes a file so that it has all of the new contents or all of the old ones, never anything else.
#pragma once

#include <functional>
#include <string_view>
#include <system_error>

enum class WriteResult { written, cannot_open, failed };

// Does what it is given, or leaves that behind on a thread of its own when the disk does not answer
// in time. Answers whether it has ended.
using DiskWorker = std::function<bool(const std::function<void()>& work)>;

// The new file is written beside the old one and takes its place in one step, with its permissions;
// a link is followed. In a folder that takes no new file the old one is overwritten, and its bytes
// are put back when that fails.
//
// What was left behind is `failed` with the error `operation_canceled`. When the disk answers after
// all, it harms no file that was written since.
WriteResult WriteWholeOrNotAtAll(std::string_view path, std::string_view contents,
                                 std::error_code& error, const DiskWorker& worker);

// Writes a file so that it has all of the new contents or all of the old ones, never anything else.
#pragma once

#include <string_view>
#include <system_error>

enum class WriteResult { written, cannot_open, failed };

// The new file is written beside the old one and takes its place in one step, with its permissions;
// a link is followed. In a folder that takes no new file the old one is overwritten, and its bytes
// are put back when that fails.
WriteResult WriteWholeOrNotAtAll(std::string_view path, std::string_view contents,
                                 std::error_code& error);

// The documents that the user opened last, in the list that all programs of the desktop share:
// `recently-used.xbel` in the user's data folder.
#pragma once

#include <string>
#include <string_view>
#include <system_error>
#include <vector>

namespace platform {

// A list that another program wrote and that this one cannot follow is left alone; that is an
// error.
bool SHAddToRecentDocs(std::string_view path, std::error_code& error);

std::vector<std::string> GetRecentDocuments(); // The newest first.

// The list with a document put at its end, or taken to it. Empty when the text is no such list.
std::string AddRecentDocument(std::string_view list, std::string_view uri, std::string_view type,
                              std::string_view time);

} // namespace platform

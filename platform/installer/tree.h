// Work on whole folders that stays inside them: no link is followed out, and no name leads out.
// What cannot be removed or copied is left as it is.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace platform::installer {

// The path of `name` in the folder; nothing when it would lie elsewhere.
std::optional<std::string> PathWithin(const std::string& folder, std::string_view name);

void DeleteFileWithin(const std::string& folder, std::string_view name);
void RemoveTree(const std::string& folder);
// The folder too, when nothing is left in it.
void RemoveEmptyFolders(const std::string& folder);
// Files of the same names are replaced.
void CopyTree(const std::string& from, const std::string& to);

} // namespace platform::installer

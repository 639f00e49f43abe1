// What there is to know about a path before it is chosen: its folder and its name, and which of
// them exist.
#pragma once

#include <optional>
#include <string>
#include <string_view>

struct FD_PathFacts {
    std::string folder; // Always absolute.
    std::string name;   // Empty when the path is a folder's.
    bool has_folder = false;
    bool folder_was_relative = false; // Or missing: it was completed with the current directory.
    bool folder_exists = false;       // Only of a path that has a folder.
    bool has_extension = false;
    bool is_shortcut = false; // By its extension.
    bool is_pattern = false;  // It has wildcards, and no file is called so.
    bool matches_all = false; // It is "*.*".
    bool file_exists = false;
    bool is_ordinary_file = false;
    bool is_read_only = false;
    bool is_silent = false; // Its disk does not answer, so that nobody knows what exists.
};

// None for a very long path in a folder that does not exist.
std::optional<FD_PathFacts> FD_ParsePath(std::string_view path);
// Of a file that was just listed under this path, which spares a slow disk most questions.
FD_PathFacts FD_ParseListedPath(std::string_view path);

bool FD_HasWildcards(std::string_view text);

// No pipe or device, whose reader might wait for ever.
bool FD_IsOrdinaryFile(std::string_view path);

// The path that a shortcut file names. Nothing is searched and nobody is asked.
std::optional<std::string> FD_ResolveShortcut(std::string_view path);

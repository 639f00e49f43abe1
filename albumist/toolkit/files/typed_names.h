// From what a person types to names in the program's form of a path. Relative names count from
// `folder`, or without one from the current directory.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

constexpr std::string_view FD_white_space = " \t\n\v\f\r";
std::string_view FD_Trim(std::string_view text);

// The pieces between the delimiters, trimmed, without the empty ones.
std::vector<std::string> FD_SplitTokens(std::string_view text, std::string_view delimiters);

// One name without quotes, or several that each stand in quotes. None when it is neither.
std::optional<std::vector<std::string>> FD_SplitNameList(std::string_view text);

// `/home/me/a.jpg`, `~/a.jpg` and `trip/a.jpg`; the program's own form is understood too. A
// relative name stays relative.
std::string FD_TypedPath(std::string_view typed, std::string_view folder = {});

// The paths that the text of a name field stands for. Quotes and blanks in the name of something
// that exists are letters like any other.
std::optional<std::vector<std::string>> FD_TypedPaths(std::string_view text,
                                                      std::string_view folder = {});

// The texts that a typed one may become: files, and folders with their slash.
std::vector<std::string> FD_Completions(std::string_view typed, std::string_view folder = {});

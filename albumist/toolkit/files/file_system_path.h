// A path that is fit to be chosen. The rules are strict, so that an album can travel to any disk:
// no "?", no "aux", no dot at either end. But they hold only for what would be new. Whatever exists
// already is called what it is called, and is neither refused nor trimmed.
//
//     FD_FileSystemPath("trip/../Summer. ").MakeAbsolute().Normalize().ToString()
#pragma once

#include <string>
#include <string_view>

enum class FD_PathFault {
    none = 0,
    bad_root = 1, // Or two separators in a row.
    too_long = 3,
    dots = 4, // A dot in front, or nothing but dots and blanks.
    device = 5,
    bad_character = 6,
};

// `C:`, `\` and `a\b` of `C:/a/b`; the root of `\\server\a` is `\\server`.
struct FD_PathParts {
    explicit FD_PathParts(std::string_view text);

    std::string root;
    std::string separator;
    std::string rest;
    bool no_trailing_separator = false; // The rest ends in a name.
};

class FD_FileSystemPath {
public:
    struct Error {
        std::string path;
        FD_PathFault code = FD_PathFault::none;
        std::string GetMessage() const;
    };

    // Throws an Error, like all that make a path. Wildcards may only stand in the last name. A
    // relative path counts from `folder`, or without one from the current directory.
    explicit FD_FileSystemPath(std::string_view text, bool wildcards = false,
                               std::string folder = {});
    static FD_PathFault Validate(std::string_view text, bool wildcards,
                                 std::string_view folder = {});

    FD_FileSystemPath MakeAbsolute() const;
    FD_FileSystemPath Normalize() const; // Without ".", ".." and dots or blanks at a name's end.
    FD_FileSystemPath Append(std::string_view more) const;
    const std::string& ToString() const { return text_; }

private:
    FD_FileSystemPath With(std::string_view text) const;

    std::string text_;
    bool wildcards_;
    std::string folder_;
};

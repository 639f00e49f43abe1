// Paths have two forms. Inside the program and in album files a path reads `C:\home\me\a.jpg`,
// where drive C: is the root of the file system; a person sees and types `/home/me/a.jpg`.
// Everything that opens, lists or changes files takes the program's form (see file.h) and turns it
// into the system's own form with `SystemPath`, here and nowhere else. Texts for people go through
// `DisplayPath`, paths that were typed or received from another program through `ProgramPath`.
//
// Backslash and slash both separate. The exact name is tried first, then the first name in the
// folder that equals it without regard to case. A backslash or a colon within a name is U+F05C or
// U+F03A in the program's form, so `12:30.jpg` is a name like any other.
#pragma once

#include <string>
#include <string_view>

namespace platform {

// The system's form of a path, with each name in the spelling found on disk. What does not exist
// yet keeps the spelling given. Empty when the path can name nothing here: another drive, a bare
// colon or a zero byte in a name.
std::string SystemPath(std::string_view path);

// The program's form of a path in either form; a relative path stays relative. Empty when a system
// path holds a zero byte.
std::string ProgramPath(std::string_view path);

// The program's form of one name as the system or a person writes it. `DisplayPath` is the way
// back.
std::string ProgramName(std::string_view name);

// The form that a person sees: the system's, in the spelling given. A path of another drive, from
// an album that was made elsewhere, is shown as it stands.
std::string DisplayPath(std::string_view path);

// The absolute program form of a path, without "." and "..", relative to the current folder.
std::string GetFullPathName(std::string_view path);

// The pieces of a path. A folder keeps no separator at its end, except the root "C:\".
bool PathIsRoot(std::string_view path);
bool PathIsRelative(std::string_view path);
bool PathIsFileSpec(std::string_view path);                 // A bare name, no folder or drive.
std::string_view PathStripPath(std::string_view path);      // `b.jpg` of `C:\a\b.jpg`.
std::string_view PathRemoveFileSpec(std::string_view path); // `C:\a` of `C:\a\b.jpg`.
std::string_view PathFindExtension(std::string_view path);  // `.jpg`, or empty.
std::string PathAppend(std::string_view folder, std::string_view more);
// Like PathAppend, but an absolute second path stands alone.
std::string PathCombine(std::string_view folder, std::string_view file);

// Whether a name fits one of the patterns, such as `*.jpg;*.tif?`, without regard to case. `*.*`
// fits every name.
bool PathMatchSpec(std::string_view name, std::string_view patterns);

// A path in the system's form, of at most `length` characters, for a menu: `/home/m.../a.jpg`.
std::string PathCompactPathEx(std::string_view path, size_t length);

} // namespace platform

// File systems: who opens a file of a given name.
//
// File systems stand in a chain. Each one opens the names that it knows, or changes the name, and
// passes every other name to those after it; the last ones open files on disk.
#pragma once

#include "rxapi11/general/stream.h"

#include <span>
#include <string>

struct file_system;
using file_chain = std::span<const file_system>; // those that come after

struct file_system {
    std::unique_ptr<stream> (*open)(Core& core, file_chain next, std::string_view name,
                                    std::string_view mode);
};

inline std::unique_ptr<stream> open_next(Core& core, file_chain next, std::string_view name,
                                         std::string_view mode) {
    return next.empty() ? nullptr : next[0].open(core, next.subspan(1), name, mode);
}

extern const file_system memory_files;      // "[internal]": what the client registered
extern const file_system local_files;       // the files of the job, and "[tmp]"
extern const file_system install_dir_files; // "[rxn]": the library's own folder
extern const file_system font_name_files;   // "[font]" and "[eudc]": installed fonts
extern const file_system temp_dir_files;    // "[tmp]"
extern const file_system access_hook_files; // whatever the client wants to rename or refuse
extern const file_system windows_files;     // files on disk, opened with a 'b'
extern const file_system runtime_files;     // files on disk, opened without

// Turns the name of a font, with its prefix, into that of its file; an empty answer when there is
// no such font. The font module sets it.
using FontFileFinder = std::string (*)(std::string_view name);
void set_font_file_finder(FontFileFinder finder);

// The folder of the library's own data, made on first use, without a separator at its end.
const std::string& w32_module_directory();
// The folder for temporary files, without a separator at its end; empty when there is none.
std::string temporary_directory();

// A path written with forward slashes in the form of the program's paths: "/host/x" names a share
// and becomes "\\host\x", "//host/x" becomes "host\x".
std::string w32_native_path(std::string_view path);

// Opening things with the programs that the user chose for them, and starting programs. Nothing
// ever goes through a command line: arguments stay apart, whatever they contain.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

// What ShellExecute answers; only what is above 32 is success.
enum ShellResult : int {
    SE_ERR_FNF = 2,      // No such file.
    SE_ERR_NOASSOC = 31, // No program opens it.
    shell_opened = 33,
};

// Opens a file, a folder or a link such as `https://...`. With arguments, `target` is a program.
int ShellExecute(std::string_view target, const std::vector<std::string>& arguments = {});

// ---- Help

enum HelpCommand : uint32_t {
    HH_DISPLAY_TOPIC = 0,
    HH_DISPLAY_TOC = 1,
    HH_DISPLAY_INDEX = 2,
    HH_DISPLAY_SEARCH = 3,
    HH_HELP_CONTEXT = 15,
    HH_TP_HELP_CONTEXTMENU = 16,
};

// Shows help. `file` reads `C:\program\help\Albumist.chm`, perhaps with the name of a window after
// a `>`; it stands for the folder `Albumist` there, which holds plain pages. A line of
// `contexts.txt` such as `504 art.html#particles` gives a context its page; all else shows
// `index.html`.
bool HtmlHelp(std::string_view file, uint32_t command, uint32_t topic);

} // namespace platform

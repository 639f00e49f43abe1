// What the program was asked to do when it was started.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "platform/classes/object.h"

namespace platform {

class CCommandLineInfo : public CObject {
public:
    enum class ShellCommand {
        file_new,
        file_open,
        file_print,
        file_print_to,
        file_dde,
        app_register,
        app_unregister,
        nothing
    };

    bool show_splash = true;
    bool run_embedded = false;
    bool run_automated = false;
    ShellCommand shell_command = ShellCommand::file_new;
    std::string file_name; // Like all paths, in the program's form.
    std::string printer_name;
    std::string driver_name;
    std::string port_name;

    // One parameter after the other. A switch comes without its "/" or "-".
    virtual void ParseParam(std::string_view parameter, bool is_switch, bool is_last);

protected:
    void ParseSwitch(std::string_view name);
    void ParsePlainParam(std::string_view parameter);
    void ParseLast(bool is_last);
};

// Calls ParseParam for each. A text that starts with a slash is a path when it names a file or has
// another slash in its first word, else a switch.
void ParseCommandLine(const std::vector<std::string>& arguments, CCommandLineInfo& info);

} // namespace platform

#include "platform/classes/command_line.h"

#include <filesystem>
#include <system_error>

#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace platform {
namespace {

bool IsSwitch(std::string_view argument) {
    if (argument.size() < 2 || (argument[0] != '-' && argument[0] != '/'))
        return false;
    const size_t word_end = argument.find_first_of("/:", 1);
    const bool is_path = word_end != std::string_view::npos && argument[word_end] == '/';
    return argument[0] == '-' || (!is_path && !PathFileExists(ProgramPath(argument)));
}

// Only in a whole path is a backslash known to be part of a name.
std::string PathOfArgument(const std::string& argument) {
    std::error_code error;
    const bool in_name =
        argument.find('\\') != argument.npos && std::filesystem::exists(argument, error);
    return ProgramPath(in_name ? std::filesystem::absolute(argument, error).string() : argument);
}

} // namespace

void CCommandLineInfo::ParseParam(std::string_view parameter, bool is_switch, bool is_last) {
    if (is_switch)
        ParseSwitch(parameter);
    else
        ParsePlainParam(parameter);
    ParseLast(is_last);
}

void CCommandLineInfo::ParseSwitch(std::string_view name) {
    if (name == "pt")
        shell_command = ShellCommand::file_print_to;
    else if (name == "p")
        shell_command = ShellCommand::file_print;
    else if (EqualNoCase(name, "dde"))
        shell_command = ShellCommand::file_dde;
    else if (EqualNoCase(name, "Register") || EqualNoCase(name, "Regserver"))
        shell_command = ShellCommand::app_register;
    else if (EqualNoCase(name, "Unregister") || EqualNoCase(name, "Unregserver"))
        shell_command = ShellCommand::app_unregister;
    else if (EqualNoCase(name, "Embedding"))
        run_embedded = true;
    else if (EqualNoCase(name, "Automation"))
        run_automated = true;
    if (run_embedded || run_automated)
        show_splash = false;
}

void CCommandLineInfo::ParsePlainParam(std::string_view parameter) {
    if (file_name.empty()) {
        file_name = parameter;
        return;
    }
    if (shell_command != ShellCommand::file_print_to)
        return;
    for (std::string* name : {&printer_name, &driver_name, &port_name})
        if (name->empty()) {
            *name = parameter;
            return;
        }
}

void CCommandLineInfo::ParseLast(bool is_last) {
    if (is_last && shell_command == ShellCommand::file_new && !file_name.empty())
        shell_command = ShellCommand::file_open;
}

void ParseCommandLine(const std::vector<std::string>& arguments, CCommandLineInfo& info) {
    for (size_t i = 0; i < arguments.size(); i++) {
        const std::string& argument = arguments[i];
        const bool is_last = i + 1 == arguments.size();
        if (IsSwitch(argument))
            info.ParseParam(std::string_view(argument).substr(1), true, is_last);
        else
            info.ParseParam(PathOfArgument(argument), false, is_last);
    }
}

} // namespace platform

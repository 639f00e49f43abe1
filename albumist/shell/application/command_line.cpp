#include "albumist/shell/application/command_line.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/photo_transfer.h"
#include "platform/base/file.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/exception.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/uri.h"

using namespace platform;

void APP_CommandLine::Parse(std::vector<std::string> arguments) {
    for (std::string& argument : arguments)
        if (StartsWithNoCase(argument, "file://"))
            argument = PathOfUri(argument).value_or(argument);
    ParseCommandLine(arguments, *this);
}

void APP_CommandLine::ParseParam(std::string_view parameter, bool is_switch, bool is_last) {
    if (is_switch)
        ParseSwitch(parameter);
    else
        ParsePlainParam(parameter);
    // No desktop sends commands this way, so a start that waited for one would never show.
    if (shell_command == ShellCommand::file_dde)
        shell_command = ShellCommand::file_new;
    ParseLast(is_last);
}

void APP_CommandLine::ParseSwitch(std::string_view name) {
    constexpr std::string_view art = "art";
    CCommandLineInfo::ParseSwitch(name);
    register_mode_ |= StartsWithNoCase(name, "reg");
    art_cache_mode_ |= StartsWithNoCase(name, "cac");
    if (StartsWithNoCase(name, art)) {
        name.remove_prefix(art.size());
        SetArtFolder(name.substr(name.starts_with(':') ? 1 : 0));
    }
}

void APP_CommandLine::SetArtFolder(std::string_view folder) {
    const std::string path = folder.empty() ? "" : GetFullPathName(ProgramPath(folder));
    std::error_code error = std::make_error_code(std::errc::no_such_file_or_directory);
    const std::optional<FileInfo> info = path.empty() ? std::nullopt : GetFileInfo(path, error);
    if (!info)
        throw CException("Can't access " + DisplayPath(path) + ": " + DescribeReason(error));
    if (!info->is_folder)
        throw CException(DisplayPath(path) + " is not a directory");
    art_folder_ = path;
}

void APP_CommandLine::ParsePlainParam(std::string_view parameter) {
    if (shell_command == ShellCommand::file_print_to && !file_name.empty() && port_name.empty())
        CCommandLineInfo::ParsePlainParam(DisplayPath(parameter));
    else if (!parameter.empty())
        AddPath(GetFullPathName(parameter));
}

void APP_CommandLine::AddPath(std::string_view path) {
    if (!IsAlbumFileName(path))
        photo_paths_.emplace_back(path);
    else if (file_name.empty())
        file_name = path;
}

void APP_CommandLine::PassPhotosToAlbum(AB_AlbumDoc& document) const {
    document.AddPhoto(PhotosAtPaths(photo_paths_));
}

// The program's command line. An album among the paths is opened, and all other paths are photos
// for it. Beside the switches of every program there are
//
//     -reg          tell the desktop and other programs of this one, and end
//     -art:FOLDER   take the artwork from this folder
//     -cac          read the art folder anew, and end
//
// of which only the first three letters count.
#pragma once

#include "platform/classes/command_line.h"

class AB_AlbumDoc;

class APP_CommandLine : public platform::CCommandLineInfo {
public:
    // Paths become absolute; `file://` addresses are paths. Throws when the art folder is none.
    void Parse(std::vector<std::string> arguments);
    void ParseParam(std::string_view parameter, bool is_switch, bool is_last) override;

    bool IsRegisterMode() const { return register_mode_; }
    bool IsArtCacheMode() const { return art_cache_mode_; }
    bool IsForPrinting() const {
        return shell_command == ShellCommand::file_print ||
               shell_command == ShellCommand::file_print_to;
    }
    bool IsAutomationStart() const { return run_embedded || run_automated; }
    const std::string& GetArtFolder() const { return art_folder_; } // Empty for the usual one.
    std::vector<std::string> CopyPhotoPaths() const { return photo_paths_; }
    void PassPhotosToAlbum(AB_AlbumDoc& document) const;

private:
    void ParseSwitch(std::string_view name);
    void ParsePlainParam(std::string_view parameter);
    void SetArtFolder(std::string_view folder);
    void AddPath(std::string_view path);

    std::vector<std::string> photo_paths_;
    std::string art_folder_;
    bool register_mode_ = false;
    bool art_cache_mode_ = false;
};

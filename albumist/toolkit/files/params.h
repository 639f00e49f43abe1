// What a caller asks of the file dialog. The answer is read from the dialog itself.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace platform {
class CDocTemplate;
}

enum FD_Flags : uint32_t {
    FD_RESTORE_DIRECTORY = 0x01, // The current directory follows the shown folder only meanwhile.
    FD_SEVERAL_FILES = 0x02,     // Only when opening.
    FD_FOLDER_MUST_EXIST = 0x04,
    FD_FILE_MUST_EXIST = 0x08,
    FD_ASK_TO_REPLACE = 0x10, // Only when saving.
    FD_NOT_IN_RECENT = 0x20,  // The desktop's list of recent documents does not hear of the file.
};

// Paths are in the program's form.
struct FD_FileDialogParams {
    bool open = true; // Or save.
    uint32_t flags = 0;
    std::string title = {};
    std::string filter = {};            // "Photos|*.jpg;*.png|All files|*.*|"
    std::string default_extension = {}; // With its dot; for a typed name that has none.
    std::string initial_folder = {};    // Unless the file name has a folder that exists.
    std::string file_name = {};
    unsigned view_style = 0; // A command of the menu of views; 0 leaves it to the dialog.
    int filter_index = 0;
    uint32_t help_id = 0; // 0: no help.

    // The first extension that is no pattern becomes the default one.
    void AddFilter(std::string_view name, std::string_view extension);
    void AddTemplateFilter(const platform::CDocTemplate& kind);
    void AddAllFilesFilter();
    std::vector<std::string> SplitFilter() const; // A name, its patterns, the next name...
};

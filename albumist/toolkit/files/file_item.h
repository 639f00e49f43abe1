// What the list of files shows of a folder, and in which order. No window is needed for either.
#pragma once

#include <string>
#include <vector>

#include "platform/shell/shell_folder.h"

enum FD_Column { FD_NAME_COLUMN, FD_SIZE_COLUMN, FD_TYPE_COLUMN, FD_DATE_COLUMN, FD_COLUMN_COUNT };

struct FD_FileItem {
    platform::ItemIdList id; // In its folder.
    std::string path;        // In the program's form.
    std::string label;       // As people know it.
    std::string type_name;
    std::string sort_key;
    std::optional<platform::FileInfo> info; // The computer has none.
    bool is_folder = false;
    bool is_shortcut = false;

    std::string GetText(FD_Column column) const;
};

// Between the patterns stand semicolons or blanks. Without any, every name fits.
bool FD_MatchesFilter(std::string_view name, std::string_view patterns);

// All folders, shortcuts to folders, and the files that fit.
std::vector<FD_FileItem> FD_ListItems(const platform::ShellFolder& folder,
                                      std::string_view patterns, std::error_code& error);

// Below 0, 0 or above 0: folders before files, then by the column, then by name.
int FD_CompareItems(const FD_FileItem& a, const FD_FileItem& b, FD_Column column);

std::string FD_FormatKilobytes(uint64_t bytes); // Rounded up: "1,025 KB".

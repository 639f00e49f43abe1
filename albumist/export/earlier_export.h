// The export that a folder holds already, whatever kind it was. Nothing here needs the album or its
// scripts, so that a thread of the disk can do it (disk_work.h).
#pragma once

#include <map>
#include <regex>
#include <string>
#include <vector>

#include "albumist/export/file_names.h"

struct EW_Traces;

class EW_EarlierExport {
public:
    // All files that any kind of export writes.
    explicit EW_EarlierExport(const std::vector<EW_FilePattern>& files);

    // The paths of its files. What a killed export left behind is settled first. Each folder is
    // read once, and nothing is asked about its files. Folders end in a backslash.
    std::vector<std::string> Find(const std::string& folder) const;
    bool IsIn(const std::string& folder) const { return !Find(folder).empty(); }
    // False when not all of it could be moved, or nobody wants that any more.
    bool SetAside(const std::string& folder, EW_Traces& traces) const;
    void Remove(const std::string& folder) const;
    void RemoveEmptySubfolders(const std::string& folder) const;

private:
    std::vector<std::string> Search(const std::string& folder, bool& has_leftovers) const;

    std::map<std::string, std::regex> names_; // By subfolder.
};

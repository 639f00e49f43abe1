// The files that a person worked with last, in the settings and in a menu.
#pragma once

#include <string>
#include <vector>

#include "platform/classes/command_target.h"

namespace platform {

class CWinApp;

class CRecentFileList {
public:
    explicit CRecentFileList(size_t length) : length_(length) {}

    void Add(std::string_view path); // To the front.
    void Remove(std::string_view path);
    const std::vector<std::string>& paths() const { return paths_; }

    void ReadList(const CWinApp& application);
    void WriteList(CWinApp& application) const;

    // The items ID_FILE_MRU_FIRST and on of a menu that is opening.
    void UpdateMenu(CCmdUI& state);

private:
    size_t length_;
    std::vector<std::string> paths_;
    std::string empty_text_; // What the menu has in their place.
};

} // namespace platform

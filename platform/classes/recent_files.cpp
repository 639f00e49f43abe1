#include "platform/classes/recent_files.h"

#include <algorithm>

#include "platform/base/path.h"
#include "platform/classes/application.h"
#include "platform/classes/command_ids.h"

namespace platform {
namespace {

constexpr std::string_view section = "Recent File List";

std::string EntryName(size_t index) {
    return "File" + std::to_string(index + 1);
}

// "&1 /home/me/a.txt"
std::string ItemText(size_t index, const std::string& path) {
    return "&" + std::to_string(index + 1) + " " + WithPlainLetters(DisplayPath(path));
}

} // namespace

void CRecentFileList::Add(std::string_view path) {
    const std::string full = GetFullPathName(path);
    Remove(full);
    paths_.insert(paths_.begin(), full);
    paths_.resize(std::min(paths_.size(), length_));
}

void CRecentFileList::Remove(std::string_view path) {
    std::erase(paths_, path);
}

void CRecentFileList::ReadList(const CWinApp& application) {
    paths_.clear();
    for (size_t i = 0; i < length_; i++)
        if (std::string path = application.GetProfileString(section, EntryName(i)); !path.empty())
            paths_.push_back(std::move(path));
}

void CRecentFileList::WriteList(CWinApp& application) const {
    for (size_t i = 0; i < length_; i++) {
        const std::string path = i < paths_.size() ? paths_[i] : "";
        if (application.GetProfileString(section, EntryName(i)) != path)
            application.WriteProfileString(section, EntryName(i), path);
    }
}

void CRecentFileList::UpdateMenu(CCmdUI& state) {
    if (!state.menu)
        return;
    if (empty_text_.empty())
        empty_text_ =
            GetMenuString(state.menu, static_cast<uint32_t>(state.position), MF_BYPOSITION);
    const auto at = static_cast<uint32_t>(state.position);
    const auto is_recent = [&](uint32_t id) {
        return id >= ID_FILE_MRU_FIRST && id <= ID_FILE_MRU_LAST;
    };
    while (is_recent(GetMenuItemID(state.menu, state.position)))
        DeleteMenu(state.menu, at, MF_BYPOSITION);
    if (paths_.empty())
        InsertMenu(state.menu, at, MF_BYPOSITION | MF_GRAYED, ID_FILE_MRU_FIRST, empty_text_);
    for (size_t i = 0; i < paths_.size(); i++)
        InsertMenu(state.menu, at + static_cast<uint32_t>(i), MF_BYPOSITION, ID_FILE_MRU_FIRST + i,
                   ItemText(i, paths_[i]));
    state.position += static_cast<int>(std::max<size_t>(paths_.size(), 1)) - 1;
}

} // namespace platform

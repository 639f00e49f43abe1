// The left pane of the file dialog: the desktop's tree of folders. What is below an item is read
// when it is first opened, so only the way down to the shown folder is ever touched.
//
// The parent hears of a new selection by TVN_SELCHANGED. Nothing here shows a message: what cannot
// be found is not selected.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "platform/classes/control_objects.h"
#include "platform/shell/shell_folder.h"

// The item of a path: below the nearest of the user's own places, else below the computer.
std::optional<platform::ItemIdList> FD_PathToPidl(std::string_view path);
// The path whose disk is asked about a folder. The computer has none of its own.
std::string FD_PlaceOf(const platform::ShellFolder& folder);

class FD_FolderTree : public platform::CTreeCtrl {
public:
    using Item = platform::TreeItem;

    bool Attach(platform::WindowHandle dialog, uintptr_t id);
    void Rebuild(); // Nothing is selected afterwards.
    void Refresh(); // The same folder is selected afterwards, or the top when it is gone.

    // Each answers whether the folder is selected now. Items from before a rebuild never are.
    bool SelectItem(Item item);
    bool SelectPath(std::string_view path, bool expand);
    bool SelectByPidl(const platform::ItemIdList& ids, bool expand);
    bool SelectChildByPidl(const platform::ItemIdList& ids); // From the selected folder.

    Item GetSelectedItem() const { return GetRelative(0, platform::TVGN_CARET); }
    std::string GetItemText(Item item) const;
    std::optional<platform::ShellFolder> GetSelectedFolder() const;
    std::optional<std::string> GetSelectedPath() const; // The computer has none.

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    struct Child {
        platform::ItemIdList ids; // From the desktop down.
        std::string text;
        int icon = 0;
        int open_icon = 0;
        bool has_folders = false;
    };
    static std::vector<Child> Describe(const platform::ShellFolder& folder,
                                       const std::vector<platform::ItemIdList>& children);
    Item InsertFolderItem(Item parent, const Child& child);

    platform::TreeViewItem Read(Item item) const;
    void ShowButton(Item item, bool show);
    Item InsertFolderItem(Item parent, const platform::ShellFolder& folder,
                          const platform::ItemIdList& child);
    void ExpandItem(Item item);
    void SortChildren(Item item);
    Item FindChild(Item parent, const std::string& id);
    Item FindChildByPidl(Item start, const platform::ItemIdList& ids);

    void OnItemExpanding(platform::NotifyHeader& header);
    void OnDeleteItem(platform::NotifyHeader& header);

    std::map<Item, platform::ItemIdList> folders_; // From the desktop down.
};

// The dialog through which every choice of files goes: a tree of folders beside a list of files,
// with a field for names and a choice of file types below.
//
//     FD_FileDialog dialog({.flags = FD_FILE_MUST_EXIST, .filter = "Albums|*.album|"});
//     if (dialog.DoModal() == IDOK)
//         Open(dialog.GetPathName());
//
// file_dialog.cpp is about moving through the folders, file_dialog_layout.cpp about the controls
// and their places, file_dialog_choice.cpp about what OK does. A derived dialog adds controls
// through BuildChildren, AddLayoutElements and GetContentRect.
#pragma once

#include <deque>
#include <map>

#include "albumist/toolkit/dialog.h"
#include "albumist/toolkit/files/auto_complete.h"
#include "albumist/toolkit/files/file_view.h"
#include "albumist/toolkit/files/folder_tree.h"
#include "albumist/toolkit/files/params.h"
#include "albumist/toolkit/files/path_facts.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/splitter_bar.h"

class VQK_Button;

// How each class of dialog looked when it last closed in this run of the program.
struct FD_DialogPlacement {
    FD_FileViewState list_state;
    platform::Rect window_rect;
    int tree_width = 0;
};
std::map<std::string, FD_DialogPlacement>& FD_GetPlacements();

using FD_LayoutElements = std::vector<std::unique_ptr<CL_Element>>;

class FD_FileDialog : public VQK_Dialog {
public:
    static constexpr std::string_view class_name = "FD_FileDialog";

    explicit FD_FileDialog(FD_FileDialogParams params, unsigned template_id = 0,
                           platform::WindowHandle parent = 0);
    ~FD_FileDialog() override;
    const platform::RuntimeClass& GetRuntimeClass() const override {
        return platform::RuntimeClassOf<FD_FileDialog>();
    }

    // After OK: absolute paths, in the order of the list or as they were typed. Before that: the
    // names of the selected files in the current folder.
    const std::vector<std::string>& GetPathNames() const { return results_; }
    std::string GetPathName() const { return results_.empty() ? "" : results_.front(); }
    const std::string& GetCurrentFolder() const { return current_folder_; } // Empty: the computer.

    bool SelectPath(std::string_view path); // Shows the file's folder, and selects the file there.
    void SetTreeWidth(int width);
    void SetViewStyle(uint32_t view);
    FD_FileView& GetFileView() { return list_; }
    FD_FolderTree& GetFolderTree() { return tree_; }

    bool PreTranslateMessage(platform::Message& message) override;

protected:
    virtual bool OnFileChosen(); // Fills the results; true lets the dialog close.
    // Makes of one of `count` names the path to hand out, or says why not, or takes it for a
    // folder to go to or a pattern to filter by.
    virtual bool CheckName(std::string& name, size_t count);
    virtual std::string GetSettingsKey() const { return std::string(GetRuntimeClass().name); }
    virtual void SavePlacement();
    virtual bool BuildChildren();
    // From the top down: the folder's row, the two panes, the two fields, the buttons.
    virtual void AddLayoutElements(FD_LayoutElements& elements);
    virtual platform::Rect GetContentRect() const;            // On the screen.
    virtual void OnSelectionCountChanged(size_t /*files*/) {} // Once the selection has settled.
    virtual std::string TipOf(unsigned control) const;        // Of a control without a text.
    void RecordMinimumSize();

    bool OnInitDialog() override;
    void OnOK() override;
    void LayoutControls() override;
    platform::AcceleratorTable GetAccelerators() override { return keys_; }
    const platform::MessageMap& GetMessageMap() const override;

    FD_FileDialogParams params_;
    FD_FileView list_;

private:
    // ---- Controls and their places
    platform::WindowHandle Control(uintptr_t id) const;
    void SkinControls();
    void FillFileTypes();
    void RestorePlacement();
    void OnSize(uint32_t kind, int width, int height);
    void OnGetMinMaxInfo(platform::MinMaxInfo& limits);
    int OnSplitterRange(platform::NotifyHeader& header);
    void OnSplitterMoved(platform::NotifyHeader& header);
    void OnViewMenu();
    void OnToolTipText(platform::NotifyHeader& header);

    // ---- Moving through the folders
    void ShowFirstFolder();
    void ShowSelectedFolder();
    void RecordSelectedFolder();
    void UpdateFolderControls();
    void OpenFolderItem(int index);
    void OnFolderChanged(platform::NotifyHeader& header);
    void OnBack();
    void OnUp();
    void OnRefresh();
    void OnItemDoubleClick(platform::NotifyHeader& header);
    void OnItemChanged(platform::NotifyHeader& header);
    void SettleSelection();
    void ShowName(std::string_view name, bool from_selection);
    void OnNameChanged();
    void UpdateOKButton();
    void OnFileTypeChanged();
    std::string GetChosenPattern() const; // Empty while the files are filtered by a typed one.
    void FilterByTypedPattern(const std::string& pattern);
    bool EnterOpensFolder() const;
    void OnTimer(uintptr_t id);
    bool OnHelp();
    void OnDestroy();

    // ---- The choice
    bool HasFlag(uint32_t flags) const { return params_.flags & flags; }
    std::optional<std::vector<std::string>> GatherNames();
    bool LookAtListed(const std::vector<std::string>& names);
    bool FollowName(const FD_PathFacts& facts, size_t count);
    bool FitsChosenKind(const std::string& name) const;
    bool NeedsExtension(const std::string& path, const FD_PathFacts& facts) const;
    bool AcceptFile(const std::string& path, const FD_PathFacts& facts) const;

    FD_FolderTree tree_;
    UT_SplitterBar splitter_;
    FD_AutoComplete completion_;
    VQK_Button* view_button_ = nullptr;
    platform::AcceleratorTable keys_;
    platform::Size minimum_size_ = {platform::system_metrics.minimum_width,
                                    platform::system_metrics.minimum_height};

    std::deque<platform::TreeItem> history_; // The shown folder first.
    bool record_history_ = true;
    bool selection_unsettled_ = false;
    bool name_from_selection_ = true; // Or it was typed.
    std::string directory_before_;
    std::string current_folder_;
    std::vector<std::string> filter_patterns_; // Of each file type.
    std::vector<std::string> results_;
    std::map<std::string, FD_PathFacts> listed_; // What is known of names from the list.
};

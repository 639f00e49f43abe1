// The right pane of the file dialog: one folder, as rows of details or as thumbnails in three
// sizes. file_view_paint.cpp draws the thumbnails and the header.
//
// Picking many photos is what it is for, so a plain click adds an item to the selection or takes it
// out, unless the preferences ask for the usual behaviour of lists.
#pragma once

#include <array>
#include <map>

#include "albumist/language/files.h"
#include "albumist/toolkit/files/file_item.h"
#include "albumist/toolkit/files/thumbnails.h"
#include "platform/classes/control_objects.h"

struct FD_FileViewState {
    unsigned view_style = ID_FILES_DETAILS;
    std::array<int, FD_COLUMN_COUNT> column_widths = {}; // 0 where nobody has dragged the column.
    FD_Column sort_column = FD_NAME_COLUMN;
    bool ascending = true;
};

// Items are named by their position in the list.
class FD_FileView : public platform::CListCtrl {
public:
    FD_FileView();

    void InitColumns(); // Once it has its window.
    // A folder that cannot be read says so in place of its items.
    void Fill(std::optional<platform::ShellFolder> folder);
    bool SetFilter(std::string_view patterns); // Whether any file is held back now.
    void SetViewStyle(unsigned view);          // ID_FILES_DETAILS to ID_FILES_LARGE
    unsigned GetViewStyle() const { return view_style_; }
    void SortBy(FD_Column column, bool ascending);
    FD_FileViewState GetState() const;
    void RestoreState(const FD_FileViewState& state);

    int GetItemCount() const { return static_cast<int>(items_.size()); }
    const FD_FileItem* GetItem(int index) const; // Null without such an item.
    bool IsFolderItem(int index) const;
    const std::string& GetProblem() const { return problem_; } // Why there are no items.

    int GetCurrentItem() const; // The one that is selected and has the focus, or -1.
    std::vector<std::string> GetSelectedPaths(bool full) const; // Of files, not of folders.
    void Select(int index);
    int SelectByName(std::string_view name, bool scroll); // -1 when it is not listed.
    void ClearSelection();

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    std::vector<FD_FileItem> ListFolder(std::error_code& error);
    void AddItem(size_t number);
    void FitColumns();
    void FitName();
    void FitColumn(FD_Column column, int width);
    bool IsDragged(int column) const;
    int GetThumbnailSize() const; // 0 in the view of details.
    std::vector<int> GetItemsInSight() const;
    void RequestThumbnails();
    void OnImageReply(const std::string& path);

    void OnDestroy();
    void OnSize(uint32_t kind, int width, int height);
    void OnLButtonDown(platform::WParam keys, platform::LParam point);
    void OnColumnClick(platform::NotifyHeader& header);
    void OnGetDisplayInfo(platform::NotifyHeader& header);
    void OnGetInfoTip(platform::NotifyHeader& header);
    void OnBeginDrag();

    uint32_t OnCustomDraw(platform::NotifyHeader& header);
    uint32_t OnHeaderDraw(platform::NotifyHeader& header);
    void PaintProblem(platform::DeviceContext& context) const;
    void PaintItem(const platform::CustomDraw& draw);
    void PaintIcon(platform::DeviceContext& context, const platform::Rect& box,
                   const FD_FileItem& item);

    std::optional<platform::ShellFolder> folder_;
    std::vector<FD_FileItem> items_; // The data of an item of the list is its place here.
    std::string problem_;
    std::string filter_;
    unsigned view_style_ = ID_FILES_DETAILS;
    std::array<int, FD_COLUMN_COUNT> fitted_widths_ = {};
    FD_Column sort_column_ = FD_NAME_COLUMN;
    bool ascending_ = true;
    bool click_adds_ = true;
    std::string loading_text_;
    FD_Thumbnails thumbnails_;
    std::map<int, platform::IconHandle> icons_; // In the size of the view.
};

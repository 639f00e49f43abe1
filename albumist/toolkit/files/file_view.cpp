#include "albumist/toolkit/files/file_view.h"

#include "albumist/foundation/preferences.h"
#include "albumist/toolkit/files/folder_tree.h"
#include "albumist/toolkit/files/typed_names.h"
#include "albumist/toolkit/plain/slow_disk.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/classes/wait_cursor.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/system_icons.h"

using namespace platform;

namespace {

constexpr HeaderFormat column_formats[] = {HDF_LEFT, HDF_RIGHT, HDF_LEFT, HDF_LEFT};
static_assert(std::size(column_formats) == FD_COLUMN_COUNT);

constexpr uintptr_t list_header_id = 0;

bool ClickAddsToSelection() {
    const APP_Prefs* preferences = VQK_GetServices().GetPreferences();
    return !preferences || !preferences->GetWindowsImageSelection();
}

std::string DescribeProblem(const std::error_code& error) {
    if (!error)
        return {};
    if (error == std::errc::timed_out)
        return LoadText(IDS_FOLDER_IS_SILENT);
    const bool gone =
        error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory;
    return LoadText(gone ? IDS_FOLDER_IS_GONE : IDS_FOLDER_UNREADABLE);
}

} // namespace

FD_FileView::FD_FileView()
    : click_adds_(ClickAddsToSelection()), loading_text_(LoadText(IDS_THUMBNAIL_LOADING)),
      thumbnails_([this](const std::string& path) { OnImageReply(path); }) {}

const MessageMap& FD_FileView::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_DESTROY, &FD_FileView::OnDestroy>(),
        OnMessage<WM_SIZE, &FD_FileView::OnSize>(),
        OnMessage<WM_LBUTTONDOWN, &FD_FileView::OnLButtonDown>(),
        OnNotify<&FD_FileView::OnHeaderDraw>(NM_CUSTOMDRAW, list_header_id),
        OnReflectedNotify<&FD_FileView::OnCustomDraw>(NM_CUSTOMDRAW),
        OnReflectedNotify<&FD_FileView::OnColumnClick>(LVN_COLUMNCLICK),
        OnReflectedNotify<&FD_FileView::OnGetDisplayInfo>(LVN_GETDISPINFO),
        OnReflectedNotify<&FD_FileView::OnGetInfoTip>(LVN_GETINFOTIP),
        OnReflectedNotify<&FD_FileView::OnBeginDrag>(LVN_BEGINDRAG),
    };
    static const MessageMap map = {entries, &CListCtrl::GetMessageMap()};
    return map;
}

void FD_FileView::InitColumns() {
    constexpr ListViewStyle extras = LVS_EX_LABELTIP | LVS_EX_INFOTIP | LVS_EX_FULLROWSELECT;
    SetExtendedStyle(extras);
    SetImageList(GetSystemImageList(false), LVSIL_SMALL);
    std::vector<std::string> names = FD_SplitTokens(LoadText(IDS_FILE_COLUMNS), ".");
    names.resize(FD_COLUMN_COUNT, "?");
    for (int i = 0; i < FD_COLUMN_COUNT; i++)
        InsertColumn(i, {names[i], 0, column_formats[i]});
}

void FD_FileView::OnDestroy() {
    Default();
    thumbnails_.Clear();
    items_.clear();
}

// ---- Contents

void FD_FileView::Fill(std::optional<ShellFolder> folder) {
    const CWaitCursor wait;
    ClearSelection();
    DeleteAllItems();
    thumbnails_.Clear();
    folder_ = std::move(folder);
    std::error_code error;
    items_ = ListFolder(error);
    problem_ = items_.empty() ? DescribeProblem(error) : "";
    SetControlRedraw(window(), false);
    for (size_t number = 0; number < items_.size(); number++)
        AddItem(number);
    FitColumns();
    SortBy(sort_column_, ascending_);
    SetItemState(0, LVIS_FOCUSED, LVIS_FOCUSED);
    SetControlRedraw(window(), true);
    RedrawWindow(window(), nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME | RDW_ALLCHILDREN);
}

std::vector<FD_FileItem> FD_FileView::ListFolder(std::error_code& error) {
    items_.clear(); // Meanwhile the list may be painted.
    problem_.clear();
    if (!folder_)
        return {};
    auto answer = DLG_AskDisk(FD_PlaceOf(*folder_), [folder = *folder_, filter = filter_] {
        std::error_code failure;
        std::vector<FD_FileItem> items = FD_ListItems(folder, filter, failure);
        return std::pair(std::move(items), failure);
    });
    error = answer ? answer->second : std::make_error_code(std::errc::timed_out);
    return answer ? std::move(answer->first) : std::vector<FD_FileItem>();
}

void FD_FileView::AddItem(size_t number) {
    InsertItem({.mask = LVIF_TEXT | LVIF_IMAGE | LVIF_PARAM | LVIF_STATE,
                .item = static_cast<int>(number),
                .state = items_[number].is_shortcut ? IndexToOverlayMask(link_overlay) : 0,
                .image = I_IMAGECALLBACK,
                .data = static_cast<LParam>(number)});
}

bool FD_FileView::SetFilter(std::string_view patterns) {
    if (patterns == "*.*")
        patterns = {};
    if (!EqualNoCase(patterns, filter_)) {
        filter_ = patterns;
        Fill(folder_);
    }
    return !filter_.empty();
}

void FD_FileView::SortBy(FD_Column column, bool ascending) {
    sort_column_ = column;
    ascending_ = ascending;
    const CWaitCursor wait;
    SortItems([&](LParam a, LParam b) {
        if (!ascending)
            std::swap(a, b);
        return FD_CompareItems(items_[static_cast<size_t>(a)], items_[static_cast<size_t>(b)],
                               column);
    });
    InvalidateRect(GetHeader());
}

void FD_FileView::OnColumnClick(NotifyHeader& header) {
    const auto column = static_cast<FD_Column>(static_cast<ListViewNotice&>(header).subitem);
    SortBy(column, column != sort_column_ || !ascending_);
}

const FD_FileItem* FD_FileView::GetItem(int index) const {
    ListViewItem item = {.mask = LVIF_PARAM, .item = index};
    return CListCtrl::GetItem(item) ? &items_[static_cast<size_t>(item.data)] : nullptr;
}

bool FD_FileView::IsFolderItem(int index) const {
    const FD_FileItem* item = GetItem(index);
    return item && item->is_folder;
}

void FD_FileView::OnGetDisplayInfo(NotifyHeader& header) {
    ListViewItem& asked = static_cast<ListViewDisplayInfo&>(header).item;
    const FD_FileItem& item = items_[static_cast<size_t>(asked.data)];
    if (asked.mask & LVIF_TEXT)
        asked.text = item.GetText(static_cast<FD_Column>(asked.subitem));
    if (asked.mask & LVIF_IMAGE)
        asked.image = folder_->GetIconIndex(item.id);
    asked.mask |= LVIF_DI_SETITEM;
}

// With the name, which a thumbnail has little room for.
void FD_FileView::OnGetInfoTip(NotifyHeader& header) {
    auto& tip = static_cast<ListViewInfoTip&>(header);
    const FD_FileItem* item = GetItem(tip.item);
    if (const std::string facts = item ? folder_->GetInfoTip(item->id) : ""; !facts.empty())
        tip.text = item->label + "\n" + facts;
}

// ---- Views

int FD_FileView::GetThumbnailSize() const {
    constexpr int sizes[] = {0, 60, 90, 170};
    static_assert(std::size(sizes) == ID_FILES_LARGE - ID_FILES_DETAILS + 1);
    return sizes[view_style_ - ID_FILES_DETAILS];
}

void FD_FileView::SetViewStyle(unsigned view) {
    constexpr int frame_room = 3;
    if (view == view_style_ || view < ID_FILES_DETAILS || view > ID_FILES_LARGE)
        return;
    view_style_ = view;
    icons_.clear();
    const int size = GetThumbnailSize();
    if (size == 0) {
        thumbnails_.Want({}, 0);
        ModifyStyle(window(), 0, LVS_REPORT);
    } else {
        // It has no pictures; its size alone spaces the items.
        ModifyStyle(window(), LVS_REPORT, 0);
        SetImageList(std::make_shared<ImageList>(Size{size + frame_room, size + frame_room}),
                     LVSIL_NORMAL);
    }
    Arrange();
    FitColumns();
    EnsureVisible(0);
}

FD_FileViewState FD_FileView::GetState() const {
    FD_FileViewState state = {
        .view_style = view_style_, .sort_column = sort_column_, .ascending = ascending_};
    for (int i = 0; i < FD_COLUMN_COUNT; i++)
        state.column_widths[i] = IsDragged(i) ? GetColumnWidth(i) : 0;
    return state;
}

void FD_FileView::RestoreState(const FD_FileViewState& state) {
    for (int i = 0; i < FD_COLUMN_COUNT; i++)
        if (state.column_widths[i] > 0)
            SetColumnWidth(i, state.column_widths[i]);
    SetViewStyle(state.view_style);
    SortBy(state.sort_column, state.ascending);
}

// ---- The widths of the columns

// The words of the others decide; the name has the rest.
void FD_FileView::FitColumns() {
    constexpr int around_text = 16;
    constexpr int arrow_width = 14;
    constexpr int widest_type = 160; // That of an odd file may be half its name.
    if (view_style_ != ID_FILES_DETAILS)
        return;
    const WindowContext context = GetDC(window());
    context->SelectFont(GetWindowFont(window()));
    for (const FD_Column column : {FD_SIZE_COLUMN, FD_TYPE_COLUMN, FD_DATE_COLUMN}) {
        const std::string title = GetHeaderItem(GetHeader(), column).text;
        int width = context->GetTextExtentPoint32(title).width + arrow_width;
        for (const FD_FileItem& item : items_)
            width = std::max(width, context->GetTextExtentPoint32(item.GetText(column)).width);
        if (column == FD_TYPE_COLUMN)
            width = std::min(width, widest_type);
        FitColumn(column, width + around_text);
    }
    FitName();
}

void FD_FileView::FitName() {
    constexpr int least = 120;
    int rest = GetClientRect(window()).width();
    for (const FD_Column column : {FD_SIZE_COLUMN, FD_TYPE_COLUMN, FD_DATE_COLUMN})
        rest -= GetColumnWidth(column);
    FitColumn(FD_NAME_COLUMN, std::max(rest, least));
}

void FD_FileView::FitColumn(FD_Column column, int width) {
    if (!IsDragged(column) && width != fitted_widths_[column])
        SetColumnWidth(column, fitted_widths_[column] = width);
}

bool FD_FileView::IsDragged(int column) const {
    return GetColumnWidth(column) != fitted_widths_[column];
}

void FD_FileView::OnSize(uint32_t, int, int) {
    Default();
    if (GetCapture() != GetHeader()) // The edge of a column stays under the mouse that drags it.
        FitName();
}

// ---- Thumbnails

std::vector<int> FD_FileView::GetItemsInSight() const {
    const int bottom = GetClientRect(window()).bottom;
    std::vector<int> indices;
    for (int index = GetTopIndex(); index < GetItemCount() && GetItemRect(index).top < bottom;
         index++)
        indices.push_back(index);
    return indices;
}

// Folders and empty files have none. Pipes and devices count as empty, so no worker waits on one.
void FD_FileView::RequestThumbnails() {
    std::vector<std::string> paths;
    for (const int index : GetItemsInSight())
        if (const FD_FileItem* item = GetItem(index); item && item->info && item->info->size > 0)
            paths.push_back(item->path);
    thumbnails_.Want(paths, GetThumbnailSize());
}

void FD_FileView::OnImageReply(const std::string& path) {
    for (const int index : GetItemsInSight())
        if (const FD_FileItem* item = GetItem(index); item && item->path == path) {
            const Rect cell = GetItemRect(index);
            InvalidateRect(window(), &cell);
        }
}

// ---- Selection

int FD_FileView::GetCurrentItem() const {
    return GetNextItem(-1, LVNI_SELECTED | LVNI_FOCUSED);
}

std::vector<std::string> FD_FileView::GetSelectedPaths(bool full) const {
    std::vector<std::string> paths;
    for (int index = GetNextItem(-1, LVNI_SELECTED); index >= 0;
         index = GetNextItem(index, LVNI_SELECTED))
        if (const FD_FileItem& item = *GetItem(index); !item.is_folder)
            paths.emplace_back(full ? item.path : PathStripPath(item.path));
    return paths;
}

void FD_FileView::Select(int index) {
    if (index >= 0)
        SetItemState(index, LVIS_SELECTED, LVIS_SELECTED);
}

int FD_FileView::SelectByName(std::string_view name, bool scroll) {
    const std::optional<ItemIdList> id = folder_ ? folder_->ParseDisplayName(name) : std::nullopt;
    int index = id ? GetItemCount() - 1 : -1;
    while (index >= 0 && GetItem(index)->id != *id)
        index--;
    Select(index);
    if (scroll)
        EnsureVisible(index);
    return index;
}

void FD_FileView::ClearSelection() {
    SetItemState(-1, 0, LVIS_SELECTED);
}

void FD_FileView::OnLButtonDown(WParam keys, LParam point) {
    DefWindowProc(WM_LBUTTONDOWN, click_adds_ ? keys | MK_CONTROL : keys, point);
}

void FD_FileView::OnBeginDrag() {
    if (const std::vector<std::string> paths = GetSelectedPaths(true); !paths.empty())
        DoDragDrop(window(), {{MakeFileDrop(paths)}},
                   DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK);
}

#include "platform/controls/tree_view.h"

#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/theme.h"
#include "platform/controls/tree_items.h"

namespace platform {
namespace {

constexpr int indent = 18;
constexpr int button_width = 16;

class TreeView : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    std::optional<LResult> HandleItems(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleInput(uint32_t message, WParam wparam, LParam lparam);

    TreeItem Insert(const TreeViewInsert& insert);
    bool Set(const TreeViewItem& item);
    bool Get(TreeViewItem& item);
    bool Delete(TreeItem handle);
    void DeleteChildren(TreeNode& node);
    void TellDeleted(const TreeNode& node);
    LResult Relative(uint32_t relation, TreeItem handle);
    bool Expand(TreeItem handle, uint32_t how, bool by_user);
    bool Select(TreeItem handle, uint32_t cause);
    LResult Tell(uint32_t code, uint32_t action, TreeNode* old_node, TreeNode* new_node);

    int RowHeight() const;
    int ImageWidth() const { return images_ ? images_->size().width + 3 : 0; }
    Rect RowRect(int row) const;
    int TextLeft(const TreeNode& node) const;
    Rect LabelRect(const TreeNode& node, int row) const;
    bool HasButton(const TreeNode& node) const;
    int RowAt(Point point);
    void ShowNode(TreeNode& node);
    void SetTop(int row);
    void ContentsChanged();
    void UpdateScrollBars();
    void Scroll(bool down, WParam wparam);

    void Press(Point point);
    void DoubleClick(Point point);
    bool PressKey(uint32_t key);
    void SelectRow(int row);
    void FindTyped(char32_t character);

    void Paint();
    void PaintRow(DeviceContext& context, const TreeNode& node, int row);

    TreeItems items_;
    ImageListHandle images_;
    TreeItem selected_ = 0;
    TreeItem hot_ = 0;
    int top_ = 0; // The first row in sight.
    int left_ = 0;
    int widest_ = 0;
    bool scroll_bars_valid_ = false;
};

LResult TreeView::Handle(uint32_t message, WParam wparam, LParam lparam) {
    if (const auto result = HandleItems(message, wparam, lparam))
        return *result;
    if (const auto result = HandleInput(message, wparam, lparam))
        return *result;
    switch (message) {
    case WM_DESTROY:
        Delete(TVI_ROOT);
        return 0;
    case WM_SETREDRAW:
        Default(message, wparam, lparam);
        if (wparam)
            ContentsChanged();
        return 0;
    case WM_SETFONT:
        Default(message, wparam, lparam);
        ContentsChanged();
        return 0;
    case WM_SIZE:
        ContentsChanged();
        return 0;
    case WM_ENABLE:
        Redraw();
        return 0;
    case WM_VSCROLL:
    case WM_HSCROLL:
        Scroll(message == WM_VSCROLL, wparam);
        return 0;
    case WM_ERASEBKGND:
        return 1;
    case WM_PAINT:
        Paint();
        return 0;
    default:
        return Default(message, wparam, lparam);
    }
}

std::optional<LResult> TreeView::HandleItems(uint32_t message, WParam wparam, LParam lparam) {
    const auto handle = static_cast<TreeItem>(lparam);
    switch (message) {
    case TVM_INSERTITEM:
        return static_cast<LResult>(Insert(*FromLParam<const TreeViewInsert>(lparam)));
    case TVM_DELETEITEM:
        return Delete(handle);
    case TVM_EXPAND:
        return Expand(handle, static_cast<uint32_t>(wparam), false);
    case TVM_GETITEMRECT: {
        Rect& rect = *FromLParam<Rect>(lparam);
        const TreeNode* node = items_.Find(*FromLParam<const TreeItem>(lparam));
        const int row = node ? items_.RowOf(node) : -1;
        rect = row < 0 ? Rect() : wparam ? LabelRect(*node, row) : RowRect(row);
        return row >= 0;
    }
    case TVM_GETCOUNT:
        return items_.count();
    case TVM_GETIMAGELIST:
        return AsLParam(&images_);
    case TVM_SETIMAGELIST:
        images_ = lparam ? *FromLParam<const ImageListHandle>(lparam) : nullptr;
        ContentsChanged();
        return 0;
    case TVM_GETNEXTITEM:
        return Relative(static_cast<uint32_t>(wparam), handle);
    case TVM_SELECTITEM:
        return Select(handle, TVC_UNKNOWN);
    case TVM_GETITEM:
        return Get(*FromLParam<TreeViewItem>(lparam));
    case TVM_SETITEM:
        return Set(*FromLParam<const TreeViewItem>(lparam));
    case TVM_HITTEST: {
        const int row = RowAt(*FromLParam<const Point>(lparam));
        return row < 0 ? 0
                       : static_cast<LResult>(items_.Rows()[static_cast<size_t>(row)]->item.handle);
    }
    case TVM_ENSUREVISIBLE:
        if (TreeNode* node = items_.Find(handle))
            ShowNode(*node);
        return items_.Find(handle) != nullptr;
    case TVM_SORTCHILDRENCB:
        if (TreeNode* node = items_.Find(wparam)) {
            items_.Sort(*node, *FromLParam<const TreeViewCompare>(lparam));
            Redraw();
            return 1;
        }
        return 0;
    default:
        return {};
    }
}

std::optional<LResult> TreeView::HandleInput(uint32_t message, WParam wparam, LParam lparam) {
    const Point point = PointOf(lparam);
    switch (message) {
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_LBUTTONDOWN:
        Press(point);
        return 0;
    case WM_LBUTTONDBLCLK:
        DoubleClick(point);
        return 0;
    case WM_MOUSEMOVE: {
        const int row = RowAt(point);
        const TreeItem hot = row < 0 ? 0 : items_.Rows()[static_cast<size_t>(row)]->item.handle;
        if (std::exchange(hot_, hot) != hot)
            Redraw();
        TrackMouseEvent(window(), TME_LEAVE);
        return 0;
    }
    case WM_MOUSELEAVE:
        hot_ = 0;
        Redraw();
        return 0;
    case WM_MOUSEWHEEL:
        if (!Has(WS_VSCROLL))
            return {};
        SetTop(top_ - static_cast<int16_t>(HighWord(wparam)) * system_metrics.wheel_lines / 120);
        return 0;
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        return {};
    case WM_CHAR:
        if (wparam > ' ')
            FindTyped(static_cast<char32_t>(wparam));
        return 0;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        Notify(message == WM_SETFOCUS ? NM_SETFOCUS : NM_KILLFOCUS);
        return 0;
    default:
        return {};
    }
}

// ---- Items

TreeItem TreeView::Insert(const TreeViewInsert& insert) {
    TreeNode* parent = items_.Find(insert.parent ? insert.parent : TVI_ROOT);
    if (!parent)
        return 0;
    TreeViewItem item = insert.item;
    item.state &= ~TVIS_SELECTED;
    const TreeItem handle = items_.Insert(*parent, insert.after, std::move(item))->item.handle;
    ContentsChanged();
    return handle;
}

bool TreeView::Set(const TreeViewItem& item) {
    TreeNode* node = items_.Find(item.handle);
    if (!node || !node->parent)
        return false;
    TreeViewItem& own = node->item;
    if (item.mask & TVIF_TEXT)
        own.text = item.text;
    if (item.mask & TVIF_IMAGE)
        own.image = item.image;
    if (item.mask & TVIF_SELECTEDIMAGE)
        own.selected_image = item.selected_image;
    if (item.mask & TVIF_CHILDREN)
        own.children = item.children;
    if (item.mask & TVIF_PARAM)
        own.data = item.data;
    if (item.mask & TVIF_STATE) {
        own.state = (own.state & ~item.state_mask) | (item.state & item.state_mask);
        items_.RowsChanged();
    }
    ContentsChanged();
    return true;
}

bool TreeView::Get(TreeViewItem& item) {
    const TreeNode* node = items_.Find(item.handle);
    if (!node || !node->parent)
        return false;
    const uint32_t mask = item.mask;
    item = node->item;
    item.mask = mask;
    if (item.handle == selected_)
        item.state |= TVIS_SELECTED;
    if (!node->children.empty())
        item.children = 1;
    return true;
}

LResult TreeView::Tell(uint32_t code, uint32_t action, TreeNode* old_node, TreeNode* new_node) {
    TreeViewNotice notice;
    notice.action = action;
    if (old_node)
        notice.old_item = old_node->item;
    if (new_node)
        notice.new_item = new_node->item;
    return Notify(code, notice);
}

void TreeView::TellDeleted(const TreeNode& node) {
    for (const auto& child : node.children)
        TellDeleted(*child);
    if (node.parent)
        Tell(TVN_DELETEITEM, 0, const_cast<TreeNode*>(&node), nullptr);
}

void TreeView::DeleteChildren(TreeNode& node) {
    for (const auto& child : node.children)
        TellDeleted(*child);
    items_.RemoveChildren(node);
}

// The selection moves to what stands nearest.
bool TreeView::Delete(TreeItem handle) {
    TreeNode* node = items_.Find(handle);
    if (!node)
        return false;
    if (!node->parent) {
        selected_ = hot_ = 0;
        DeleteChildren(*node);
        top_ = left_ = 0;
        ContentsChanged();
        return true;
    }
    const TreeNode* selected = items_.Find(selected_);
    if (selected && selected->IsWithin(node)) {
        TreeNode* next = items_.Relative(*node, TVGN_NEXT);
        next = next ? next : items_.Relative(*node, TVGN_PREVIOUS);
        next = next ? next : items_.Relative(*node, TVGN_PARENT);
        Select(next ? next->item.handle : 0, TVC_UNKNOWN);
    }
    node = items_.Find(handle);
    if (!node)
        return true;
    TellDeleted(*node);
    items_.Remove(*node);
    ContentsChanged();
    return true;
}

LResult TreeView::Relative(uint32_t relation, TreeItem handle) {
    const auto handle_of = [](const TreeNode* node) {
        return node ? static_cast<LResult>(node->item.handle) : 0;
    };
    if (relation == TVGN_CARET)
        return static_cast<LResult>(selected_);
    if (relation == TVGN_ROOT)
        return handle_of(items_.Relative(items_.root(), TVGN_CHILD));
    if (relation == TVGN_FIRSTVISIBLE) {
        const auto& rows = items_.Rows();
        return static_cast<size_t>(top_) < rows.size() ? handle_of(rows[static_cast<size_t>(top_)])
                                                       : 0;
    }
    TreeNode* node = items_.Find(handle);
    return node ? handle_of(items_.Relative(*node, relation)) : 0;
}

// A program that opens an item for the second time does it quietly.
bool TreeView::Expand(TreeItem handle, uint32_t how, bool by_user) {
    TreeNode* node = items_.Find(handle);
    if (!node || !node->parent)
        return false;
    uint32_t action = how & 3;
    if (action == TVE_TOGGLE)
        action = node->IsOpen() ? TVE_COLLAPSE : TVE_EXPAND;
    const bool open = action == TVE_EXPAND;
    const bool changes = node->IsOpen() != open;
    const bool tells = changes && (by_user || !open || !(node->item.state & TVIS_EXPANDEDONCE));
    if (tells && Tell(TVN_ITEMEXPANDING, action, nullptr, node) != 0)
        return false;
    node = items_.Find(handle);
    if (!node)
        return false;
    const TreeNode* selected = items_.Find(selected_);
    if (!open && selected && selected != node && selected->IsWithin(node))
        Select(handle, TVC_UNKNOWN);
    node = items_.Find(handle);
    if (!node)
        return false;
    if (open && node->children.empty()) {
        node->item.state |= TVIS_EXPANDEDONCE;
        Redraw();
        return false;
    }
    node->item.state = open ? node->item.state | TVIS_EXPANDED | TVIS_EXPANDEDONCE
                            : node->item.state & ~TVIS_EXPANDED;
    if (!open && how & TVE_COLLAPSERESET) {
        DeleteChildren(*node);
        node->item.state &= ~TVIS_EXPANDEDONCE;
    }
    items_.RowsChanged();
    ContentsChanged();
    if (tells)
        Tell(TVN_ITEMEXPANDED, action, nullptr, node);
    return true;
}

bool TreeView::Select(TreeItem handle, uint32_t cause) {
    TreeNode* node = handle ? items_.Find(handle) : nullptr;
    if (handle && (!node || !node->parent))
        return false;
    if (handle == selected_)
        return true;
    if (Tell(TVN_SELCHANGING, cause, items_.Find(selected_), node) != 0)
        return false;
    node = handle ? items_.Find(handle) : nullptr;
    if (handle && !node)
        return false;
    TreeNode* old = items_.Find(std::exchange(selected_, handle));
    if (node)
        ShowNode(*node);
    Redraw();
    Tell(TVN_SELCHANGED, cause, old, node);
    return true;
}

// ---- Places

int TreeView::RowHeight() const {
    return std::max(LineHeight() + 3, images_ ? images_->size().height + 2 : 0);
}

Rect TreeView::RowRect(int row) const {
    const int height = RowHeight();
    const int top = (row - top_) * height;
    return {0, top, client().right, top + height};
}

bool TreeView::HasButton(const TreeNode& node) const {
    return Has(TVS_HASBUTTONS) && (node.item.children != 0 || !node.children.empty()) &&
           (node.parent->parent || Has(TVS_LINESATROOT));
}

int TreeView::TextLeft(const TreeNode& node) const {
    const int buttons = Has(TVS_HASBUTTONS) && Has(TVS_LINESATROOT) ? button_width : 4;
    return buttons + node.Depth() * indent + ImageWidth() - left_;
}

Rect TreeView::LabelRect(const TreeNode& node, int row) const {
    const Rect place = RowRect(row);
    const int left = TextLeft(node);
    const WindowContext context = GetDC(0);
    context->SelectFont(font());
    const int width = context->GetTextExtentPoint32(node.item.text).width;
    return {left, place.top, left + width + 8, place.bottom};
}

int TreeView::RowAt(Point point) {
    if (!client().Contains(point))
        return -1;
    const int row = top_ + point.y / RowHeight();
    return row < static_cast<int>(items_.Rows().size()) ? row : -1;
}

void TreeView::ShowNode(TreeNode& node) {
    for (TreeNode* above = node.parent; above && above->parent; above = above->parent)
        if (!above->IsOpen()) {
            above->item.state |= TVIS_EXPANDED | TVIS_EXPANDEDONCE;
            items_.RowsChanged();
            ContentsChanged();
        }
    const int row = items_.RowOf(&node);
    const int page = std::max(client().height() / RowHeight(), 1);
    if (row < top_)
        SetTop(row);
    else if (row >= top_ + page)
        SetTop(row - page + 1);
}

void TreeView::SetTop(int row) {
    top_ = row;
    UpdateScrollBars();
    Redraw();
}

// The scroll bars follow with the next painting, so that adding many items costs little.
void TreeView::ContentsChanged() {
    scroll_bars_valid_ = false;
    Redraw();
}

void TreeView::UpdateScrollBars() {
    scroll_bars_valid_ = true;
    const auto& rows = items_.Rows();
    const int count = static_cast<int>(rows.size());
    const int page = std::max(client().height() / RowHeight(), 1);
    top_ = std::clamp(top_, 0, std::max(count - page, 0));
    if (count > page || Has(WS_VSCROLL))
        SetScrollInfo(window(), SB_VERT,
                      {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                       .maximum = std::max(count - 1, 0),
                       .page = count > page ? page : count + 1,
                       .position = top_});
    widest_ = 0;
    for (int row = top_; row < std::min(top_ + page + 1, count); row++)
        widest_ = std::max(widest_, LabelRect(*rows[static_cast<size_t>(row)], row).right + left_);
    const int width = client().width();
    left_ = std::clamp(left_, 0, std::max(widest_ - width, 0));
    if (widest_ > width || Has(WS_HSCROLL))
        SetScrollInfo(window(), SB_HORZ,
                      {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                       .maximum = std::max(widest_ - 1, 0),
                       .page = std::max(width, 1),
                       .position = left_});
}

void TreeView::Scroll(bool down, WParam wparam) {
    const int line = down ? 1 : indent;
    const int page = down ? std::max(client().height() / RowHeight() - 1, 1) : client().width();
    int place = down ? top_ : left_;
    switch (LowWord(wparam)) {
    case SB_LINEUP:
        place -= line;
        break;
    case SB_LINEDOWN:
        place += line;
        break;
    case SB_PAGEUP:
        place -= page;
        break;
    case SB_PAGEDOWN:
        place += page;
        break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        place = HighWord(wparam);
        break;
    case SB_TOP:
        place = 0;
        break;
    case SB_BOTTOM:
        place = 1 << 28;
        break;
    default:
        return;
    }
    (down ? top_ : left_) = place;
    UpdateScrollBars();
    Redraw();
}

// ---- Input

void TreeView::Press(Point point) {
    SetFocus(window());
    const int row = RowAt(point);
    if (row < 0)
        return;
    const TreeNode& node = *items_.Rows()[static_cast<size_t>(row)];
    const int button = TextLeft(node) - ImageWidth();
    if (HasButton(node) && point.x >= button - button_width && point.x < button)
        Expand(node.item.handle, TVE_TOGGLE, true);
    else if (point.x >= button)
        Select(node.item.handle, TVC_BYMOUSE);
}

void TreeView::DoubleClick(Point point) {
    const int row = RowAt(point);
    if (row >= 0)
        Expand(items_.Rows()[static_cast<size_t>(row)]->item.handle, TVE_TOGGLE, true);
    Notify(NM_DBLCLK);
}

void TreeView::SelectRow(int row) {
    const auto& rows = items_.Rows();
    if (!rows.empty())
        Select(rows[static_cast<size_t>(std::clamp(row, 0, static_cast<int>(rows.size()) - 1))]
                   ->item.handle,
               TVC_BYKEYBOARD);
}

bool TreeView::PressKey(uint32_t key) {
    TreeNode* node = items_.Find(selected_);
    const int row = node ? items_.RowOf(node) : -1;
    const int page = std::max(client().height() / RowHeight() - 1, 1);
    switch (key) {
    case VK_UP:
        SelectRow(row - 1);
        return true;
    case VK_DOWN:
        SelectRow(row + 1);
        return true;
    case VK_PRIOR:
        SelectRow(row - page);
        return true;
    case VK_NEXT:
        SelectRow(row + page);
        return true;
    case VK_HOME:
        SelectRow(0);
        return true;
    case VK_END:
        SelectRow(1 << 28);
        return true;
    case VK_LEFT:
        if (node && node->IsOpen())
            Expand(selected_, TVE_COLLAPSE, true);
        else if (node && node->parent->parent)
            Select(node->parent->item.handle, TVC_BYKEYBOARD);
        return true;
    case VK_RIGHT:
        if (node && !node->IsOpen())
            Expand(selected_, TVE_EXPAND, true);
        else if (node)
            SelectRow(row + 1);
        return true;
    case VK_RETURN:
        Notify(NM_RETURN);
        return true;
    default:
        return false;
    }
}

void TreeView::FindTyped(char32_t character) {
    std::string start;
    AppendCharacter(start, character);
    const auto& rows = items_.Rows();
    const int row = items_.RowOf(items_.Find(selected_));
    for (size_t i = 1; i <= rows.size(); i++) {
        const size_t next = (static_cast<size_t>(row + static_cast<int>(i))) % rows.size();
        if (StartsWithNoCase(rows[next]->item.text, start)) {
            SelectRow(static_cast<int>(next));
            return;
        }
    }
}

// ---- Drawing

void TreeView::Paint() {
    if (!scroll_bars_valid_)
        UpdateScrollBars();
    const PaintStruct paint = BeginPaint(window());
    if (!paint.context)
        return;
    DeviceContext& context = *paint.context;
    context.FillRect(client(), GetTheme().field);
    context.SelectFont(font());
    context.SetTransparent(true);
    const auto& rows = items_.Rows();
    const int height = RowHeight();
    const int first = top_ + paint.rect.top / height;
    const int last = top_ + (paint.rect.bottom + height - 1) / height;
    for (int row = first; row < std::min(last, static_cast<int>(rows.size())); row++)
        PaintRow(context, *rows[static_cast<size_t>(row)], row);
}

void TreeView::PaintRow(DeviceContext& context, const TreeNode& node, int row) {
    const Theme& theme = GetTheme();
    const Rect label = LabelRect(node, row);
    const bool selected = node.item.handle == selected_;
    const bool marked = selected && (HasFocus() || Has(TVS_SHOWSELALWAYS));
    const int picture = label.left - ImageWidth();
    if (HasButton(node))
        DrawArrow(context, {picture - button_width, label.top, picture, label.bottom},
                  node.IsOpen() ? Direction::down : Direction::right, theme.text);
    const int image =
        selected && node.item.selected_image >= 0 ? node.item.selected_image : node.item.image;
    if (images_ && image >= 0)
        context.DrawImage(*images_, image,
                          {picture, label.top + (label.height() - images_->size().height) / 2},
                          OverlayOf(node.item.state), node.item.state & TVIS_CUT ? 128 : 255);
    if (marked)
        context.FillRect(label, HasFocus() ? theme.accent : theme.faded_selection);
    else if (node.item.handle == hot_)
        context.FillRect(label, theme.hot);
    context.SetTextColor(!IsEnabled()           ? theme.grey_text
                         : marked && HasFocus() ? theme.accent_text
                                                : theme.text);
    context.DrawText(node.item.text, Inflate(label, -4, 0),
                     DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

} // namespace

void RegisterTreeView() {
    RegisterControl<TreeView>("SysTreeView32");
}

} // namespace platform

#include "platform/controls/tree_view.h"

#include <algorithm>

#include "platform/controls/tree_view_window.h"

namespace platform {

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
    case WM_SIZE:
        ContentsChanged();
        return 0;
    case WM_PAINT:
        if (!scroll_bars_valid_)
            UpdateScrollBars();
        return Control::Handle(message, wparam, lparam);
    case WM_VSCROLL:
    case WM_HSCROLL:
        Scroll(message == WM_VSCROLL, wparam);
        return 0;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

void TreeView::FontChanged() {
    items_.ForgetWidths();
    ContentsChanged();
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
    case TVM_GETCOUNT:
        return items_.count();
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
    if (item.mask & TVIF_TEXT) {
        own.text = item.text;
        node->text_width = -1;
    }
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
    return true;
}

bool TreeView::Select(TreeItem handle, uint32_t cause) {
    TreeNode* node = handle ? items_.Find(handle) : nullptr;
    if (handle && (!node || !node->parent))
        return false;
    if (handle == selected_)
        return true;
    TreeNode* old = items_.Find(std::exchange(selected_, handle));
    if (node)
        ShowNode(*node);
    Redraw();
    Tell(TVN_SELCHANGED, cause, old, node);
    return true;
}

void RegisterTreeView() {
    RegisterControl<TreeView>("SysTreeView32");
}

} // namespace platform

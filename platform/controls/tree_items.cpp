#include "platform/controls/tree_items.h"

#include <algorithm>
#include <atomic>

namespace platform {
namespace {

// One row of numbers for all trees, so no handle ever fits into another tree by chance.
TreeItem NewHandle() {
    static std::atomic<TreeItem> newest = 0x100000000;
    return ++newest;
}

void Renumber(TreeNode& parent, size_t first = 0) {
    for (size_t i = first; i < parent.children.size(); i++)
        parent.children[i]->place = i;
}

} // namespace

int TreeNode::Depth() const {
    int depth = -1;
    for (const TreeNode* node = parent; node; node = node->parent)
        depth++;
    return depth;
}

bool TreeNode::IsWithin(const TreeNode* other) const {
    for (const TreeNode* node = this; node; node = node->parent)
        if (node == other)
            return true;
    return false;
}

TreeNode* TreeItems::Find(TreeItem handle) {
    if (handle == TVI_ROOT)
        return &root_;
    const auto found = nodes_.find(handle);
    return found == nodes_.end() ? nullptr : found->second;
}

TreeNode* TreeItems::Insert(TreeNode& parent, TreeItem after, TreeViewItem item) {
    auto node = std::make_unique<TreeNode>();
    TreeNode* made = node.get();
    item.handle = NewHandle();
    made->item = std::move(item);
    made->parent = &parent;
    size_t place = parent.children.size();
    if (const TreeNode* before = after == TVI_LAST ? nullptr : Find(after);
        before && before->parent == &parent)
        place = before->place + 1;
    parent.children.insert(parent.children.begin() + static_cast<ptrdiff_t>(place),
                           std::move(node));
    Renumber(parent, place);
    nodes_[made->item.handle] = made;
    RowsChanged();
    return made;
}

void TreeItems::Forget(const TreeNode& node) {
    for (const auto& child : node.children)
        Forget(*child);
    nodes_.erase(node.item.handle);
}

void TreeItems::Remove(TreeNode& node) {
    Forget(node);
    TreeNode& parent = *node.parent;
    const size_t place = node.place;
    parent.children.erase(parent.children.begin() + static_cast<ptrdiff_t>(place));
    Renumber(parent, place);
    RowsChanged();
}

void TreeItems::RemoveChildren(TreeNode& node) {
    for (const auto& child : node.children)
        Forget(*child);
    node.children.clear();
    RowsChanged();
}

void TreeItems::Sort(TreeNode& parent, const TreeViewCompare& compare) {
    std::stable_sort(
        parent.children.begin(), parent.children.end(),
        [&](const auto& a, const auto& b) { return compare(a->item.data, b->item.data) < 0; });
    Renumber(parent);
    RowsChanged();
}

TreeNode* TreeItems::Relative(TreeNode& node, uint32_t relation) {
    if (relation == TVGN_CHILD)
        return node.children.empty() ? nullptr : node.children.front().get();
    if (!node.parent)
        return nullptr;
    if (relation == TVGN_PARENT)
        return node.parent->parent ? node.parent : nullptr;
    const auto& siblings = node.parent->children;
    if (relation == TVGN_NEXT)
        return node.place + 1 < siblings.size() ? siblings[node.place + 1].get() : nullptr;
    if (relation == TVGN_PREVIOUS)
        return node.place > 0 ? siblings[node.place - 1].get() : nullptr;
    return nullptr;
}

void TreeItems::AddRows(const TreeNode& parent) {
    for (const auto& child : parent.children) {
        rows_.push_back(child.get());
        if (child->IsOpen())
            AddRows(*child);
    }
}

const std::vector<TreeNode*>& TreeItems::Rows() {
    if (!rows_valid_) {
        rows_.clear();
        AddRows(root_);
        rows_valid_ = true;
    }
    return rows_;
}

void TreeItems::ForgetWidths() {
    for (const auto& [handle, node] : nodes_)
        node->text_width = -1;
}

int TreeItems::RowOf(const TreeNode* node) {
    const auto& rows = Rows();
    const auto found = std::find(rows.begin(), rows.end(), node);
    return found == rows.end() ? -1 : static_cast<int>(found - rows.begin());
}

} // namespace platform

// The contents of a tree view: items by handle, and the rows that open items make of them.
#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "platform/controls/tree_view.h"

namespace platform {

struct TreeNode {
    TreeViewItem item;
    TreeNode* parent = nullptr; // None for the root, which is never seen.
    std::vector<std::unique_ptr<TreeNode>> children;
    size_t place = 0;            // Among its siblings.
    mutable int text_width = -1; // In pixels; -1 until it is measured.

    bool IsOpen() const { return item.state & TVIS_EXPANDED; }
    int Depth() const;
    bool IsWithin(const TreeNode* other) const; // It, or something below it.
};

class TreeItems {
public:
    TreeItems() { root_.item.state = TVIS_EXPANDED; }

    TreeNode& root() { return root_; }
    int count() const { return static_cast<int>(nodes_.size()); }
    TreeNode* Find(TreeItem handle); // None when it is gone. TVI_ROOT is the root.

    TreeNode* Insert(TreeNode& parent, TreeItem after, TreeViewItem item);
    void Remove(TreeNode& node); // With all below it.
    void RemoveChildren(TreeNode& node);
    void Sort(TreeNode& parent, const TreeViewCompare& compare);
    TreeNode* Relative(TreeNode& node, uint32_t relation); // Sibling, parent or child.

    // What can be seen when nothing is scrolled away, from the top down.
    const std::vector<TreeNode*>& Rows();
    int RowOf(const TreeNode* node); // -1 within a closed item.
    void RowsChanged() { rows_valid_ = false; }
    void ForgetWidths(); // Another font.

private:
    void Forget(const TreeNode& node);
    void AddRows(const TreeNode& parent);

    TreeNode root_;
    std::unordered_map<TreeItem, TreeNode*> nodes_;
    std::vector<TreeNode*> rows_;
    bool rows_valid_ = false;
};

} // namespace platform

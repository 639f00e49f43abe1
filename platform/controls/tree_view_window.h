// The window of a tree view. tree_view.cpp has its messages and items, tree_view_rows.cpp the rows
// on the screen and what a person does with them.
#pragma once

#include <optional>

#include "platform/controls/tree_items.h"
#include "platform/controls/typed_start.h"

namespace platform {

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
    void FindTyped();

    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void FocusChanged(bool) override { Redraw(); }
    void FontChanged() override;
    void PaintRow(DeviceContext& context, const TreeNode& node, int row);

    TreeItems items_;
    ImageListHandle images_;
    TreeItem selected_ = 0;
    TreeItem hot_ = 0;
    TypedStart typed_;
    int top_ = 0; // The first row in sight.
    int left_ = 0;
    int widest_ = 0; // The right edge of the longest text.
    bool scroll_bars_valid_ = false;
};

} // namespace platform

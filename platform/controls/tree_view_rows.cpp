#include <algorithm>

#include "platform/base/text.h"
#include "platform/controls/theme.h"
#include "platform/controls/tree_view_window.h"

namespace platform {
namespace {

constexpr int indent = 18;
constexpr int button_width = 16;

} // namespace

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
    if (node.text_width < 0) {
        const WindowContext context = GetDC(0);
        context->SelectFont(font());
        node.text_width = context->GetTextExtentPoint32(node.item.text).width;
    }
    return {left, place.top, left + node.text_width + 8, place.bottom};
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
    const bool new_contents = !std::exchange(scroll_bars_valid_, true);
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
    // All rows count, not only those in sight: these change with the scroll bars.
    if (new_contents) {
        widest_ = 0;
        for (const TreeNode* node : rows)
            widest_ = std::max(widest_, LabelRect(*node, 0).right + left_);
    }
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
    const int thumb = PlaceOfThumb(window(), down ? SB_VERT : SB_HORZ, HighWord(wparam));
    int& place = down ? top_ : left_;
    place = PositionAfter(LowWord(wparam), place, line, page, thumb);
    UpdateScrollBars();
    Redraw();
}

// ---- Input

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
        SetTop(top_ + WheelLines(wparam));
        return 0;
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        return {};
    case WM_CHAR:
        if (typed_.Add(static_cast<char32_t>(wparam)))
            FindTyped();
        return 0;
    default:
        return {};
    }
}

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
    default:
        return false;
    }
}

void TreeView::FindTyped() {
    const auto& rows = items_.Rows();
    const int row = typed_.SearchBehind(items_.RowOf(items_.Find(selected_)));
    for (size_t i = 1; i <= rows.size(); i++) {
        const size_t next = (static_cast<size_t>(row + static_cast<int>(i))) % rows.size();
        if (StartsWithNoCase(rows[next]->item.text, typed_.text())) {
            SelectRow(static_cast<int>(next));
            return;
        }
    }
}

// ---- Drawing

void TreeView::Describe(Accessible& object) {
    object.role = AccessibleRole::tree;
    const auto& rows = items_.Rows();
    for (int row = top_; row < static_cast<int>(rows.size()) && RowRect(row).top < client().bottom;
         row++) {
        const TreeNode& node = *rows[static_cast<size_t>(row)];
        const bool selected = node.item.handle == selected_;
        AddItem(object, node.item.text, RowRect(row), selected, selected);
        if (HasButton(node))
            object.parts.back().expanded = node.IsOpen();
    }
}

void TreeView::Paint(DeviceContext& context) {
    const Rect outdated = context.GetClipBox();
    context.FillRect(client(), GetTheme().field);
    context.SelectFont(font());
    context.SetTransparent(true);
    const auto& rows = items_.Rows();
    const int height = RowHeight();
    const int first = top_ + outdated.top / height;
    const int last = top_ + (outdated.bottom + height - 1) / height;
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
                          OverlayOf(node.item.state));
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

} // namespace platform

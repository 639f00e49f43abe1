#include <algorithm>

#include "platform/controls/list_view_window.h"

namespace platform {
namespace {

constexpr int cell_gap = 20;   // Between two pictures beside each other.
constexpr int icon_margin = 5; // Above and below a picture.
constexpr int narrowest_cell = 75;
constexpr Size usual_icon = {32, 32};

// The positions of a scroll bar travel in 16 bits, so a long list of pictures scrolls in steps.
constexpr int icon_step = 8;

} // namespace

int ListView::HeaderHeight() const {
    return IsReport() ? LineHeight() + 8 : 0;
}

Rect ListView::View() const {
    Rect view = client();
    view.top = std::min(HeaderHeight(), view.bottom);
    return view;
}

Size ListView::CellSize() const {
    if (IsReport()) {
        const int picture = images_[LVSIL_SMALL] ? images_[LVSIL_SMALL]->size().height : 0;
        return {std::max(TotalWidth(), 1), std::max(LineHeight() + 2, picture + 1)};
    }
    const Size picture = images_[LVSIL_NORMAL] ? images_[LVSIL_NORMAL]->size() : usual_icon;
    // What a row has to spare is shared out among its cells, which helps their labels.
    const int least = std::max(picture.width + cell_gap, narrowest_cell);
    const int room = std::max(client().width(), least);
    return {room / (room / least), picture.height + 2 * icon_margin + LineHeight() + 8};
}

int ListView::PerRow() const {
    return IsReport() ? 1 : std::max(client().width() / CellSize().width, 1);
}

int ListView::TotalWidth() const {
    const auto columns = static_cast<WParam>(SendMessage(header_, HDM_GETITEMCOUNT));
    Rect last;
    return columns && SendMessage(header_, HDM_GETITEMRECT, columns - 1, AsLParam(&last))
               ? last.right
               : 0;
}

// ---- From items to places and back

Rect ListView::CellOf(int index) const {
    const Size size = CellSize();
    const Rect view = View();
    if (IsReport())
        return MakeRect({-left_, view.top + index * size.height - top_}, size);
    const int per_row = PerRow();
    return MakeRect({index % per_row * size.width, index / per_row * size.height - top_}, size);
}

Rect ListView::PartOf(int index, int part) {
    const Rect cell = CellOf(index);
    if (part == LVIR_BOUNDS)
        return cell;
    if (IsReport()) {
        const int picture = images_[LVSIL_SMALL] ? images_[LVSIL_SMALL]->size().width + 4 : 0;
        Rect first = ColumnOf(index, 0);
        if (part == LVIR_ICON)
            return {first.left + 2, first.top, first.left + 2 + picture, first.bottom};
        first.left += 2 + picture;
        return first;
    }
    const Size picture = images_[LVSIL_NORMAL] ? images_[LVSIL_NORMAL]->size() : usual_icon;
    const int bottom = cell.top + picture.height + 2 * icon_margin;
    if (part == LVIR_ICON)
        return {cell.left + 4, cell.top, cell.right - 4, bottom};
    Rect label = {cell.left + 2, bottom + 1, cell.right - 2, bottom + 3 + LineHeight()};
    // The item with the focus shows its whole text.
    if (index == focused_ && HasFocus()) {
        const WindowContext context = GetDC(0);
        context->SelectFont(font());
        std::string text = TextOf(index, 0);
        Rect needed = label;
        context->DrawText(text, needed, DT_WORDBREAK | DT_CENTER | DT_NOPREFIX | DT_CALCRECT);
        label.bottom = std::max(label.bottom, needed.bottom + 2);
    }
    return label;
}

Rect ListView::ColumnOf(int index, int column) const {
    const Rect row = CellOf(index);
    Rect place;
    SendMessage(header_, HDM_GETITEMRECT, static_cast<WParam>(column), AsLParam(&place));
    return {row.left + place.left, row.top, row.left + place.right, row.bottom};
}

int ListView::ItemAt(Point point) const {
    if (!View().Contains(point))
        return -1;
    const auto [first, last] = ItemsIn({point.x, point.y, point.x + 1, point.y + 1});
    for (int i = first; i < last; i++) {
        Rect hit = CellOf(i);
        if (!IsReport())
            hit = Inflate(hit, -cell_gap / 4, -2);
        else if (!(extended_ & LVS_EX_FULLROWSELECT))
            hit = ColumnOf(i, 0);
        if (hit.Contains(point))
            return i;
    }
    return -1;
}

std::pair<int, int> ListView::ItemsIn(const Rect& rect) const {
    const Size size = CellSize();
    const int start = View().top - top_;
    const int per_row = PerRow();
    const int first = std::max(rect.top - start, 0) / size.height * per_row;
    const int last = ((std::max(rect.bottom - start, 0) + size.height - 1) / size.height) * per_row;
    return {std::min(first, count()), std::min(last, count())};
}

void ListView::RedrawItem(int index) {
    if (!HasItem(index))
        return;
    Rect cell = CellOf(index);
    if (!IsReport() && index == focused_)
        cell.bottom = client().bottom; // Its long label may hang over others.
    cell.right = std::max(cell.right, IsReport() ? client().right : 0);
    const Rect seen = Intersect(cell, View());
    if (!seen.empty())
        Redraw(seen);
}

// ---- Scrolling

void ListView::Arrange() {
    const bool report = IsReport();
    if (std::exchange(arranged_as_report_, report) != report)
        top_ = left_ = 0;
    UpdateScrollBars(); // A bar that comes or goes changes the client area.
    const int width = std::max(client().width() + left_, TotalWidth());
    const int height = HeaderHeight();
    if (height > 0) {
        MoveWindow(header_, {-left_, 0, width - left_, height});
        ShowWindow(header_, SW_SHOWNA);
    } else {
        ShowWindow(header_, SW_HIDE);
    }
    Redraw();
}

void ListView::UpdateScrollBars() {
    const Size cell = CellSize();
    const int step = IsReport() ? cell.height : icon_step;
    const Rect view = View();
    const int rows = (count() + PerRow() - 1) / PerRow();
    const int64_t total = int64_t{rows} * cell.height;
    const int units = static_cast<int>((total + step - 1) / step);
    const int page = std::max(view.height() / step, 1);
    const int last = std::max(units - page, 0) * step;
    top_ = std::clamp(top_, 0, last);
    if (last > 0 || Has(WS_VSCROLL))
        SetScrollInfo(window(), SB_VERT,
                      {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                       .maximum = std::max(units - 1, 0),
                       .page = last > 0 ? page : units + 1,
                       .position = top_ / step});
    const int width = IsReport() ? TotalWidth() : 0;
    const int room = View().width(); // The other bar may have come or gone.
    left_ = std::clamp(left_, 0, std::max(width - room, 0));
    if (width > room || Has(WS_HSCROLL))
        SetScrollInfo(window(), SB_HORZ,
                      {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                       .maximum = std::max(width - 1, 0),
                       .page = std::max(room, 1),
                       .position = left_});
}

void ListView::ScrollTo(int left, int top) {
    const int old_left = left_;
    const int old_top = top_;
    const int step = IsReport() ? CellSize().height : icon_step;
    left_ = std::max(left, 0);
    top_ = std::max(top, 0) / step * step;
    UpdateScrollBars();
    if (left_ != old_left)
        Arrange();
    else if (top_ != old_top)
        Redraw(View());
    if (HasItem(hot_)) // Another one has come under the mouse.
        SetHot(ItemAt(ScreenToClient(window(), GetCursorPos())));
}

void ListView::ShowItem(int index) {
    if (!HasItem(index))
        return;
    const Rect cell = CellOf(index);
    const Rect view = View();
    const int step = IsReport() ? CellSize().height : icon_step;
    if (cell.top < view.top)
        ScrollTo(left_, top_ + cell.top - view.top);
    else if (cell.bottom > view.bottom)
        ScrollTo(left_,
                 std::min(top_ + cell.bottom - view.bottom + step - 1, top_ + cell.top - view.top));
}

void ListView::Scroll(int bar, WParam wparam) {
    const bool down = bar == SB_VERT;
    const Rect view = View();
    const int line = !down ? 16 : IsReport() ? CellSize().height : CellSize().height / 2;
    const int page = std::max((down ? view.height() : view.width()) - line, line);
    const int step = !down ? 1 : IsReport() ? CellSize().height : icon_step;
    const int thumb = PlaceOfThumb(window(), bar, HighWord(wparam)) * step;
    const int place = PositionAfter(LowWord(wparam), down ? top_ : left_, line, page, thumb);
    ScrollTo(down ? left_ : place, down ? place : top_);
}

} // namespace platform

#include "platform/controls/list_box.h"

#include <climits>

#include "platform/base/text.h"
#include "platform/controls/list_box_window.h"
#include "platform/controls/theme.h"

namespace platform {

ListBox::Owner ListBox::GetOwner() const {
    return {parent(), window(), ODT_LISTBOX};
}

BrushHandle ListBox::AskListColours(DeviceContext& context) const {
    return AskColours(WM_CTLCOLORLISTBOX, context);
}

bool ListBox::IsOwnerDrawn() const {
    return style() & (LBS_OWNERDRAWFIXED | LBS_OWNERDRAWVARIABLE);
}

bool ListBox::HasTexts() const {
    return !IsOwnerDrawn() || Has(LBS_HASSTRINGS);
}

bool ListBox::HasSeveral() const {
    return Has(LBS_EXTENDEDSEL);
}

LResult ListBox::Handle(uint32_t message, WParam wparam, LParam lparam) {
    if (const auto result = HandleItems(message, wparam, lparam))
        return *result;
    if (const auto result = HandleSelection(message, wparam, lparam))
        return *result;
    if (const auto result = HandleInput(message, wparam, lparam))
        return *result;
    switch (message) {
    case WM_CREATE:
        Create();
        return 0;
    case WM_DESTROY:
        Reset();
        return 0;
    case WM_SETREDRAW:
        redraw_ = wparam != 0;
        Default(message, wparam, lparam);
        if (redraw_)
            Contents();
        return 0;
    case WM_SIZE:
        UpdateScrollBar();
        Redraw();
        return 0;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

void ListBox::FontChanged() {
    if (!IsOwnerDrawn())
        item_height_ = LineHeight() + 2;
    UpdateScrollBar();
    Redraw();
}

void ListBox::EnableChanged() {
    Changed(0, INT_MAX, ODA_DRAWENTIRE);
}

std::optional<LResult> ListBox::HandleItems(uint32_t message, WParam wparam, LParam lparam) {
    const int index = static_cast<int>(wparam);
    const bool valid = items_.Has(index);
    switch (message) {
    case LB_ADDSTRING:
        return Insert(Has(LBS_SORT) && HasTexts()
                          ? items_.SortedPlace(FromLParam<const char>(lparam))
                          : items_.size(),
                      lparam);
    case LB_INSERTSTRING:
        if (index > items_.size())
            return LB_ERR;
        return Insert(index < 0 ? items_.size() : index, lparam);
    case LB_DELETESTRING:
        return valid ? Remove(index) : LB_ERR;
    case LB_RESETCONTENT:
        Reset();
        Contents();
        return 0;
    case LB_GETCOUNT:
        return items_.size();
    case LB_GETTEXT:
        if (!valid)
            return LB_ERR;
        *FromLParam<std::string>(lparam) = items_[index].text;
        return static_cast<LResult>(items_[index].text.size());
    case LB_FINDSTRING:
    case LB_FINDSTRINGEXACT:
        return items_.Find(FromLParam<const char>(lparam), index, message == LB_FINDSTRINGEXACT);
    case LB_GETITEMDATA:
        return valid ? static_cast<LResult>(items_[index].data) : LB_ERR;
    case LB_SETITEMDATA:
        if (valid)
            items_[index].data = static_cast<uintptr_t>(lparam);
        return valid ? 0 : LB_ERR;
    case LB_GETITEMHEIGHT:
        return valid || !Has(LBS_OWNERDRAWVARIABLE) ? HeightOf(index) : LB_ERR;
    case LB_SETITEMHEIGHT: {
        if (Has(LBS_OWNERDRAWVARIABLE) && !valid)
            return LB_ERR;
        int& height = Has(LBS_OWNERDRAWVARIABLE) ? items_[index].height : item_height_;
        const int wanted = std::max(static_cast<int>(lparam), 1);
        // Owners set it while they draw, so the same height again must not ask them again.
        if (std::exchange(height, wanted) != wanted)
            Contents();
        return 0;
    }
    case LB_GETITEMRECT:
        *FromLParam<Rect>(lparam) = PlaceOf(index);
        return valid ? 0 : LB_ERR;
    case LB_ITEMFROMPOINT: {
        const Point point = PointOf(lparam);
        const int item = ItemAt(point.y);
        return MakeLong(item < 0 ? std::max(items_.size() - 1, 0) : item,
                        item < 0 || !client().Contains(point));
    }
    default:
        return {};
    }
}

// ---- Contents

void ListBox::Create() {
    item_height_ = LineHeight() + 2;
    if (Has(LBS_OWNERDRAWFIXED))
        item_height_ = AskHeight(0, 0);
    UpdateScrollBar();
}

int ListBox::AskHeight(int index, uintptr_t data) const {
    const Owner owner = GetOwner();
    MeasureItem item = {.type = owner.type,
                        .control_id = GetDlgCtrlID(owner.control),
                        .item = static_cast<uint32_t>(index),
                        .width = client().width(),
                        .height = item_height_,
                        .data = data};
    SendMessage(owner.asked, WM_MEASUREITEM, item.control_id, AsLParam(&item));
    return std::max(item.height, 1);
}

int ListBox::Insert(int index, LParam text) {
    ListItem item;
    if (HasTexts())
        item.text = text ? FromLParam<const char>(text) : "";
    else
        item.data = static_cast<uintptr_t>(text);
    const uintptr_t data = item.data;
    items_.Insert(index, std::move(item));
    if (index <= current_)
        current_++;
    if (Has(LBS_OWNERDRAWVARIABLE)) {
        const int height = AskHeight(index, data);
        if (items_.Has(index)) // The owner may have emptied the list.
            items_[index].height = height;
    }
    UpdateScrollBar();
    Changed(index, INT_MAX, ODA_DRAWENTIRE);
    return index;
}

void ListBox::TellDeleted(int index) const {
    if (!IsOwnerDrawn() && items_[index].data == 0)
        return;
    const Owner owner = GetOwner();
    DeleteItem item = {.type = owner.type,
                       .control_id = GetDlgCtrlID(owner.control),
                       .item = static_cast<uint32_t>(index),
                       .window = owner.control,
                       .data = items_[index].data};
    SendMessage(owner.asked, WM_DELETEITEM, item.control_id, AsLParam(&item));
}

int ListBox::Remove(int index) {
    TellDeleted(index);
    if (!items_.Has(index))
        return items_.size();
    items_.Remove(index);
    if (index == current_ && !HasSeveral())
        current_ = -1;
    else if (index < current_ || current_ == items_.size())
        current_--;
    UpdateScrollBar();
    Changed(index, INT_MAX, ODA_DRAWENTIRE);
    return items_.size();
}

void ListBox::Reset() {
    for (int i = items_.size() - 1; i >= 0; i--)
        if (items_.Has(i))
            TellDeleted(i);
    items_.Clear();
    current_ = -1;
    anchor_ = top_ = 0;
}

// ---- Places

int ListBox::HeightOf(int index) const {
    return Has(LBS_OWNERDRAWVARIABLE) && items_.Has(index) ? items_[index].height : item_height_;
}

Rect ListBox::PlaceOf(int index) const {
    const Rect all = client();
    int y = 0;
    if (!Has(LBS_OWNERDRAWVARIABLE)) {
        y = std::clamp(index - top_, -100000, 100000) * item_height_;
    } else {
        for (int i = top_; i < index && y < all.bottom; i++)
            y += HeightOf(i);
        for (int i = index; i < top_ && y > -all.bottom; i++)
            y -= HeightOf(i);
    }
    return {0, y, all.right, y + HeightOf(index)};
}

int ListBox::ItemAt(int y) const {
    int bottom = 0;
    for (int i = top_; i < items_.size() && y >= 0; i++) {
        bottom += HeightOf(i);
        if (y < bottom)
            return i;
    }
    return y < 0 && items_.size() > 0 ? std::max(top_ - 1, 0) : -1;
}

int ListBox::LastTop() const {
    const int room = client().height();
    if (!Has(LBS_OWNERDRAWVARIABLE))
        return std::max(items_.size() - std::max(room / std::max(item_height_, 1), 1), 0);
    int top = items_.size();
    for (int used = 0; top > 0; top--) {
        used += HeightOf(top - 1);
        if (used > room)
            break;
    }
    return std::clamp(top, 0, std::max(items_.size() - 1, 0));
}

int ListBox::PageSize() const {
    return std::max(items_.size() - LastTop(), 1);
}

void ListBox::SetTop(int index) {
    const int top = std::clamp(index, 0, LastTop());
    if (top == top_)
        return;
    top_ = top;
    SetScrollPos(window(), SB_VERT, top_);
    Changed(0, INT_MAX, ODA_DRAWENTIRE);
}

void ListBox::ShowItem(int index) {
    if (index < top_) {
        SetTop(index);
        return;
    }
    const int room = client().height();
    int top = index;
    for (int used = HeightOf(index); top > 0 && top > top_; top--) {
        used += HeightOf(top - 1);
        if (used > room)
            break;
    }
    if (top > top_)
        SetTop(top);
}

void ListBox::UpdateScrollBar() {
    const int last = LastTop();
    top_ = std::min(top_, last);
    const bool needed = last > 0;
    if (!needed && !Has(WS_VSCROLL))
        return;
    SetScrollInfo(window(), SB_VERT,
                  {.mask = SIF_RANGE | SIF_PAGE | SIF_POS,
                   .maximum = std::max(items_.size() - 1, 0),
                   .page = needed ? items_.size() - last : items_.size() + 1,
                   .position = top_});
}

void ListBox::Scroll(WParam wparam) {
    const int thumb = PlaceOfThumb(window(), SB_VERT, HighWord(wparam));
    SetTop(PositionAfter(LowWord(wparam), top_, 1, PageSize(), thumb));
}

// ---- Drawing

void ListBox::Contents() {
    UpdateScrollBar();
    Changed(0, INT_MAX, ODA_DRAWENTIRE);
}

void ListBox::Changed(int first, int last, uint32_t action) {
    if (!redraw_)
        return;
    const Rect all = client();
    Rect part = all;
    if (first > top_)
        part.top = std::min(PlaceOf(first).top, all.bottom);
    if (last != INT_MAX)
        part.bottom = std::clamp(PlaceOf(last).bottom, part.top, all.bottom);
    if (!part.empty())
        Redraw(part);
    if (!IsOwnerDrawn() || !IsWindowVisible(window()))
        return;
    const WindowContext context = GetDC(window());
    if (!context)
        return;
    AskListColours(*context);
    context->SelectFont(font());
    // A change out of sight is told with the item at the top: the owner may show a scroll bar.
    if (part.empty() || items_.size() == 0)
        return DrawOne(*context, items_.size() > 0 ? top_ : -1, action);
    int y = part.top;
    for (int i = std::max(first, top_); i <= last && i < items_.size() && y < all.bottom; i++) {
        DrawOne(*context, i, action);
        y += HeightOf(i);
    }
}

void ListBox::DrawOne(DeviceContext& context, int index, uint32_t action) const {
    const bool valid = items_.Has(index);
    const bool selected = valid && (HasSeveral() ? items_[index].selected : index == current_);
    const bool focused = index == current_ && HasFocus();
    if (IsOwnerDrawn()) {
        const Owner owner = GetOwner();
        DrawItem item = {.type = owner.type,
                         .control_id = GetDlgCtrlID(owner.control),
                         .item = static_cast<uint32_t>(index),
                         .action = action,
                         .window = owner.control,
                         .context = &context,
                         .rect = PlaceOf(index),
                         .data = valid ? items_[index].data : 0};
        item.state = (selected ? ODS_SELECTED : 0) | (focused ? ODS_FOCUS : 0) |
                     (IsEnabled() ? 0 : ODS_DISABLED);
        SendMessage(owner.asked, WM_DRAWITEM, item.control_id, AsLParam(&item));
        return;
    }
    if (!valid)
        return;
    const Theme& theme = GetTheme();
    const Rect place = PlaceOf(index);
    const Colour text = context.text_colour();
    if (selected)
        context.FillRect(place, theme.hot);
    if (!IsEnabled())
        context.SetTextColor(theme.grey_text);
    context.DrawText(items_[index].text, Inflate(place, -theme.padding, 0),
                     DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    if (focused && HasSeveral())
        context.DrawFocusRect(place);
    context.SetTextColor(text);
}

void ListBox::Describe(Accessible& object) {
    object.role = AccessibleRole::list;
    for (int i = top_; i < items_.size() && PlaceOf(i).top < client().bottom; i++)
        AddItem(object, HasTexts() ? items_[i].text : "", PlaceOf(i),
                HasSeveral() ? items_[i].selected : i == current_, i == current_);
}

void ListBox::Paint(DeviceContext& context) {
    const Rect all = client();
    const Rect outdated = context.GetClipBox();
    context.FillRect(all, AskListColours(context));
    context.SelectFont(font());
    context.SetTransparent(true);
    int y = 0;
    for (int i = top_; i < items_.size() && y < all.bottom; i++) {
        const int height = HeightOf(i);
        if (y < outdated.bottom && y + height > outdated.top)
            DrawOne(context, i, ODA_DRAWENTIRE);
        y += height;
    }
}

void RegisterListBox() {
    RegisterControl<ListBox>("ListBox");
}

} // namespace platform

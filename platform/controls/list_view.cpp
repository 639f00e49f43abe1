#include "platform/controls/list_view.h"

#include <algorithm>

#include "platform/controls/list_view_window.h"
#include "platform/controls/tool_tip.h"

namespace platform {

LResult ListView::Handle(uint32_t message, WParam wparam, LParam lparam) {
    if (const auto result = HandleItems(message, wparam, lparam))
        return *result;
    if (const auto result = HandleColumns(message, wparam, lparam))
        return *result;
    if (const auto result = HandleInput(message, wparam, lparam))
        return *result;
    switch (message) {
    case WM_CREATE:
        header_ =
            CreateWindow({.class_name = "SysHeader32", .style = WS_CHILD, .parent = window()});
        Arrange();
        return 0;
    case WM_DESTROY:
        DestroyWindow(tip_);
        DeleteAll();
        return 0;
    case WM_SIZE:
        Arrange();
        return 0;
    case WM_PAINT:
        if (arranged_as_report_ != IsReport())
            Arrange();
        return Control::Handle(message, wparam, lparam);
    case WM_SETREDRAW:
        Default(message, wparam, lparam);
        if (wparam)
            Redraw();
        return 0;
    case WM_HSCROLL:
    case WM_VSCROLL:
        Scroll(message == WM_VSCROLL ? SB_VERT : SB_HORZ, wparam);
        return 0;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

void ListView::FontChanged() {
    SendMessage(header_, WM_SETFONT, reinterpret_cast<WParam>(font()), true);
    Arrange();
}

std::optional<LResult> ListView::HandleItems(uint32_t message, WParam wparam, LParam lparam) {
    const int index = static_cast<int>(wparam);
    switch (message) {
    case LVM_SETIMAGELIST: {
        const auto* list = FromLParam<const ImageListHandle>(lparam);
        images_[wparam & 1] = list ? *list : nullptr;
        Arrange();
        return 0;
    }
    case LVM_GETITEM:
        return Get(*FromLParam<ListViewItem>(lparam));
    case LVM_INSERTITEM:
        return Insert(*FromLParam<const ListViewItem>(lparam));
    case LVM_DELETEALLITEMS:
        DeleteAll();
        Arrange();
        return 1;
    case LVM_GETNEXTITEM:
        for (int i = index + 1; i < count(); i++)
            if ((At(i).state & static_cast<uint32_t>(lparam)) == static_cast<uint32_t>(lparam))
                return i;
        return -1;
    case LVM_SETITEMSTATE: {
        const auto& item = *FromLParam<const ListViewItem>(lparam);
        for (int i = index < 0 ? 0 : index; i < (index < 0 ? count() : index + 1); i++)
            SetState(i, item.state, item.state_mask);
        return 1;
    }
    case LVM_SORTITEMS:
        Sort(*FromLParam<const ListViewCompare>(lparam));
        return 1;
    case LVM_GETSELECTEDCOUNT:
        return std::count_if(items_.begin(), items_.end(),
                             [](const auto& item) { return item->state & LVIS_SELECTED; });
    case LVM_GETITEMRECT: {
        Rect& rect = *FromLParam<Rect>(lparam);
        rect = HasItem(index) ? PartOf(index, rect.left) : Rect();
        return HasItem(index);
    }
    case LVM_ENSUREVISIBLE:
        ShowItem(index);
        return HasItem(index);
    case LVM_GETTOPINDEX:
        return ItemsIn(View()).first;
    default:
        return {};
    }
}

std::optional<LResult> ListView::HandleColumns(uint32_t message, WParam wparam, LParam lparam) {
    HeaderItem column;
    switch (message) {
    case LVM_INSERTCOLUMN: {
        const LResult result = SendMessage(header_, HDM_INSERTITEM, wparam, lparam);
        Arrange();
        return result;
    }
    case LVM_GETCOLUMNWIDTH:
        return SendMessage(header_, HDM_GETITEM, wparam, AsLParam(&column)) ? column.width : 0;
    case LVM_SETCOLUMNWIDTH:
        if (!SendMessage(header_, HDM_GETITEM, wparam, AsLParam(&column)))
            return 0;
        column.width = std::max(static_cast<int>(lparam), 0);
        return SendMessage(header_, HDM_SETITEM, wparam, AsLParam(&column));
    case LVM_GETHEADER:
        return static_cast<LResult>(header_);
    case LVM_SETEXTENDEDLISTVIEWSTYLE: {
        const uint32_t mask = wparam ? static_cast<uint32_t>(wparam) : ~0u;
        return std::exchange(extended_,
                             (extended_ & ~mask) | (static_cast<uint32_t>(lparam) & mask));
    }
    case LVM_ARRANGE:
        Arrange();
        return 1;
    case WM_NOTIFY: {
        const auto& notice = *FromLParam<const HeaderNotice>(lparam);
        if (notice.window == tip_ && notice.code == TTN_NEEDTEXT) {
            FromLParam<ToolTipText>(lparam)->text = TipText();
        } else if (notice.window == header_ && notice.code == HDN_ITEMCHANGED) {
            Arrange();
        } else if (notice.window == header_ && notice.code == HDN_ITEMCLICK) {
            Tell(LVN_COLUMNCLICK, -1, {}, notice.item);
        }
        return 0;
    }
    default:
        return {};
    }
}

// ---- Items

int ListView::Insert(const ListViewItem& item) {
    const int index = std::clamp(item.item, 0, count());
    auto made = std::make_unique<Item>();
    made->image = item.mask & LVIF_IMAGE ? item.image : I_IMAGENONE;
    made->data = item.mask & LVIF_PARAM ? item.data : 0;
    made->texts.push_back(item.mask & LVIF_TEXT ? item.text : "");
    made->asks_for_columns = !made->texts[0];
    if (item.mask & LVIF_STATE)
        made->state = item.state & ~(LVIS_FOCUSED | LVIS_SELECTED);
    items_.insert(items_.begin() + index, std::move(made));
    focused_ += focused_ >= index;
    anchor_ += anchor_ >= index && count() > 1;
    UpdateScrollBars();
    if (IsReport() && index == count() - 1)
        RedrawItem(index);
    else
        Redraw();
    if (item.mask & LVIF_STATE)
        SetState(index, item.state, LVIS_FOCUSED | LVIS_SELECTED);
    return index;
}

bool ListView::Get(ListViewItem& item) {
    if (!HasItem(item.item))
        return false;
    if (item.mask & LVIF_TEXT)
        item.text = TextOf(item.item, item.subitem);
    if (item.mask & LVIF_IMAGE)
        item.image = ImageOf(item.item);
    if (!HasItem(item.item)) // The parent was asked and may have done anything.
        return false;
    item.data = At(item.item).data;
    item.state = At(item.item).state & (item.state_mask ? item.state_mask : ~0u);
    return true;
}

void ListView::Ask(int index, ListViewDisplayInfo& info) {
    info.item.item = index;
    info.item.data = At(index).data;
    info.item.state = At(index).state;
    const uint32_t wanted = info.item.mask;
    Notify(LVN_GETDISPINFO, info);
    if (!(info.item.mask & LVIF_DI_SETITEM) || !HasItem(index))
        return;
    Item& item = At(index);
    const auto column = static_cast<size_t>(info.item.subitem);
    if (wanted & LVIF_TEXT && column < item.texts.size())
        item.texts[column] = info.item.text.value_or("");
    if (wanted & LVIF_IMAGE)
        item.image = info.item.image;
}

std::string ListView::TextOf(int index, int column) {
    Item& item = At(index);
    const auto place = static_cast<size_t>(std::max(column, 0));
    if (place >= item.texts.size()) {
        if (!item.asks_for_columns)
            return {};
        item.texts.resize(place + 1);
    }
    if (item.texts[place])
        return *item.texts[place];
    ListViewDisplayInfo info;
    info.item.mask = LVIF_TEXT;
    info.item.subitem = column;
    Ask(index, info);
    return info.item.text.value_or("");
}

int ListView::ImageOf(int index) {
    if (At(index).image != I_IMAGECALLBACK)
        return At(index).image;
    ListViewDisplayInfo info;
    info.item.mask = LVIF_IMAGE;
    Ask(index, info);
    return info.item.image;
}

void ListView::DeleteAll() {
    for (int i = 0; i < count(); i++)
        Tell(LVN_DELETEITEM, i);
    items_.clear();
    focused_ = hot_ = pressed_ = -1;
    anchor_ = top_ = 0;
}

void ListView::Sort(const ListViewCompare& compare) {
    const Item* focused = HasItem(focused_) ? &At(focused_) : nullptr;
    // Merging stays within the list whatever the comparison answers.
    std::stable_sort(items_.begin(), items_.end(),
                     [&](const auto& a, const auto& b) { return compare(a->data, b->data) < 0; });
    if (focused)
        focused_ =
            static_cast<int>(std::find_if(items_.begin(), items_.end(),
                                          [&](const auto& one) { return one.get() == focused; }) -
                             items_.begin());
    anchor_ = std::max(focused_, 0);
    Redraw();
}

// ---- States

LResult ListView::Tell(uint32_t code, int index, Point point, int column) {
    ListViewNotice notice;
    notice.item = index;
    notice.subitem = column;
    notice.point = point;
    notice.data = HasItem(index) ? At(index).data : 0;
    return Notify(code, notice);
}

void ListView::SetState(int index, uint32_t state, uint32_t mask) {
    if (!HasItem(index))
        return;
    if (mask & state & LVIS_SELECTED && !HasSeveral())
        for (int i = 0; i < count(); i++)
            if (i != index)
                SetState(i, 0, LVIS_SELECTED);
    if (mask & LVIS_FOCUSED)
        RedrawItem(index);
    if (mask & state & LVIS_FOCUSED && focused_ != index) {
        SetState(focused_, 0, LVIS_FOCUSED);
        focused_ = index;
    } else if (mask & ~state & LVIS_FOCUSED && focused_ == index) {
        focused_ = -1;
    }
    if (!HasItem(index))
        return;
    Item& item = At(index);
    ListViewNotice notice;
    notice.old_state = item.state;
    item.state = (item.state & ~mask) | (state & mask);
    if (item.state == notice.old_state)
        return;
    notice.item = index;
    notice.new_state = item.state;
    notice.data = item.data;
    RedrawItem(index);
    Notify(LVN_ITEMCHANGED, notice);
}

void ListView::SetFocused(int index) {
    SetState(index, LVIS_FOCUSED, LVIS_FOCUSED);
    ShowItem(index);
}

void ListView::SelectOnly(int first, int last) {
    if (first > last)
        std::swap(first, last);
    for (int i = 0; i < count(); i++)
        SetState(i, i >= first && i <= last ? LVIS_SELECTED : 0, LVIS_SELECTED);
}

void RegisterListView() {
    RegisterHeader();
    RegisterControl<ListView>("SysListView32");
}

} // namespace platform

#include "platform/classes/control_objects.h"

#include "platform/controls/theme.h"

namespace platform {

bool CControl::Create(uint32_t style, const Rect& place, WindowHandle parent, uintptr_t id) {
    return CWnd::Create({.class_name = window_class(),
                         .style = style,
                         .x = place.left,
                         .y = place.top,
                         .width = place.width(),
                         .height = place.height(),
                         .parent = parent,
                         .id = id});
}

bool COwnerDrawnControl::OnChildNotify(uint32_t message, WParam wparam, LParam lparam,
                                       LResult& result) {
    switch (message) {
    case WM_DRAWITEM:
        DrawItem(*FromLParam<platform::DrawItem>(lparam));
        break;
    case WM_MEASUREITEM:
        MeasureItem(*FromLParam<platform::MeasureItem>(lparam));
        break;
    case WM_DELETEITEM:
        DeleteItem(*FromLParam<platform::DeleteItem>(lparam));
        break;
    default:
        return CControl::OnChildNotify(message, wparam, lparam, result);
    }
    result = 1;
    return true;
}

int CComboBox::AddString(const std::string& text) {
    return static_cast<int>(SendMessage(CB_ADDSTRING, 0, AsLParam(text.c_str())));
}

int CListBox::AddString(const std::string& text) {
    return static_cast<int>(SendMessage(LB_ADDSTRING, 0, AsLParam(text.c_str())));
}

std::string CListBox::GetText(int index) const {
    std::string text;
    SendMessage(LB_GETTEXT, static_cast<WParam>(index), AsLParam(&text));
    return text;
}

// ---- A list of check boxes. The check is the item's data, so that it moves with the item.

const MessageMap& CCheckListBox::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_LBUTTONDOWN, &CCheckListBox::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &CCheckListBox::OnLButtonDown>(),
        OnMessage<WM_KEYDOWN, &CCheckListBox::OnKeyDown>(),
    };
    static const MessageMap map = {entries, &CListBox::GetMessageMap()};
    return map;
}

int CCheckListBox::GetCheck(int index) const {
    return static_cast<int>(SendMessage(LB_GETITEMDATA, static_cast<WParam>(index)));
}

void CCheckListBox::SetCheck(int index, int check) {
    SendMessage(LB_SETITEMDATA, static_cast<WParam>(index), check);
    InvalidateRect(window());
}

void CCheckListBox::Toggle(int index) {
    if (index < 0 || index >= GetCount())
        return;
    SetCheck(index, GetCheck(index) == 0);
    const uintptr_t id = GetDlgCtrlID(window());
    platform::SendMessage(GetParent(window()), WM_COMMAND,
                          static_cast<WParam>(MakeLong(static_cast<int>(id), CLBN_CHKCHANGE)),
                          static_cast<LParam>(window()));
}

void CCheckListBox::OnLButtonDown(uint32_t, Point point) {
    Default();
    const LResult found = SendMessage(LB_ITEMFROMPOINT, 0, MakeLong(point));
    const bool on_item = HighWord(static_cast<uintptr_t>(found)) == 0;
    if (on_item && point.x < check_mark_size + 4)
        Toggle(LowWord(static_cast<uintptr_t>(found)));
}

void CCheckListBox::OnKeyDown(uint32_t key, uint32_t, uint32_t) {
    if (key == VK_SPACE)
        Toggle(GetCurSel());
    else
        Default();
}

void CCheckListBox::MeasureItem(platform::MeasureItem& item) {
    item.height = check_mark_size + 5;
}

void CCheckListBox::DrawItem(platform::DrawItem& item) {
    if (item.item == static_cast<uint32_t>(-1))
        return;
    const Theme& theme = GetTheme();
    DeviceContext& context = *item.context;
    const bool selected = item.state & ODS_SELECTED;
    const int index = static_cast<int>(item.item);
    const Point corner = {item.rect.left + 2,
                          (item.rect.top + item.rect.bottom - check_mark_size) / 2};
    context.FillRect(item.rect, theme.field);
    DrawCheckMark(context, MakeRect(corner, {check_mark_size, check_mark_size}), false,
                  GetCheck(index), item.state & ODS_DISABLED ? Look::disabled : Look::normal);
    Rect text = item.rect;
    text.left = corner.x + check_mark_size + 3;
    if (selected)
        context.FillRect(text, theme.accent);
    context.SetTransparent(true);
    context.SetTextColor(selected                    ? theme.accent_text
                         : item.state & ODS_DISABLED ? theme.grey_text
                                                     : theme.text);
    text.left += 3;
    context.DrawText(GetText(index), text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
}

} // namespace platform

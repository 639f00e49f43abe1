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

// ---- Fields

std::pair<size_t, size_t> CEdit::GetSel() const {
    uint32_t start = 0;
    uint32_t end = 0;
    SendMessage(EM_GETSEL, reinterpret_cast<WParam>(&start), AsLParam(&end));
    return {start, end};
}

CharRange CRichEditCtrl::GetSel() const {
    CharRange range;
    SendMessage(EM_EXGETSEL, 0, AsLParam(&range));
    return range;
}

ParaFormat CRichEditCtrl::GetParaFormat() const {
    ParaFormat format;
    SendMessage(EM_GETPARAFORMAT, 0, AsLParam(&format));
    return format;
}

void CRichEditCtrl::StreamIn(StreamFormat format, EditStream& stream) {
    SendMessage(EM_STREAMIN, format, AsLParam(&stream));
}

void CRichEditCtrl::StreamOut(StreamFormat format, EditStream& stream) const {
    SendMessage(EM_STREAMOUT, format, AsLParam(&stream));
}

EventMask CRichEditCtrl::SetEventMask(EventMask events) {
    return static_cast<EventMask>(SendMessage(EM_SETEVENTMASK, 0, events));
}

// ---- Combo and list boxes

constexpr auto from_the_start = static_cast<WParam>(-1);

int CComboBox::FindString(const std::string& start) const {
    return static_cast<int>(SendMessage(CB_FINDSTRING, from_the_start, AsLParam(start.c_str())));
}

int CComboBox::FindStringExact(const std::string& text) const {
    return static_cast<int>(
        SendMessage(CB_FINDSTRINGEXACT, from_the_start, AsLParam(text.c_str())));
}

void CComboBox::SetItemHeight(int index, int height) {
    SendMessage(CB_SETITEMHEIGHT, static_cast<WParam>(index), height);
}

int CListBox::InsertString(int index, const std::string& text) {
    return static_cast<int>(
        SendMessage(LB_INSERTSTRING, static_cast<WParam>(index), AsLParam(text.c_str())));
}

int CListBox::FindStringExact(const std::string& text) const {
    return static_cast<int>(
        SendMessage(LB_FINDSTRINGEXACT, from_the_start, AsLParam(text.c_str())));
}

// ---- Sliders

Rect CSliderCtrl::GetThumbRect() const {
    Rect rect;
    SendMessage(TBM_GETTHUMBRECT, 0, AsLParam(&rect));
    return rect;
}

Rect CSliderCtrl::GetChannelRect() const {
    Rect rect;
    SendMessage(TBM_GETCHANNELRECT, 0, AsLParam(&rect));
    return rect;
}

// ---- Lists with columns

void CListCtrl::SetImageList(const ImageListHandle& images, int use) {
    SendMessage(LVM_SETIMAGELIST, static_cast<WParam>(use), AsLParam(&images));
}

void CListCtrl::InsertColumn(int column, const HeaderItem& item) {
    SendMessage(LVM_INSERTCOLUMN, static_cast<WParam>(column), AsLParam(&item));
}

int CListCtrl::GetColumnWidth(int column) const {
    return static_cast<int>(SendMessage(LVM_GETCOLUMNWIDTH, static_cast<WParam>(column)));
}

void CListCtrl::SetColumnWidth(int column, int width) {
    SendMessage(LVM_SETCOLUMNWIDTH, static_cast<WParam>(column), width);
}

int CListCtrl::InsertItem(const ListViewItem& item) {
    return static_cast<int>(SendMessage(LVM_INSERTITEM, 0, AsLParam(&item)));
}

bool CListCtrl::GetItem(ListViewItem& item) const {
    return SendMessage(LVM_GETITEM, 0, AsLParam(&item));
}

Rect CListCtrl::GetItemRect(int index, int part) const {
    Rect rect = {part, 0, 0, 0};
    SendMessage(LVM_GETITEMRECT, static_cast<WParam>(index), AsLParam(&rect));
    return rect;
}

void CListCtrl::SetItemState(int index, uint32_t state, uint32_t mask) {
    const ListViewItem item = {.state = state, .state_mask = mask};
    SendMessage(LVM_SETITEMSTATE, static_cast<WParam>(index), AsLParam(&item));
}

int CListCtrl::GetNextItem(int before, uint32_t states) const {
    return static_cast<int>(SendMessage(LVM_GETNEXTITEM, static_cast<WParam>(before), states));
}

// ---- Trees

TreeItem CTreeCtrl::InsertItem(const TreeViewInsert& insert) {
    return static_cast<TreeItem>(SendMessage(TVM_INSERTITEM, 0, AsLParam(&insert)));
}

TreeItem CTreeCtrl::GetRelative(TreeItem item, TreeRelation relation) const {
    return static_cast<TreeItem>(SendMessage(TVM_GETNEXTITEM, relation, static_cast<LParam>(item)));
}

void CTreeCtrl::Expand(TreeItem item, TreeExpansion how) {
    SendMessage(TVM_EXPAND, how, static_cast<LParam>(item));
}

bool CTreeCtrl::SelectItem(TreeItem item) {
    return SendMessage(TVM_SELECTITEM, TVGN_CARET, static_cast<LParam>(item));
}

void CTreeCtrl::EnsureVisible(TreeItem item) {
    SendMessage(TVM_ENSUREVISIBLE, 0, static_cast<LParam>(item));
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

#include "albumist/toolkit/lists/check_list_box.h"

using namespace platform;

namespace {

constexpr int check_inset = 4;
constexpr int check_to_text = 4;

} // namespace

const MessageMap& VQK_CheckListBox::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_LBUTTONDOWN, &VQK_CheckListBox::OnClick>(),
        OnMessage<WM_LBUTTONDBLCLK, &VQK_CheckListBox::OnClick>(),
        OnMessage<WM_KEYDOWN, &VQK_CheckListBox::OnKey>(),
        OnMessage<WM_GETOBJECT, &VQK_CheckListBox::OnGetObject>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

VQK_CheckListBox::RowView::RowView(const VWDX_Display& display, const VQK_StateIds& check_ids)
    : text(display), check(display, check_ids, true),
      group(VWDX_Node::Group(display, VWD_GROUP_OVER, {text.GetNode(), check.GetNode()})) {}

void VQK_CheckListBox::Init(VQK_Root& root, const VQK_FontDesc& font,
                            const VQK_CheckListLook& look) {
    Attach(root, true);
    InitRows(*this, *look.frame, *look.bar, look.margin);
    views_.AddTo(pane().items());
    if (look.highlight)
        pane().items().AppendChild(highlight_.emplace(GetDisplay(), *look.highlight).GetNode());
    look_ = look;
    font_ = VQK_CreateFont(font);
}

bool VQK_CheckListBox::Create(uint32_t style, const Rect& place, WindowHandle parent,
                              uintptr_t id) {
    if (!CCheckListBox::Create(style, place, parent, id))
        return false;
    PreSubclassWindow();
    return true;
}

void VQK_CheckListBox::PreSubclassWindow() {
    SetControlFont(window(), font_);
    SetItemHeight(VQK_TextRowHeight(GetDisplay(), font_));
    FollowList(window());
    Join(window());
}

// ---- Checks

void VQK_CheckListBox::SetCheck(int index, int check) {
    if (GetCheck(index) == check)
        return;
    CCheckListBox::SetCheck(index, check);
    LayOutRowsLater();
}

// The plain list never hears of clicks, so its selection and the focus stay as they are.
void VQK_CheckListBox::OnClick(uint32_t, Point point) {
    if (GetClientRect(window()).Contains(point))
        TurnOver(point.y / GetItemHeight() + GetTopIndex());
}

void VQK_CheckListBox::OnKey(uint32_t key, uint32_t, uint32_t) {
    if (key == VK_SPACE)
        return TurnOver(current_item_);
    if (key < VK_PRIOR || key > VK_DOWN) {
        Default();
        return;
    }
    SetCurSel(current_item_);
    Default();
    current_item_ = GetCurSel();
}

void VQK_CheckListBox::TurnOver(int index) {
    if (index < 0 || index >= GetCount())
        return;
    current_item_ = index;
    SetCheck(index, GetCheck(index) == 0);
    Redraw();
    VQK_TellParent(window(), LBN_SELCHANGE);
}

// The plain list knows neither the checks nor the current item.
LResult VQK_CheckListBox::OnGetObject(WParam, LParam object) {
    const LResult result = Default();
    auto& list = *FromLParam<Accessible>(object);
    const bool has_focus = GetFocus() == window();
    list.has_focus = has_focus;
    int index = GetTopIndex();
    for (Accessible& item : list.parts) {
        item.role = AccessibleRole::check_box;
        item.checked = GetCheck(index) != 0;
        item.selected = false;
        item.has_focus = has_focus && index == current_item_;
        list.has_focus &= !item.has_focus;
        ++index;
    }
    return result;
}

void VQK_CheckListBox::OnRowInserted(int) {
    current_item_ = std::max(current_item_, 0);
}

void VQK_CheckListBox::OnRowsRemoved(int, int) {
    current_item_ = std::min(current_item_, GetCount() - 1);
}

// ---- Its look

VQK_State VQK_CheckListBox::GetBarState() const {
    return IsWindowEnabled(window()) ? VQK_NORMAL : VQK_DISABLED;
}

void VQK_CheckListBox::ShowRows(std::span<const VQK_Row> rows) {
    const VQK_State state = GetBarState();
    const Colour colour = state == VQK_DISABLED ? look_.disabled_text : look_.text;
    pane().SetEnabled(state != VQK_DISABLED);
    Rect current;
    for (const VQK_Row& row : rows) {
        RowView& view = views_.Next(*look_.checks);
        Rect rest = row.rect;
        rest.left += check_inset;
        view.check.PlaceAligned(rest, VQK_Align::start, VQK_Align::centre);
        view.check.SetState(VQK_Checked(state, GetCheck(row.index) != 0));
        rest.left += view.check.GetSize().width;
        if (row.index == current_item_)
            current = rest;
        rest.left += check_to_text;
        view.text.Set(row.text, GetWindowFont(window()), colour, {}, rest);
    }
    views_.Finish();
    if (highlight_) {
        highlight_->Place(current);
        highlight_->SetState(current.empty() ? VQK_HIDDEN : VQK_HOVER);
    }
}

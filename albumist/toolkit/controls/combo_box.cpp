#include "albumist/toolkit/controls/combo_box.h"

#include "platform/base/text.h"

using namespace platform;

namespace {

constexpr int combo_text_inset = 8;
constexpr int combo_button_width = 20;
constexpr int drop_down_padding = 10; // Beside the longest text and the scroll bar.

} // namespace

const MessageMap& VQK_ComboBox::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &VQK_ComboBox::OnPaintRequest>(),
        OnMessage<WM_ENABLE, &VQK_ComboBox::OnChange>(),
        OnMessage<WM_MOUSEMOVE, &VQK_ComboBox::OnMouseMove>(),
        OnMessage<WM_MOUSELEAVE, &VQK_ComboBox::OnChange>(),
        OnMessage<WM_LBUTTONDOWN, &VQK_ComboBox::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &VQK_ComboBox::OnLButtonDown>(),
        OnMessage<CB_SHOWDROPDOWN, &VQK_ComboBox::OnShowDropDown>(),
        OnMessage<CB_SETCURSEL, &VQK_ComboBox::OnChange>(),
        OnMessage<WM_KEYDOWN, &VQK_ComboBox::OnKey>(),
        OnMessage<WM_KEYUP, &VQK_ComboBox::OnKey>(),
        OnMessage<WM_CHAR, &VQK_ComboBox::OnKey>(),
        OnMessage<WM_SYSKEYDOWN, &VQK_ComboBox::OnSysKeyDown>(),
        OnMessage<WM_SETTEXT, &VQK_ComboBox::OnSetText>(),
        OnMessage<WM_GETTEXT, &VQK_ComboBox::OnGetText>(),
        OnMessage<WM_GETTEXTLENGTH, &VQK_ComboBox::OnGetTextLength>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

// ---- Making it

void VQK_ComboBox::Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_ComboLook& look) {
    Attach(root, true);
    const VWDX_Display& display = GetDisplay();
    text_ = VQK_TextLeaf(display);
    text_area_ = VWDX_Node::Rectangle(display);
    clipped_text_ = VWDX_Node::Group(display, VWD_GROUP_IN, {text_.GetNode(), text_area_});
    GetContent().AppendChild(clipped_text_);
    GetContent().AppendChild(button_.emplace(display, *look.button, true).GetNode());
    GetContent().AppendChild(frame_skin_.emplace(display, *look.frame).GetNode());
    look_ = look;
    look_.list_font = look.list_font.value_or(font);
    font_ = VQK_CreateFont(font);
    row_height_ = VQK_TextRowHeight(display, font_);
}

bool VQK_ComboBox::Create(uint32_t style, const Rect& place, WindowHandle parent, uintptr_t id) {
    if (!CComboBox::Create(style, place, parent, id))
        return false;
    PreSubclassWindow();
    return true;
}

void VQK_ComboBox::PreSubclassWindow() {
    SetControlFont(window(), font_);
    if (GetWindowStyle(window()) & CBS_OWNERDRAWVARIABLE)
        for (int index = 0; index < GetCount(); index++)
            SetItemHeight(index, HeightOfItem(index));
    else
        SetItemHeight(0, row_height_);
    Join(window());
}

// ---- Its items

int VQK_ComboBox::HeightOfItem(int index) const {
    return GetLBText(index).empty() ? 1 : row_height_;
}

void VQK_ComboBox::MeasureItem(platform::MeasureItem& item) {
    if (IsJoined())
        item.height = HeightOfItem(static_cast<int>(item.item));
}

// Most lists are never opened, so a list gets its scene only now.
void VQK_ComboBox::PrepareDropDown() {
    if (drop_down_)
        return;
    drop_down_ = std::make_unique<VQK_ComboDropDown>();
    drop_down_->Init(*look_.list_font, look_.list);
    drop_down_->AttachToCombo(window());
}

// ---- Mouse and keys

void VQK_ComboBox::OnLButtonDown() {
    PrepareDropDown();
    int widest = 0;
    if (const WindowContext context = GetDC(window())) {
        context->SelectFont(GetWindowFont(window()));
        for (int index = 0; index < GetCount(); index++)
            widest = std::max(widest, context->GetTextExtentPoint32(GetLBText(index)).width);
    }
    SetDroppedWidth(widest + system_metrics.scroll_width + drop_down_padding);
    OnChange();
}

LResult VQK_ComboBox::OnShowDropDown() {
    PrepareDropDown();
    return OnChange();
}

void VQK_ComboBox::OnMouseMove() {
    if (GetCapture() == window())
        Default(); // It hands the mouse over when that reaches the open list.
    Update();
}

void VQK_ComboBox::OnSysKeyDown(uint32_t key, uint32_t, uint32_t) {
    if ((key != VK_UP && key != VK_DOWN) || GetDroppedState())
        Default();
}

// An open list is worked by the keys too; a closed one leaves them alone.
void VQK_ComboBox::OnKey() {
    if (GetDroppedState())
        Default();
}

// ---- The stored text

void VQK_ComboBox::OnSetText(WParam, LParam text) {
    stored_text_ = text ? FromLParam<const char>(text) : "";
    OnChange();
}

size_t VQK_ComboBox::OnGetText(WParam size, LParam buffer) {
    return CopyText(FromLParam<char>(buffer), size, stored_text_);
}

// ---- Its look

LResult VQK_ComboBox::OnChange() {
    const LResult result = Default();
    Update();
    return result;
}

// The plain combo box asks for a paint whenever its choice changes or its list opens or closes.
void VQK_ComboBox::OnPaintRequest() {
    OnPaint();
    Update();
}

VQK_State VQK_ComboBox::CurrentState() const {
    if (!IsWindowEnabled(window()))
        return VQK_DISABLED;
    const bool over = WindowFromPoint(GetCursorPos()) == window();
    if (GetCapture() == window())
        return over ? VQK_PRESSED : VQK_NORMAL;
    if (GetDroppedState())
        return VQK_PRESSED;
    return over && !GetCapture() ? VQK_HOVER : VQK_NORMAL;
}

void VQK_ComboBox::Relayout() {
    const Rect rect = RectInParent();
    SetRect(rect);
    frame_skin_->Place(rect);
    button_->PlaceAligned(rect, VQK_Align::end, VQK_Align::centre);
    text_area_.Cover({rect.left, rect.top, rect.right - combo_button_width, rect.bottom});
    Update();
}

void VQK_ComboBox::UpdateText() {
    // In an open list the selection is only what the mouse is on.
    if (!GetDroppedState())
        shown_text_ = GetCurSel() == CB_ERR ? stored_text_ : GetLBText(GetCurSel());
    Rect rect = RectInParent();
    rect.left += combo_text_inset;
    text_.Set(shown_text_, GetWindowFont(window()),
              IsWindowEnabled(window()) ? look_.text : look_.disabled_text, {}, rect);
}

void VQK_ComboBox::Update() {
    if (!IsJoined())
        return;
    const VQK_State state = CurrentState();
    if (state == VQK_HOVER)
        TrackMouseEvent(window(), TME_LEAVE);
    frame_skin_->SetState(state);
    button_->SetState(state);
    UpdateText();
    Redraw();
}

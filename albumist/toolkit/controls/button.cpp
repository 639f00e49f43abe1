#include "albumist/toolkit/controls/button.h"

#include "albumist/toolkit/lists/list_pane.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

constexpr int button_text_margin = 8;

} // namespace

bool VQK_IsMouseOn(WindowHandle control, Point point) {
    return GetClientRect(control).Contains(point) &&
           WindowFromPoint(ClientToScreen(control, point)) == control;
}

const MessageMap& VQK_Button::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_MOUSEMOVE, &VQK_Button::OnMouseMove>(),
        OnMessage<WM_LBUTTONDOWN, &VQK_Button::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &VQK_Button::OnLButtonDblClk>(),
        OnMessage<WM_LBUTTONUP, &VQK_Button::OnLButtonUp>(),
        OnMessage<WM_MOUSELEAVE, &VQK_Button::OnMouseLeave>(),
        OnMessage<WM_CAPTURECHANGED, &VQK_Button::OnCaptureChanged>(),
        OnMessage<WM_KEYUP, &VQK_Button::OnKeyUp>(),
        OnMessage<WM_ENABLE, &VQK_Button::OnEnable>(),
        OnMessage<WM_SETTEXT, &VQK_Button::OnTextChanged>(),
        OnMessage<WM_SETFONT, &VQK_Button::OnTextChanged>(),
        OnMessage<WM_GETDLGCODE, &VQK_Button::OnGetDlgCode>(),
        OnMessage<WM_GETOBJECT, &VQK_Button::OnGetObject>(),
        OnMessage<BM_CLICK, &VQK_Button::OnClick>(),
        OnMessage<BM_SETSTYLE, &VQK_Button::OnSetStyle>(),
        OnMessage<BM_GETCHECK, &VQK_Button::OnGetCheck>(),
        OnMessage<BM_SETCHECK, &VQK_Button::OnSetCheck>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

// ---- Making it

void VQK_Button::Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_ButtonLook& look) {
    Attach(root, true);
    text_ = VQK_TextLeaf(GetDisplay());
    GetContent().SetChild(text_slot, text_.GetNode());
    if (look.frame) {
        frame_skin_.emplace(GetDisplay(), *look.frame);
        GetContent().SetChild(frame_slot, frame_skin_->GetNode());
    }
    SetStateImages(look.pictures);
    horizontal_ = look.horizontal;
    vertical_ = look.vertical;
    colours_ = look.colours;
    marked_state_ = look.marked;
    font_ = VQK_CreateFont(font);
    SetSizeHint(look.hint);
}

void VQK_Button::SetStateImages(const VQK_StateIds* ids) {
    pictures_.reset();
    if (ids) {
        pictures_.emplace(GetDisplay(), *ids, true);
        GetContent().SetChild(pictures_slot, pictures_->GetNode());
    }
    if (IsJoined()) {
        Relayout();
        Redraw();
    }
}

std::optional<VQK_Button::Kind> VQK_Button::KindOf(uint32_t style) {
    switch (style & 0xFF) {
    case BS_PUSHBUTTON:
    case BS_DEFPUSHBUTTON:
        return Kind::push;
    case BS_CHECKBOX:
        return Kind::check_box;
    case BS_AUTOCHECKBOX:
        return Kind::automatic_check_box;
    case BS_AUTORADIOBUTTON:
        return Kind::radio;
    default:
        return {};
    }
}

void VQK_Button::PreSubclassWindow() {
    const uint32_t style = GetWindowStyle(window());
    kind_ = KindOf(style);
    if (!kind_)
        return;
    SetControlFont(window(), font_);
    SetButtonStyle((style & 0xFF00) | BS_OWNERDRAW);
    check_ = GetCheck() != 0;
    enter_mark_.FollowStyle(style);
    Join(window());
}

// ---- Its look

std::optional<VQK_ImageLayout> VQK_Button::GetImageLayout() const {
    if (!pictures_)
        return {};
    return VQK_ImageLayout{pictures_->GetSize(), horizontal_, vertical_};
}

void VQK_Button::SetImageState(VQK_State state) {
    if (pictures_)
        pictures_->SetState(state);
}

void VQK_Button::PlaceImage(const Rect& rect) {
    if (pictures_)
        pictures_->PlaceAligned(rect, horizontal_, vertical_);
}

void VQK_Button::Relayout() {
    const VQK_RedrawLock lock(*this);
    const Rect rect = RectInParent();
    SetRect(rect);
    if (frame_skin_)
        frame_skin_->Place(rect);
    PlaceImage(rect);
    UpdateText();
    ShowState();
}

void VQK_Button::UpdateText() {
    Rect rect = RectInParent();
    const Size picture = pictures_ ? pictures_->GetSize() : Size();
    rect.left += horizontal_ == VQK_Align::start ? picture.width : 0;
    rect.right -= horizontal_ == VQK_Align::end ? picture.width : 0;
    rect.top += vertical_ == VQK_Align::start ? picture.height : 0;
    rect.bottom -= vertical_ == VQK_Align::end ? picture.height : 0;

    const uint32_t style = GetWindowStyle(window());
    VQK_TextFormat format = {.mnemonics = VQK_Mnemonics::underlined,
                             .horizontal = VQK_Align::centre,
                             .lines = style & BS_MULTILINE ? VQK_Lines::wrapped : VQK_Lines::one};
    const uint32_t across = style & BS_CENTER;
    if (across == BS_LEFT || (across == 0 && kind_ != Kind::push)) {
        format.horizontal = VQK_Align::start;
        rect.left += button_text_margin;
    } else if (across == BS_RIGHT) {
        format.horizontal = VQK_Align::end;
        rect.right -= button_text_margin;
    }
    if (const uint32_t down = style & BS_VCENTER; down == BS_TOP || down == BS_BOTTOM)
        format.vertical = down == BS_TOP ? VQK_Align::start : VQK_Align::end;
    text_.Set(GetWindowText(window()), GetWindowFont(window()), colours_[state_], format, rect);
}

void VQK_Button::ShowState() {
    if (!IsJoined())
        return;
    const VQK_State by_mouse = !over_ ? VQK_NORMAL : pressed_ ? VQK_PRESSED : VQK_HOVER;
    state_ = IsWindowEnabled(window()) ? VQK_Checked(by_mouse, check_ && kind_ != Kind::push)
                                       : VQK_DISABLED;
    if (frame_skin_)
        frame_skin_->SetState(state_ == VQK_NORMAL && enter_mark_.IsShown() ? marked_state_
                                                                            : state_);
    // The pictures for what is disabled have no mark, but a choice is to be seen all the same.
    SetImageState(state_ == VQK_DISABLED && check_ ? VQK_CHECKED : state_);
    text_.SetColour(colours_[state_]);
    OnPressedChanged(kind_ == Kind::push && state_ == VQK_PRESSED);
    Redraw();
}

LResult VQK_Button::OnTextChanged() {
    const LResult result = Default();
    if (IsJoined()) {
        UpdateText();
        Redraw();
    }
    return result;
}

void VQK_Button::OnEnable() {
    Default();
    over_ = false; // Until the mouse moves again.
    ShowState();
}

// ---- The mouse. The plain button hears of it last: its click may end this window.

void VQK_Button::FollowMouse(Point point) {
    const bool before = std::exchange(over_, VQK_IsMouseOn(window(), point));
    if (over_ && !pressed_)
        TrackMouseEvent(window(), TME_LEAVE);
    if (over_ != before || current_message().message != WM_MOUSEMOVE)
        ShowState();
    Default();
}

void VQK_Button::OnMouseMove(uint32_t, Point point) {
    FollowMouse(point);
}

void VQK_Button::OnLButtonDown(uint32_t, Point point) {
    pressed_ = true;
    notify_on_release_ = false;
    FollowMouse(point);
}

// The plain button makes no click of the second press, and does not follow the mouse after it.
void VQK_Button::OnLButtonDblClk(uint32_t keys, Point point) {
    OnLButtonDown(keys, point);
    notify_on_release_ = kind_.has_value();
    if (notify_on_release_ && window())
        SetCapture(window());
}

void VQK_Button::OnLButtonUp(uint32_t, Point point) {
    if (!std::exchange(pressed_, false))
        return;
    const bool over = VQK_IsMouseOn(window(), point);
    const bool changes_check = kind_ == Kind::automatic_check_box || kind_ == Kind::radio;
    const bool second_click = std::exchange(notify_on_release_, false);
    if (over)
        ChangeCheck();
    if (second_click && GetCapture() == window())
        ReleaseCapture();
    FollowMouse(point);
    if (second_click && (over || !changes_check))
        VQK_TellParent(window(), BN_CLICKED);
}

void VQK_Button::OnMouseLeave() {
    over_ = false;
    ShowState();
    Default();
}

void VQK_Button::OnCaptureChanged() {
    if (std::exchange(pressed_, false)) {
        over_ = notify_on_release_ = false;
        ShowState();
    }
    Default();
}

// ---- The check

void VQK_Button::OnKeyUp(uint32_t key, uint32_t, uint32_t) {
    if (key == VK_SPACE && GetState() & BST_PUSHED)
        ChangeCheck();
    Default();
}

void VQK_Button::OnClick() {
    ChangeCheck();
    Default();
}

// The plain button has forgotten its kind, and the keys need to know it.
LResult VQK_Button::OnGetDlgCode() {
    return Default() | (kind_ == Kind::radio  ? DLGC_RADIOBUTTON
                        : kind_ == Kind::push ? enter_mark_.code()
                                              : 0);
}

void VQK_Button::OnSetStyle(WParam style, LParam) {
    if (!kind_)
        return void(Default());
    enter_mark_.FollowStyle(static_cast<ButtonStyle>(style));
    ShowState();
}

// The plain button underneath is a push button by now, whatever it looks like.
LResult VQK_Button::OnGetObject(WParam, LParam object) {
    const LResult result = Default();
    if (kind_ == Kind::radio)
        FromLParam<Accessible>(object)->role = AccessibleRole::radio_button;
    else if (kind_ && kind_ != Kind::push)
        FromLParam<Accessible>(object)->role = AccessibleRole::check_box;
    return result;
}

LResult VQK_Button::OnGetCheck() {
    return check_;
}

void VQK_Button::OnSetCheck(WParam check, LParam) {
    if (std::exchange(check_, static_cast<int>(check)) == static_cast<int>(check))
        return;
    ShowState();
    Default();
}

void VQK_Button::ChangeCheck() {
    const VQK_RedrawLock lock(*this);
    if (kind_ == Kind::automatic_check_box) {
        SetCheck(!check_);
    } else if (kind_ == Kind::radio) {
        UncheckGroup();
        SetCheck(1);
    }
}

// A group reaches from one radio button with WS_GROUP up to the next; other controls do not count.
void VQK_Button::UncheckGroup() {
    std::vector<VQK_Button*> group;
    bool found = false;
    for (const WindowHandle sibling : GetChildren(GetParent(window()))) {
        auto* button = dynamic_cast<VQK_Button*>(FromHandle(sibling));
        if (!button || button->kind_ != Kind::radio)
            continue;
        if (GetWindowStyle(sibling) & WS_GROUP) {
            if (found)
                break;
            group.clear();
        }
        if (button == this)
            found = true;
        else
            group.push_back(button);
    }
    for (VQK_Button* other : group)
        other->SetCheck(0);
}

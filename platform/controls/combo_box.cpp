#include "platform/controls/combo_box.h"

#include "platform/base/text.h"
#include "platform/controls/combo_list.h"
#include "platform/controls/combo_parts.h"
#include "platform/controls/list_box.h"
#include "platform/controls/theme.h"
#include "platform/controls/typed_start.h"

namespace platform {
namespace {

constexpr int field_border = 3;
constexpr int field_text_inset = 5;
constexpr int arrow_width = 20;
constexpr int items_without_height = 8; // In a list that was given no room.

struct Translation {
    uint32_t combo;
    uint32_t list;
    bool changes_field;
};
constexpr Translation translations[] = {
    {CB_ADDSTRING, LB_ADDSTRING, false},      {CB_GETCOUNT, LB_GETCOUNT, false},
    {CB_GETCURSEL, LB_GETCURSEL, false},      {CB_GETLBTEXT, LB_GETTEXT, false},
    {CB_RESETCONTENT, LB_RESETCONTENT, true}, {CB_FINDSTRING, LB_FINDSTRING, false},
    {CB_SETCURSEL, LB_SETCURSEL, true},       {CB_FINDSTRINGEXACT, LB_FINDSTRINGEXACT, false},
    {CB_GETTOPINDEX, LB_GETTOPINDEX, false},  {CB_SETTOPINDEX, LB_SETTOPINDEX, false},
};

class ComboBox : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    bool IsOwnerDrawn() const { return style() & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE); }
    LResult Ask(uint32_t message, WParam wparam = 0, LParam lparam = 0) const {
        return SendMessage(list_, message, wparam, lparam);
    }
    int current() const { return static_cast<int>(Ask(LB_GETCURSEL)); }
    int TextFieldHeight() const {
        return std::max(LineHeight(), system_metrics.combo_height - 2 * field_border);
    }
    int ClosedHeight() const { return field_height_ + 2 * field_border; }

    std::optional<LResult> HandleItems(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleMouse(uint32_t message, LParam lparam);
    void Create(const CreateStruct& creation);
    void MeasureField();
    void FitHeight();
    std::string Text() const;

    void Open();
    void PlaceList() const;
    void Close(bool choose);
    bool PressKey(uint32_t key);
    int ItemsInSight() const;
    void MoveChoice(int index);
    void FieldChanged();

    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void FontChanged() override;
    void TextChanged() override { FieldChanged(); }
    void EnableChanged() override { FieldChanged(); }
    void FocusChanged(bool focused) override;
    void AskOwner(DeviceContext& context, const Rect& place) const;

    WindowHandle list_ = 0;
    int field_height_ = 0;
    int dropped_height_ = 0; // Of the combo box and its list.
    int dropped_width_ = 0;
    int before_ = -1; // The choice when the list was opened.
    TypedStart typed_;
    bool open_ = false;
    bool hot_ = false;
};

LResult ComboBox::Handle(uint32_t message, WParam wparam, LParam lparam) {
    if (const auto result = HandleItems(message, wparam, lparam))
        return *result;
    if (const auto result = HandleMouse(message, lparam))
        return *result;
    switch (message) {
    case WM_NCCREATE:
        ModifyStyle(window(), WS_VSCROLL | WS_HSCROLL, 0); // They are meant for the list.
        break;
    case WM_CREATE:
        Create(*FromLParam<CreateStruct>(lparam));
        return 0;
    case WM_DESTROY:
        open_ = false;
        DestroyWindow(list_);
        return 0;
    case WM_WINDOWPOSCHANGING: {
        WindowPos& pos = *FromLParam<WindowPos>(lparam);
        if (!(pos.flags & SWP_NOSIZE) && list_) {
            dropped_height_ = std::max(pos.height, ClosedHeight());
            pos.height = ClosedHeight();
        }
        return 0;
    }
    case WM_COMMAND: // From the list.
        if (HighWord(wparam) == LBN_SELCHANGE || HighWord(wparam) == LBN_SELCANCEL)
            Close(HighWord(wparam) == LBN_SELCHANGE);
        return 0;
    case WM_CTLCOLORLISTBOX:
        return SendMessage(parent(), message, wparam, lparam);
    case WM_GETTEXTLENGTH:
        return static_cast<LResult>(Text().size());
    case WM_GETTEXT:
        return static_cast<LResult>(CopyText(FromLParam<char>(lparam), wparam, Text()));
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS | (open_ ? DLGC_WANTALLKEYS : 0);
    case WM_KEYDOWN:
        if (PressKey(static_cast<uint32_t>(wparam)))
            return 0;
        break;
    case WM_MOUSEWHEEL:
        if (!open_)
            break;
        Ask(message, wparam, lparam); // What lies behind an open list stays where it is.
        return 0;
    case WM_SYSKEYDOWN:
        if (wparam != VK_UP && wparam != VK_DOWN)
            break;
        SendMessage(window(), CB_SHOWDROPDOWN, !open_);
        return 0;
    case WM_CHAR:
        if (typed_.Add(static_cast<char32_t>(wparam)))
            MoveChoice(static_cast<int>(Ask(LB_FINDSTRING,
                                            static_cast<WParam>(typed_.SearchBehind(current())),
                                            AsLParam(typed_.text().c_str()))));
        return 0;
    default:
        break;
    }
    return Control::Handle(message, wparam, lparam);
}

void ComboBox::FontChanged() {
    Ask(WM_SETFONT, reinterpret_cast<WParam>(font()), true);
    if (!IsOwnerDrawn()) {
        field_height_ = TextFieldHeight();
        FitHeight();
    }
}

void ComboBox::FocusChanged(bool focused) {
    if (!focused)
        Close(false);
    FieldChanged();
}

std::optional<LResult> ComboBox::HandleItems(uint32_t message, WParam wparam, LParam lparam) {
    for (const Translation& one : translations)
        if (one.combo == message) {
            const LResult count = Ask(LB_GETCOUNT);
            const LResult result = Ask(one.list, wparam, lparam);
            if (one.changes_field)
                FieldChanged();
            if (Ask(LB_GETCOUNT) != count)
                PlaceList(); // So that it has a scroll bar exactly when it needs one.
            return result;
        }
    switch (message) {
    case CB_GETITEMHEIGHT:
        return static_cast<int>(wparam) < 0 ? field_height_ : Ask(LB_GETITEMHEIGHT, wparam);
    case CB_SETITEMHEIGHT:
        if (static_cast<int>(wparam) >= 0)
            return Ask(LB_SETITEMHEIGHT, wparam, lparam);
        field_height_ = std::max(static_cast<int>(lparam), 1);
        FitHeight();
        return 0;
    case CB_GETDROPPEDCONTROLRECT: {
        const Rect own = GetWindowRect(window());
        *FromLParam<Rect>(lparam) =
            MakeRect(own.corner(), {std::max(own.width(), dropped_width_), dropped_height_});
        return 1;
    }
    case CB_GETDROPPEDWIDTH:
        return std::max(GetWindowRect(window()).width(), dropped_width_);
    case CB_SETDROPPEDWIDTH:
        dropped_width_ = static_cast<int>(wparam);
        return SendMessage(window(), CB_GETDROPPEDWIDTH);
    case CB_GETCOMBOBOXINFO:
        return static_cast<LResult>(list_);
    case CB_GETDROPPEDSTATE:
        return open_;
    case CB_SHOWDROPDOWN:
        if (wparam) {
            Open();
            if (open_)
                SetCapture(list_);
        } else {
            Close(false);
        }
        return 1;
    default:
        return {};
    }
}

// A press opens the list and keeps the mouse; with the release the list takes it over. So one can
// click twice, or press, move to an item and release.
std::optional<LResult> ComboBox::HandleMouse(uint32_t message, LParam lparam) {
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        SetFocus(window());
        Open();
        if (open_)
            SetCapture(window());
        return 0;
    case WM_MOUSEMOVE:
        if (open_ && GetCapture() == window()) {
            const Point point = MapWindowPoints(window(), list_, PointOf(lparam));
            if (GetClientRect(list_).Contains(point))
                SetCapture(list_);
        } else if (!hot_) {
            hot_ = true;
            TrackMouseEvent(window(), TME_LEAVE);
            Redraw();
        }
        return 0;
    case WM_MOUSELEAVE:
        hot_ = false;
        Redraw();
        return 0;
    case WM_LBUTTONUP: {
        if (GetCapture() != window())
            return 0;
        if (!open_) {
            ReleaseCapture();
            return 0;
        }
        SetCapture(list_);
        const Point point = MapWindowPoints(window(), list_, PointOf(lparam));
        if (GetClientRect(list_).Contains(point))
            SendMessage(list_, WM_LBUTTONUP, 0, MakeLong(point));
        return 0;
    }
    default:
        return {};
    }
}

void ComboBox::Create(const CreateStruct& creation) {
    uint32_t list_style = WS_POPUP | WS_BORDER | LBS_NOTIFY;
    list_style |= creation.style & (CBS_OWNERDRAWFIXED | CBS_OWNERDRAWVARIABLE);
    list_style |= creation.style & CBS_SORT ? LBS_SORT : 0;
    list_style |= creation.style & CBS_HASSTRINGS ? LBS_HASSTRINGS : 0;
    WindowHandle self = window();
    field_height_ = TextFieldHeight();
    if (IsOwnerDrawn())
        MeasureField();
    list_ = CreateWindow({.class_name = "ComboLBox",
                          .style = list_style,
                          .extended_style = WS_EX_TOOLWINDOW | WS_EX_NOACTIVATE | WS_EX_TOPMOST,
                          .parent = window(),
                          .parameter = &self});
    dropped_height_ = creation.place.height();
    FitHeight();
}

void ComboBox::MeasureField() {
    MeasureItem item = {.type = ODT_COMBOBOX,
                        .control_id = GetDlgCtrlID(window()),
                        .item = static_cast<uint32_t>(-1),
                        .width = client().width(),
                        .height = field_height_};
    SendMessage(parent(), WM_MEASUREITEM, item.control_id, AsLParam(&item));
    field_height_ = std::max(item.height, 1);
}

void ComboBox::FitHeight() {
    SetWindowPos(window(), 0, 0, 0, GetWindowRect(window()).width(), dropped_height_,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

// That of the chosen item; without one whatever was set.
std::string ComboBox::Text() const {
    std::string text;
    if (Ask(LB_GETTEXT, static_cast<WParam>(current()), AsLParam(&text)) >= 0)
        return text;
    text.resize(static_cast<size_t>(Default(WM_GETTEXTLENGTH, 0, 0)) + 1);
    text.resize(static_cast<size_t>(Default(WM_GETTEXT, text.size(), AsLParam(text.data()))));
    return text;
}

// ---- The list

void ComboBox::Open() {
    if (open_)
        return;
    Command(CBN_DROPDOWN); // The owner may fill the list only now.
    if (!IsWindow(list_))
        return;
    open_ = true;
    before_ = current();
    PlaceList();
    if (before_ >= 0)
        Ask(LB_SETTOPINDEX, static_cast<WParam>(std::max(before_ - 1, 0)));
    ShowWindow(list_, SW_SHOWNA);
    GrabPointer(list_, true);
    Redraw();
}

// Below the combo box, or above it where the screen ends.
void ComboBox::PlaceList() const {
    const Rect own = GetWindowRect(window());
    const int count = static_cast<int>(Ask(LB_GETCOUNT));
    const auto height_of = [&](int item) {
        return static_cast<int>(Ask(LB_GETITEMHEIGHT, static_cast<WParam>(item)));
    };
    int room = dropped_height_ - own.height() - 2 * system_metrics.border;
    if (room < height_of(0))
        room = items_without_height * std::max(height_of(0), field_height_);
    int height = 0; // Of whole items.
    for (int i = 0; i < count && height + height_of(i) <= room; i++)
        height += height_of(i);
    height = std::max(height, field_height_) + 2 * system_metrics.border;
    const int width = std::max(own.width(), dropped_width_);
    const Rect screen = GetWorkArea(own);
    const int x = std::max(std::min(own.left, screen.right - width), screen.left);
    int y = own.bottom;
    if (y + height > screen.bottom && own.top - height >= screen.top)
        y = own.top - height;
    // Its owner may have given the list another frame since it was placed last.
    SetWindowPos(list_, 0, x, y, width, height, SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

void ComboBox::Close(bool choose) {
    if (!open_)
        return;
    open_ = false;
    if (!choose)
        Ask(LB_SETCURSEL, static_cast<WParam>(before_));
    const bool changed = current() != before_;
    GrabPointer(list_, false);
    if (GetCapture() == list_ || GetCapture() == window())
        ReleaseCapture();
    ShowWindow(list_, SW_HIDE);
    FieldChanged();
    Command(choose ? CBN_SELENDOK : CBN_SELENDCANCEL);
    Command(CBN_CLOSEUP);
    if (changed)
        Command(CBN_SELCHANGE);
}

bool ComboBox::PressKey(uint32_t key) {
    const int last = static_cast<int>(Ask(LB_GETCOUNT)) - 1;
    switch (key) {
    case VK_UP:
    case VK_LEFT:
        MoveChoice(std::max(current() - 1, 0));
        return true;
    case VK_DOWN:
    case VK_RIGHT:
        MoveChoice(std::min(current() + 1, last));
        return true;
    case VK_PRIOR:
        MoveChoice(std::max(current() - ItemsInSight(), 0));
        return true;
    case VK_NEXT:
        MoveChoice(std::min(current() + ItemsInSight(), last));
        return true;
    case VK_HOME:
        MoveChoice(0);
        return true;
    case VK_END:
        MoveChoice(last);
        return true;
    case VK_F4:
        SendMessage(window(), CB_SHOWDROPDOWN, !open_);
        return true;
    case VK_RETURN:
    case VK_ESCAPE:
        if (!open_)
            return false;
        Close(key == VK_RETURN);
        return true;
    default:
        return false;
    }
}

int ComboBox::ItemsInSight() const {
    return std::max(
        GetClientRect(list_).height() / std::max(static_cast<int>(Ask(LB_GETITEMHEIGHT)), 1), 1);
}

// An open list only moves its mark; a closed one changes the choice at once.
void ComboBox::MoveChoice(int index) {
    if (index < 0 || index == current() || index >= Ask(LB_GETCOUNT))
        return;
    Ask(LB_SETCURSEL, static_cast<WParam>(index));
    if (open_)
        return;
    FieldChanged();
    Command(CBN_SELENDOK);
    Command(CBN_SELCHANGE);
}

// ---- Drawing

void ComboBox::FieldChanged() {
    if (IsOwnerDrawn() && IsWindowVisible(window()))
        if (const WindowContext context = GetDC(window()))
            AskOwner(*context, Inflate(client(), -field_border, -field_border));
    Redraw();
}

void ComboBox::AskOwner(DeviceContext& context, const Rect& place) const {
    const int item = current();
    DrawItem draw = {.type = ODT_COMBOBOX,
                     .control_id = GetDlgCtrlID(window()),
                     .item = static_cast<uint32_t>(item),
                     .action = ODA_DRAWENTIRE,
                     .state = ODS_COMBOBOXEDIT,
                     .window = window(),
                     .context = &context,
                     .rect = place};
    if (item >= 0)
        draw.data = static_cast<uintptr_t>(Ask(LB_GETITEMDATA, static_cast<WParam>(item)));
    draw.state |= (HasFocus() ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
    context.SelectFont(font());
    SendMessage(parent(), WM_DRAWITEM, draw.control_id, AsLParam(&draw));
}

void ComboBox::Describe(Accessible& object) {
    object.role = AccessibleRole::choice;
    object.name.clear();
    object.value = Text();
    object.opens = true;
}

void ComboBox::Paint(DeviceContext& context) {
    const Theme& theme = GetTheme();
    const Rect all = client();
    context.FillRect(all, AskColours(WM_CTLCOLORSTATIC, context));
    const Look look = !IsEnabled()         ? Look::disabled
                      : open_              ? Look::pressed
                      : hot_ || HasFocus() ? Look::hot
                                           : Look::normal;
    DrawChoiceBox(context, all, look);
    const Colour ink = IsEnabled() ? theme.text : theme.grey_text;
    DrawArrow(context, {all.right - arrow_width, 0, all.right, all.bottom}, Direction::down, ink);
    const Rect field = {field_border, field_border, all.right - arrow_width,
                        all.bottom - field_border};
    if (IsOwnerDrawn()) {
        AskOwner(context, field);
        return;
    }
    context.SelectFont(font());
    context.SetTransparent(true);
    context.SetTextColor(ink);
    context.DrawText(Text(), Inflate(field, -field_text_inset, 0),
                     DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

} // namespace

void RegisterComboBox() {
    RegisterControl<ComboList>("ComboLBox");
    RegisterControl<ComboBox>("ComboBox");
}

} // namespace platform

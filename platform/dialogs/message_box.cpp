#include "platform/dialogs/message_box.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/controls/button.h"
#include "platform/dialogs/resource_module.h"
#include "platform/draw/stroke.h"
#include "platform/windows/host.h"
#include "platform/windows/windows.h"

namespace platform {
namespace {

constexpr int margin = 15; // In pixels, like all sizes here.
constexpr int icon_size = 32;
constexpr int button_height = 24;
constexpr int narrowest_button = 72;
constexpr int button_gap = 4;
constexpr int narrowest_box = 300;
constexpr int widest_text = 460;
constexpr uint32_t icon_mask = 0xF0;
constexpr uintptr_t icon_id = 20;

struct Button {
    DialogButton id;
    StandardText text;
};

std::vector<Button> ButtonsOf(uint32_t flags) {
    const Button ok = {IDOK, text_ok};
    const Button cancel = {IDCANCEL, text_cancel};
    const Button retry = {IDRETRY, text_retry};
    const Button yes = {IDYES, text_yes};
    const Button no = {IDNO, text_no};
    std::vector<Button> buttons;
    switch (flags & 0xF) {
    case MB_OKCANCEL:
        buttons = {ok, cancel};
        break;
    case MB_ABORTRETRYIGNORE:
        buttons = {{IDABORT, text_abort}, retry, {IDIGNORE, text_ignore}};
        break;
    case MB_YESNOCANCEL:
        buttons = {yes, no, cancel};
        break;
    case MB_YESNO:
        buttons = {yes, no};
        break;
    case MB_RETRYCANCEL:
        buttons = {retry, cancel};
        break;
    default:
        buttons = {ok};
    }
    if (flags & MB_HELP)
        buttons.push_back({IDHELP, text_help});
    return buttons;
}

Colour IconColour(uint32_t kind) {
    return kind == MB_ICONERROR         ? RGB(217, 83, 74)
           : kind == MB_ICONEXCLAMATION ? RGB(255, 194, 55)
                                        : GetSysColor(COLOR_HIGHLIGHT);
}

// A disc with a sign in it.
void PaintIcon(DeviceContext& context, const Rect& place, uint32_t kind) {
    context.SelectPen({.kind = Pen::none});
    context.SelectBrush(CreateSolidBrush(IconColour(kind)));
    context.Ellipse(place);
    if (kind == MB_ICONERROR) {
        DrawStroke(context, place, {{-6, -6}, {6, 6}}, white);
        DrawStroke(context, place, {{6, -6}, {-6, 6}}, white);
        return;
    }
    LogFont font = *GetDefaultGuiFont();
    font.height = -20;
    context.SelectFont(CreateFontIndirect(font));
    context.SetTransparent(true);
    context.SetTextColor(kind == MB_ICONEXCLAMATION ? GetSysColor(COLOR_BTNTEXT) : white);
    const std::string_view sign = kind == MB_ICONQUESTION      ? "?"
                                  : kind == MB_ICONEXCLAMATION ? "!"
                                                               : "i";
    context.DrawText(sign, place, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX | DT_SIGN);
}

// A path can be one word that is wider than the screen.
std::string BreakLongWords(const DeviceContext& context, std::string_view text) {
    std::string broken;
    size_t word = 0; // Where the newest one begins.
    for (size_t at = 0; at < text.size();) {
        const size_t before = at;
        NextCharacter(text, at);
        const std::string letter(text.substr(before, at - before));
        const bool is_blank = letter == " " || letter == "\n";
        if (!is_blank &&
            context.GetTextExtentPoint32(broken.substr(word) + letter).width > widest_text) {
            broken += '\n';
            word = broken.size();
        }
        broken += letter;
        if (is_blank)
            word = broken.size();
    }
    return broken;
}

// A box can come upon somebody who is writing, and letters and blanks press its buttons. Until they
// have rested for a moment it takes none, or it would be gone unread. So it would by the further
// presses of a double-click on what was there before, for which a hand never holds quite still.
std::function<bool(Message&)> IgnoreHaste() {
    constexpr int rest = 500;
    const bool is_writing = SendMessage(GetFocus(), WM_GETDLGCODE) & DLGC_HASSETSEL;
    const bool is_pressing = FollowsPress();
    return [=, place = GetMessagePos(), newest = GetHost().Now()](const Message& message) mutable {
        if (is_pressing &&
            (message.message == WM_LBUTTONDOWN || message.message == WM_LBUTTONDBLCLK ||
             message.message == WM_NCLBUTTONDOWN)) {
            const Point slip = message.point - place;
            return static_cast<int32_t>(message.time - static_cast<uint32_t>(newest)) < rest &&
                   std::abs(slip.x) < button_height && std::abs(slip.y) < button_height;
        }
        const uint64_t now = GetHost().Now();
        const bool is_written =
            is_writing && message.message == WM_KEYDOWN &&
            (message.wparam == VK_SPACE || (message.wparam >= 'A' && message.wparam <= 'Z'));
        return is_written && now - std::exchange(newest, now) < rest;
    };
}

class MessageBoxWindow {
public:
    MessageBoxWindow(std::string_view text, uint32_t flags, std::function<void()> help)
        : text_(text), flags_(flags), help_(std::move(help)), buttons_(ButtonsOf(flags)) {}

    int Show(WindowHandle owner, std::string_view caption, const ModalLoop& loop);

private:
    size_t FirstButton() const { return std::min<size_t>(flags_ >> 8 & 0xF, buttons_.size() - 1); }
    void Arrange();
    void Paint();
    uintptr_t ClosingButton() const;
    void Command(uintptr_t id);
    LResult Handle(uint32_t message, WParam wparam, LParam lparam);

    std::string text_;
    uint32_t flags_;
    std::function<void()> help_;
    std::vector<Button> buttons_;
    WindowHandle window_ = 0;
    Rect icon_place_;
    Rect text_place_;
};

int MessageBoxWindow::Show(WindowHandle owner, std::string_view caption, const ModalLoop& loop) {
    DialogTemplate dialog;
    dialog.caption = caption;
    dialog.style = WS_POPUP | WS_CAPTION | DS_MODALFRAME;
    if (ClosingButton()) // Or its close box would do nothing.
        dialog.style |= WS_SYSMENU;
    if (flags_ & (MB_SYSTEMMODAL | MB_TOPMOST))
        dialog.extended_style = WS_EX_TOPMOST;
    const size_t first = FirstButton();
    for (size_t i = 0; i < buttons_.size(); i++)
        dialog.controls.push_back(
            {.window_class = "Button",
             .id = static_cast<uint32_t>(buttons_[i].id),
             .style = WS_VISIBLE | WS_TABSTOP | (i == first ? BS_DEFPUSHBUTTON : BS_PUSHBUTTON),
             .text = LoadStandardText(buttons_[i].text),
             .place = {}});
    const intptr_t answer =
        DialogBox(dialog,
                  {.parent = owner,
                   .procedure =
                       [this](WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
                           window_ = window;
                           return Handle(message, wparam, lparam);
                       }},
                  {IgnoreHaste(), loop.idle, loop.until});
    return static_cast<int>(answer);
}

void MessageBoxWindow::Arrange() {
    const WindowContext context = GetDC(0);
    context->SelectFont(GetWindowFont(window_));
    text_ = BreakLongWords(*context, text_);
    std::string measured = text_;
    Rect text = {0, 0, widest_text, 0};
    context->DrawText(measured, text, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);

    std::vector<int> widths;
    int row = -button_gap;
    for (const Button& button : buttons_) {
        const Size size = context->GetTextExtentPoint32(LoadStandardText(button.text));
        widths.push_back(std::max(narrowest_button, size.width + button_height));
        row += widths.back() + button_gap;
    }
    const bool has_icon = flags_ & icon_mask;
    const int text_left = margin + (has_icon ? icon_size + margin : 0);
    const int width = std::max({text_left + text.width(), margin + row, narrowest_box}) + margin;
    const int content = std::max(text.height(), has_icon ? icon_size : 0);
    icon_place_ = MakeRect({margin, margin}, {icon_size, icon_size});
    text_place_ = MakeRect({text_left, margin + (content - text.height()) / 2}, text.size());

    int x = width - margin - row;
    const int y = margin + content + margin;
    for (size_t i = 0; i < buttons_.size(); i++) {
        MoveWindow(GetDlgItem(window_, buttons_[i].id),
                   MakeRect({x, y}, {widths[i], button_height}));
        x += widths[i] + button_gap;
    }
    const Rect frame = AdjustWindowRectEx({0, 0, width, y + button_height + margin},
                                          GetWindowStyle(window_), false, 0);
    const Rect before = GetWindowRect(window_);
    MoveWindow(window_, MakeRect({(before.left + before.right - frame.width()) / 2,
                                  (before.top + before.bottom - frame.height()) / 2},
                                 frame.size()));
}

void MessageBoxWindow::Paint() {
    const PaintStruct paint = BeginPaint(window_);
    if (flags_ & icon_mask)
        PaintIcon(*paint.context, icon_place_, flags_ & icon_mask);
    paint.context->SelectFont(GetWindowFont(window_));
    paint.context->SetTextColor(GetSysColor(COLOR_BTNTEXT));
    paint.context->SetTransparent(true);
    paint.context->DrawText(text_, text_place_, DT_WORDBREAK | DT_NOPREFIX);
}

// The one that changes nothing, or 0 where a person has to choose.
uintptr_t MessageBoxWindow::ClosingButton() const {
    if (!(flags_ & MB_MUSTCHOOSE))
        for (const DialogButton id : {IDCANCEL, IDNO, IDOK})
            if (std::ranges::count(buttons_, id, &Button::id) > 0)
                return id;
    return 0;
}

void MessageBoxWindow::Command(uintptr_t id) {
    if (id == IDCANCEL)
        id = ClosingButton();
    if (id == IDHELP) {
        if (help_)
            help_();
    } else if (GetDlgItem(window_, id)) {
        EndDialog(window_, static_cast<intptr_t>(id));
    }
}

LResult MessageBoxWindow::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case WM_INITDIALOG:
        Arrange();
        SetFocus(GetDlgItem(window_, buttons_[FirstButton()].id));
        return 0;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_COMMAND:
        Command(LowWord(wparam));
        return 0;
    default:
        return CallNextProcedure(window_, message, wparam, lparam);
    }
}

// Libraries name a file as it was given to them. No name has a colon in that form, so a path ends
// before the next one, or with its line; words that come along are not changed.
std::string WithDisplayPaths(std::string_view text) {
    constexpr std::string_view root = "C:\\";
    std::string shown;
    for (size_t start; (start = text.find(root)) != text.npos;) {
        const size_t after_root = start + root.size();
        const size_t end = std::min(
            {text.find_first_of(":\n", after_root), text.find(root, after_root), text.size()});
        shown += text.substr(0, start);
        shown += DisplayPath(text.substr(start, end - start));
        text.remove_prefix(end);
    }
    return shown += text;
}

} // namespace

int MessageBox(WindowHandle owner, std::string_view text, std::string_view caption, uint32_t flags,
               std::function<void()> help, const ModalLoop& loop) {
    const std::string shown = WithDisplayPaths(text);
    if (const auto answer = GetHost().AnswerMessageBox(shown, std::string(caption), flags))
        return *answer;
    if (flags & icon_mask)
        MessageBeep();
    return MessageBoxWindow(shown, flags, std::move(help)).Show(owner, caption, loop);
}

} // namespace platform

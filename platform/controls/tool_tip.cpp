#include "platform/controls/tool_tip.h"

#include "platform/controls/theme.h"

namespace platform {
namespace {

constexpr uintptr_t delay_timer = 1;
constexpr uintptr_t hide_timer = 2;
// The mouse may leave for a window whose messages nobody relays.
constexpr uintptr_t watch_timer = 3;
constexpr int watch_interval = 100;
constexpr int delay = 500;
constexpr int longest_show = 5000;
constexpr int widest_line = 320;
constexpr int below_pointer = 20;

class ToolTip : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    int ToolAt(WindowHandle window, Point on_screen) const;
    void Activate(bool active);
    void Relay(const Message& message);
    void OnTimer(uintptr_t id);
    bool IsMouseOnTool() const;
    void Show();
    void Hide();
    std::string TextOf(const ToolInfo& tool) const;
    uint32_t DrawFlags() const {
        return DT_WORDBREAK | DT_EXPANDTABS | (Has(TTS_NOPREFIX) ? DT_NOPREFIX : 0);
    }
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;

    std::vector<ToolInfo> tools_;
    int current_ = -1; // The tool that the mouse is on.
    Point last_;
    bool pressed_ = false; // Without a movement since.
    std::string text_;
    bool active_ = true;
};

LResult ToolTip::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case TTM_ACTIVATE:
        Activate(wparam != 0);
        return 0;
    case TTM_ADDTOOL:
        tools_.push_back(*FromLParam<const ToolInfo>(lparam));
        return 1;
    case TTM_RELAYEVENT:
        Relay(*FromLParam<const Message>(lparam));
        return 0;
    case WM_TIMER:
        OnTimer(wparam);
        return 0;
    case WM_NCHITTEST:
        return HTTRANSPARENT;
    case WM_MOUSEACTIVATE:
        return MA_NOACTIVATE;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

int ToolTip::ToolAt(WindowHandle under, Point on_screen) const {
    for (size_t i = 0; i < tools_.size(); i++) {
        const ToolInfo& tool = tools_[i];
        if (tool.flags & TTF_IDISHWND
                ? tool.id == under
                : tool.window == under && tool.rect.Contains(ScreenToClient(under, on_screen)))
            return static_cast<int>(i);
    }
    return -1;
}

// What comes under the mouse by a press, such as words that are typed then, needs no tip.
void ToolTip::Activate(bool active) {
    active_ = active;
    Hide();
    if (active_ && current_ >= 0 && !pressed_)
        SetTimer(window(), delay_timer, delay);
}

// Another tool starts the delay; so does every movement until the tip shows. A press ends it.
void ToolTip::Relay(const Message& message) {
    if (message.message == WM_MOUSEMOVE) {
        const Point on_screen = ClientToScreen(message.window, PointOf(message.lparam));
        const int tool = ToolAt(message.window, on_screen);
        const bool moved = on_screen != last_;
        last_ = on_screen;
        pressed_ &= !moved;
        if (tool == current_ && (!moved || IsWindowVisible(window())))
            return;
        if (tool != current_)
            Hide();
        current_ = tool;
        if (current_ >= 0 && active_)
            SetTimer(window(), delay_timer, delay);
    } else if (message.message > WM_MOUSEMOVE && message.message <= WM_MOUSELAST) {
        pressed_ |= message.message != WM_MOUSEWHEEL;
        Hide();
    }
}

std::string ToolTip::TextOf(const ToolInfo& tool) const {
    if (tool.text)
        return *tool.text;
    ToolTipText request;
    request.window = window();
    request.id = tool.id;
    request.code = TTN_NEEDTEXT;
    request.flags = tool.flags;
    SendMessage(tool.window, WM_NOTIFY, tool.id, AsLParam(&request));
    return request.text;
}

void ToolTip::OnTimer(uintptr_t id) {
    if (id == delay_timer) {
        KillTimer(window(), id);
        Show();
    } else if (id == hide_timer || !IsMouseOnTool()) {
        Hide();
    }
}

// Another program that is in front may cover the tool.
bool ToolTip::IsMouseOnTool() const {
    if (!GetActiveWindow() || current_ < 0 || current_ >= static_cast<int>(tools_.size()))
        return false;
    const ToolInfo& tool = tools_[static_cast<size_t>(current_)];
    return GetWindowRect(tool.flags & TTF_IDISHWND ? tool.id : tool.window)
        .Contains(GetCursorPos());
}

void ToolTip::Show() {
    if (!active_ || !IsMouseOnTool())
        return;
    const ToolInfo tool = tools_[static_cast<size_t>(current_)];
    const Point mouse = GetCursorPos();
    const WindowHandle shown = tool.flags & TTF_IDISHWND ? tool.id : tool.window;
    if (!Has(TTS_ALWAYSTIP) && GetAncestor(shown, Ancestor::root) != GetActiveWindow())
        return;
    text_ = TextOf(tool);
    if (text_.empty())
        return;
    const WindowContext context = GetDC(0);
    context->SelectFont(font());
    Rect place = {0, 0, widest_line, 0};
    context->DrawText(text_, place, DrawFlags() | DT_CALCRECT);
    const Size size = {place.width() + 14, place.height() + 8};
    const Rect screen = GetWorkArea(mouse);
    const int x = std::max(std::min(mouse.x, screen.right - size.width), screen.left);
    const int under = mouse.y + below_pointer;
    const int y = under + size.height > screen.bottom ? mouse.y - size.height - 4 : under;
    SetWindowPos(window(), HWND_TOPMOST, x, y, size.width, size.height,
                 SWP_NOACTIVATE | SWP_SHOWWINDOW);
    Redraw();
    SetTimer(window(), hide_timer, longest_show);
    SetTimer(window(), watch_timer, watch_interval);
}

void ToolTip::Hide() {
    KillTimer(window(), delay_timer);
    KillTimer(window(), hide_timer);
    KillTimer(window(), watch_timer);
    ShowWindow(window(), SW_HIDE);
}

void ToolTip::Describe(Accessible& object) {
    object.role = AccessibleRole::tool_tip;
    object.name = text_;
}

void ToolTip::Paint(DeviceContext& context) {
    const Rect all = client();
    context.FillRect(all, GetSysColor(COLOR_INFOBK));
    context.FrameRect(all, CreateSolidBrush(GetTheme().line));
    context.SelectFont(font());
    context.SetTransparent(true);
    context.SetTextColor(GetSysColor(COLOR_INFOTEXT));
    context.DrawText(text_, {7, 4, all.right - 4, all.bottom}, DrawFlags());
}

} // namespace

void RegisterToolTip() {
    RegisterControl<ToolTip>("tooltips_class32");
}

} // namespace platform

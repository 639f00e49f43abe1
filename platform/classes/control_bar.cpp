#include "platform/classes/control_bar.h"

#include <algorithm>
#include <utility>

#include "platform/classes/frame_window.h"
#include "platform/controls/controls.h"
#include "platform/dialogs/dialogs.h"

namespace platform {

const MessageMap& CControlBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_IDLEUPDATECMDUI, &CControlBar::OnIdleUpdateCmdUI>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

void CControlBar::JoinFrame(WindowHandle parent, uint32_t style) {
    bar_style_ = style & 0xFF00;
    frame_ = CFrameWnd::Around(parent);
    if (frame_)
        frame_->AddControlBar(*this);
}

void CControlBar::PostNcDestroy() {
    if (frame_)
        frame_->RemoveControlBar(*this);
    frame_ = nullptr;
}

void CControlBar::TakePlace(Rect& rest) {
    if (shown_later_)
        ShowWindow(window(), *std::exchange(shown_later_, {}) ? SW_SHOWNA : SW_HIDE);
    if (!(GetWindowStyle(window()) & WS_VISIBLE))
        return;
    const bool horizontal = !(bar_style_ & (CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT));
    const Size size = CalcFixedLayout(true, horizontal);
    const int width = std::clamp(size.width, 0, std::max(0, rest.width()));
    const int height = std::clamp(size.height, 0, std::max(0, rest.height()));
    Rect place = rest;
    if (bar_style_ & CBRS_ALIGN_LEFT)
        place.right = rest.left += width;
    else if (bar_style_ & CBRS_ALIGN_RIGHT)
        place.left = rest.right -= width;
    else if (bar_style_ & CBRS_ALIGN_BOTTOM)
        place.top = rest.bottom -= height;
    else
        place.bottom = rest.top += height;
    if (GetPlaceInParent(window()) != place)
        MoveWindow(window(), place);
}

LResult CControlBar::WindowProc(uint32_t message, WParam wparam, LParam lparam) {
    const LResult result = CWnd::WindowProc(message, wparam, lparam);
    const bool about_controls = message == WM_COMMAND || message == WM_NOTIFY ||
                                message == WM_DRAWITEM || message == WM_MEASUREITEM ||
                                message == WM_HSCROLL || message == WM_VSCROLL;
    return result == 0 && about_controls && frame_ ? frame_->SendMessage(message, wparam, lparam)
                                                   : result;
}

LResult CControlBar::OnIdleUpdateCmdUI(WParam wparam, LParam) {
    if (frame_ && GetWindowStyle(window()) & WS_VISIBLE)
        OnUpdateCmdUI(*frame_, wparam != 0);
    return 0;
}

void CControlBar::DrawBorders(DeviceContext& context) const {
    const Rect client = GetClientRect(window());
    const Colour colour = GetSysColor(COLOR_BTNSHADOW);
    if (bar_style_ & CBRS_BORDER_LEFT)
        context.FillRect({client.left, client.top, client.left + 1, client.bottom}, colour);
    if (bar_style_ & CBRS_BORDER_TOP)
        context.FillRect({client.left, client.top, client.right, client.top + 1}, colour);
    if (bar_style_ & CBRS_BORDER_RIGHT)
        context.FillRect({client.right - 1, client.top, client.right, client.bottom}, colour);
    if (bar_style_ & CBRS_BORDER_BOTTOM)
        context.FillRect({client.left, client.bottom - 1, client.right, client.bottom}, colour);
}

// ---- The status line

namespace {

// A part whose text shows only while its command is enabled.
class PaneUI : public CCmdUI {
public:
    PaneUI(uint32_t command, std::string text) : CCmdUI(command), shown(text), text_(text) {}
    void Enable(bool on) override { shown = on ? text_ : std::string(); }
    void SetText(std::string_view text) override { shown = text_ = text; }
    std::string shown;

private:
    std::string text_;
};

} // namespace

const MessageMap& CStatusBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {OnMessage<WM_SIZE, &CStatusBar::OnSize>()};
    static const MessageMap map = {entries, &CControlBar::GetMessageMap()};
    return map;
}

bool CStatusBar::Create(WindowHandle parent, uint32_t style, uintptr_t id) {
    const bool made = CWnd::Create({.class_name = "msctls_statusbar32",
                                    .style = (style & 0xFFFF0000) | SBARS_SIZEGRIP,
                                    .parent = parent,
                                    .id = id});
    if (made) {
        SendMessage(WM_SIZE); // It chooses its own height.
        JoinFrame(parent, style);
    }
    return made;
}

bool CStatusBar::SetIndicators(std::span<const unsigned> ids) {
    const WindowContext context = GetDC(window());
    panes_.clear();
    for (const unsigned id : ids) {
        const std::string text = id ? LoadText(id) : "";
        const int width = id ? context->GetTextExtentPoint32(text).width + 16 : 0;
        panes_.push_back({id, width, text});
    }
    PlaceParts();
    return true;
}

void CStatusBar::PlaceParts() {
    if (panes_.empty())
        return;
    constexpr int grip = 16;
    int fixed = grip;
    int messages = 0;
    for (const Pane& pane : panes_) {
        fixed += pane.width;
        messages += pane.id == 0;
    }
    const int free = std::max(0, GetClientRect(window()).width() - fixed);
    std::vector<int> edges;
    int x = 0;
    for (const Pane& pane : panes_)
        edges.push_back(x += pane.id ? pane.width : free / messages);
    edges.back() = -1;
    SendMessage(SB_SETPARTS, edges.size(), AsLParam(edges.data()));
}

void CStatusBar::OnSize(uint32_t, int, int) {
    Default();
    PlaceParts();
}

void CStatusBar::SetPaneText(size_t index, std::string_view text) {
    std::string before;
    SendMessage(SB_GETTEXT, index, AsLParam(&before));
    const std::string closed(text);
    if (before != closed)
        SendMessage(SB_SETTEXT, index, AsLParam(closed.c_str()));
}

Size CStatusBar::CalcFixedLayout(bool, bool) {
    return {32767, GetWindowRect(window()).height()};
}

void CStatusBar::OnUpdateCmdUI(CFrameWnd& target, bool) {
    for (size_t i = 0; i < panes_.size(); i++) {
        if (panes_[i].id == 0)
            continue;
        PaneUI state(panes_[i].id, panes_[i].text);
        state.DoUpdate(target, false);
        SetPaneText(i, state.shown);
    }
}

// ---- A dialog as a bar

const MessageMap& CDialogBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_ERASEBKGND, &CDialogBar::OnEraseBackground>()};
    static const MessageMap map = {entries, &CControlBar::GetMessageMap()};
    return map;
}

bool CDialogBar::Create(WindowHandle parent, unsigned template_id, uint32_t style, uintptr_t id) {
    auto dialog = LoadDialog(template_id);
    if (!dialog)
        return false;
    dialog->style = WS_CHILD | WS_VISIBLE | DS_CONTROL;
    if (!CreateDialog(*dialog, {.parent = parent, .procedure = MakeProcedure()}))
        return false;
    SetDlgCtrlID(window(), id);
    size_ = GetWindowRect(window()).size();
    JoinFrame(parent, style);
    return true;
}

Size CDialogBar::CalcFixedLayout(bool stretch, bool horizontal) {
    return {stretch && horizontal ? 32767 : size_.width,
            stretch && !horizontal ? 32767 : size_.height};
}

void CDialogBar::OnUpdateCmdUI(CFrameWnd& target, bool disable_without_handler) {
    UpdateDialogControls(target, disable_without_handler);
}

bool CDialogBar::PreTranslateMessage(Message& message) {
    // The frame's keys come first: the dialog's rules would use them up.
    return CControlBar::PreTranslateMessage(message) ||
           (frame() && frame()->PreTranslateMessage(message)) || IsDialogMessage(window(), message);
}

bool CDialogBar::OnEraseBackground(DeviceContext& context) {
    const bool erased = Default() != 0;
    DrawBorders(context);
    return erased;
}

} // namespace platform

#include "albumist/toolkit/splitter.h"

#include "albumist/toolkit/scene/wheel.h"

using namespace platform;

const MessageMap& VQK_SplitterWnd::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_MOUSEWHEEL, &VQK_SplitterWnd::OnWheel>(),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_SplitterWnd::Init(VQK_Root& root, const VQK_SplitterLook& look) {
    border_ = look.border;
    bar_width_ = look.bar_width;
    Build(root);
    GetContent().AppendChild(bar_.emplace(GetDisplay(), *look.bar, false).GetNode(), false);
    GetContent().AppendChild(GetChildrenGroup());
    GetContent().AppendChild(background_.emplace(GetDisplay(), *look.background).GetNode());
    background_->SetState(VQK_NORMAL);
}

bool VQK_SplitterWnd::CreateStatic(WindowHandle parent, int rows, int columns, uint32_t style,
                                   uintptr_t id) {
    if (!CSplitterWnd::CreateStatic(parent, rows, columns, style, id))
        return false;
    PreSubclassWindow();
    return true;
}

void VQK_SplitterWnd::Relayout() {
    VQK_Container::Relayout();
    background_->Place(MakeRect({}, RectInParent().size()));
}

// The panes and the bar move in one frame.
void VQK_SplitterWnd::RecalcLayout() {
    const VQK_RedrawLock lock(*this);
    CSplitterWnd::RecalcLayout();
    CSplitterWnd::OnPaint(); // It tells OnDrawSplitter where the bar is.
}

void VQK_SplitterWnd::OnDrawSplitter(DeviceContext*, SplitPart part, const Rect& rect) {
    if (part == SplitPart::bar) {
        bar_->Place(rect);
        bar_->SetState(VQK_NORMAL);
    }
    Redraw();
}

// The pane under the mouse scrolls by one step, whichever has the focus.
bool VQK_SplitterWnd::OnWheel(uint32_t keys, int turn, Point point) {
    const WindowHandle under = WindowFromPoint(point);
    if (!under)
        return false;
    const uint32_t style = GetWindowStyle(under);
    if (!(style & (WS_VSCROLL | WS_HSCROLL)))
        return OnMouseWheel(keys, turn, point);
    const uint32_t back = VQK_WheelLines(turn) ? SB_LINEUP : SB_PAGEUP;
    const uint32_t forward = VQK_WheelLines(turn) ? SB_LINEDOWN : SB_PAGEDOWN;
    platform::SendMessage(under, style & WS_VSCROLL ? WM_VSCROLL : WM_HSCROLL,
                          turn > 0 ? back : forward);
    return true;
}

#include "albumist/toolkit/statics/url_static.h"

#include "albumist/toolkit/look/services.h"
#include "platform/shell/execute.h"

using namespace platform;

namespace {

constexpr Colour link_colours[] = {RGB(0, 0, 255), RGB(255, 0, 0), RGB(0, 0, 127)};
constexpr char main_page[] = "main.cgi?";

} // namespace

const MessageMap& URLStatic::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_SETCURSOR, &URLStatic::OnSetCursor>(),
        OnMessage<WM_PAINT, &URLStatic::OnPaint>(),
        OnMessage<WM_LBUTTONDOWN, &URLStatic::OnLButtonDown>(),
    };
    static const MessageMap map = {entries, &CStatic::GetMessageMap()};
    return map;
}

void URLStatic::PreSubclassWindow() {
    ModifyStyle(window(), 0, SS_NOTIFY); // Or the mouse would pass it by.
}

bool URLStatic::OnSetCursor() {
    SetCursor(CursorShape::hand);
    return true;
}

void URLStatic::OnPaint() {
    const PaintStruct paint = BeginPaint(window());
    DeviceContext& context = *paint.context;
    const Rect client = GetClientRect(window());
    const std::string text = GetWindowText(window());
    const LResult background =
        platform::SendMessage(GetParent(window()), WM_CTLCOLORSTATIC,
                              reinterpret_cast<WParam>(&context), static_cast<LParam>(window()));
    if (background)
        context.FillRect(client, reinterpret_cast<BrushHandle>(background));
    context.SelectFont(GetWindowFont(window()));
    static_assert(std::size(link_colours) == link_state_count);
    context.SetTextColor(link_colours[link_state_]);
    context.SetTransparent(true);
    context.TextOut({}, text);
    const int width = context.GetTextExtentPoint32(text).width;
    context.FillRect({0, client.bottom - 1, width, client.bottom}, link_colours[link_state_]);
}

void URLStatic::OnLButtonDown() {
    link_state_ = opening;
    InvalidateRect(window());
    UpdateWindow(window());
    if (const std::string text = GetWindowText(window()); text.find("://") != text.npos)
        ShellExecute(text + main_page);
    else
        VQK_GetServices().ShowHelp(0, HH_DISPLAY_TOC);
    link_state_ = opened;
    InvalidateRect(window());
}

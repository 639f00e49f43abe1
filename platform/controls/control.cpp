#include "platform/controls/control.h"

#include "platform/draw/screen_font.h"

namespace platform {

int Control::LineHeight() const {
    return ScreenFont::Of(font())->line_height();
}

LResult Control::Command(int notice) const {
    return SendMessage(
        parent(), WM_COMMAND,
        static_cast<WParam>(MakeLong(static_cast<int>(GetDlgCtrlID(window_)), notice)),
        static_cast<LParam>(window_));
}

BrushHandle Control::AskColours(uint32_t message, DeviceContext& context) const {
    const LResult answer = SendMessage(parent(), message, reinterpret_cast<WParam>(&context),
                                       static_cast<LParam>(window_));
    // A parent without an opinion gets what every window would answer.
    return reinterpret_cast<BrushHandle>(
        answer ? answer : DefWindowProc(window_, message, reinterpret_cast<WParam>(&context), 0));
}

} // namespace platform

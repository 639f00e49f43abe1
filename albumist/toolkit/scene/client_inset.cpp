#include "albumist/toolkit/scene/client_inset.h"

#include "platform/windows/windows.h"

using namespace platform;

void VQK_InsetClientArea(WindowHandle window, int margin) {
    AddProcedure(window,
                 [margin](WindowHandle own, uint32_t message, WParam wparam, LParam lparam) {
                     if (message != WM_NCCALCSIZE)
                         return CallNextProcedure(own, message, wparam, lparam);
                     Rect& client = FromLParam<NcCalcSizeParams>(lparam)->client;
                     client = Inflate(client, -margin, -margin);
                     if (GetWindowStyle(own) & WS_VSCROLL)
                         client.right -= system_metrics.scroll_width;
                     client.right = std::max(client.right, client.left);
                     client.bottom = std::max(client.bottom, client.top);
                     return LResult{0};
                 });
    SetWindowPos(window, 0, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

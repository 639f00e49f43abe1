// Preloaded into the real program, this tells a test where its controls are: the display knows only
// the top-level windows. It looks and never acts; all input comes through the display.
//
// Whoever connects to the socket that ALBUMIST_SPY names gets a record for each visible window, and
// for each row of a list box, the front window's first:
//
//     DEPTH ID ENABLED LEFT TOP RIGHT BOTTOM CLASS TEXT, and a zero byte
#include <cstdlib>
#include <cstring>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

#include "platform/controls/combo_box.h"
#include "platform/controls/list_box.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

std::string Record(int depth, WindowHandle window, const Rect& place, const std::string& kind,
                   const std::string& text) {
    std::string record;
    for (const int number :
         {depth, static_cast<int>(GetDlgCtrlID(window)), int{IsWindowEnabled(window)}, place.left,
          place.top, place.right, place.bottom})
        record += std::to_string(number) + " ";
    return record + kind + " " + text + '\0';
}

void DescribeRows(WindowHandle list, int depth, std::string& records) {
    for (WParam row = 0; row < static_cast<WParam>(SendMessage(list, LB_GETCOUNT)); row++) {
        std::string text;
        Rect place;
        SendMessage(list, LB_GETTEXT, row, AsLParam(&text));
        SendMessage(list, LB_GETITEMRECT, row, AsLParam(&place));
        records += Record(depth, list, ClientToScreen(list, place), "row", text);
    }
}

std::string TextOf(WindowHandle window, const std::string& kind) {
    std::string text = GetWindowText(window);
    if (kind == "ComboBox")
        SendMessage(window, CB_GETLBTEXT, static_cast<WParam>(SendMessage(window, CB_GETCURSEL)),
                    AsLParam(&text));
    return text;
}

void Describe(WindowHandle window, int depth, std::string& records) {
    if (!IsWindowVisible(window))
        return;
    const std::string kind = GetClassName(window);
    records += Record(depth, window, GetWindowRect(window), kind, TextOf(window, kind));
    if (kind == "ListBox" || kind == "ComboLBox")
        DescribeRows(window, depth + 1, records);
    for (const WindowHandle child : GetChildren(window))
        Describe(child, depth + 1, records);
}

void Serve(int listener) {
    for (int client; (client = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;
         close(client)) {
        std::string records;
        for (const WindowHandle window : EnumWindows())
            Describe(window, 0, records);
        send(client, records.data(), records.size(), MSG_NOSIGNAL);
    }
}

[[gnu::constructor]] void StartSpying() {
    unsetenv("LD_PRELOAD"); // The programs that this one starts are none of its business.
    sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
    std::strncpy(address.sun_path, std::getenv("ALBUMIST_SPY"), sizeof address.sun_path - 1);
    unlink(address.sun_path);
    const int listener = socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (bind(listener, reinterpret_cast<sockaddr*>(&address), sizeof address) == 0 &&
        listen(listener, 1) == 0)
        std::thread(Serve, listener).detach();
}

} // namespace

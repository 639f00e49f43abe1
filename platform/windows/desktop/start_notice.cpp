#include "platform/windows/desktop/start_notice.h"

#include <algorithm>

#include "platform/windows/desktop/x_line.h"

namespace platform {

std::string GetStartNotice() {
    const char* notice = std::getenv("DESKTOP_STARTUP_ID");
    return notice ? notice : "";
}

// The text goes to the root window in pieces, with the zero at its end.
void EndStartNotice(const std::string& notice) {
    if (notice.empty())
        return;
    const OwnedByX<xcb_connection_t> line(xcb_connect(nullptr, nullptr));
    if (xcb_connection_has_error(line.get()))
        return;
    xcb_client_message_event_t event = {};
    event.response_type = XCB_CLIENT_MESSAGE;
    event.format = 8;
    event.window = MakeUnseenWindow(line.get());
    event.type = Atom(line.get(), "_NET_STARTUP_INFO_BEGIN");
    const xcb_atom_t next_type = Atom(line.get(), "_NET_STARTUP_INFO");
    const std::string text = "remove: ID=" + notice;
    constexpr size_t piece = sizeof event.data.data8;
    for (size_t at = 0; at <= text.size(); at += piece) {
        std::ranges::fill(event.data.data8, uint8_t{0});
        text.copy(reinterpret_cast<char*>(event.data.data8), piece, at);
        xcb_send_event(line.get(), false, RootWindow(line.get()), XCB_EVENT_MASK_PROPERTY_CHANGE,
                       reinterpret_cast<const char*>(&event));
        event.type = next_type;
    }
    xcb_flush(line.get());
}

} // namespace platform

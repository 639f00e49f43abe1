#include "platform/windows/desktop/clipboard_owner.h"

#include <mutex>
#include <poll.h>

#include "platform/windows/desktop/x_line.h"

namespace platform {
namespace {

// Kept to the program's end: an owner that comes back to itself still answers the old questions,
// and some programs do not survive that the window that asked is gone.
struct Asker {
    Asker() : line(xcb_connect(nullptr, nullptr)) {
        if (xcb_connection_has_error(line.get()))
            return;
        window = MakeUnseenWindow(line.get());
        clipboard = Atom(line.get(), "CLIPBOARD");
        formats = Atom(line.get(), "TARGETS");
    }

    void Ask() const {
        xcb_convert_selection(line.get(), window, clipboard, formats, formats, XCB_CURRENT_TIME);
        xcb_flush(line.get());
    }
    // Also when there is nobody to wait for.
    bool HasAnswer() const {
        constexpr int sent_by_program = 0x80;
        while (const OwnedByX<xcb_generic_event_t> event{xcb_poll_for_event(line.get())})
            if ((event->response_type & ~sent_by_program) == XCB_SELECTION_NOTIFY)
                return true;
        return xcb_connection_has_error(line.get()) != 0;
    }

    const OwnedByX<xcb_connection_t> line;
    xcb_window_t window = 0;
    xcb_atom_t clipboard = 0;
    xcb_atom_t formats = 0;
};

} // namespace

bool ClipboardOwnerAnswers(std::chrono::milliseconds patience) {
    static std::mutex one_at_a_time;
    const std::lock_guard lock(one_at_a_time);
    static const Asker asker;
    asker.Ask();
    using std::chrono::steady_clock;
    const steady_clock::time_point end = steady_clock::now() + patience;
    while (!asker.HasAnswer()) {
        const auto left =
            std::chrono::ceil<std::chrono::milliseconds>(end - steady_clock::now()).count();
        if (left <= 0)
            return false;
        pollfd wait = {xcb_get_file_descriptor(asker.line.get()), POLLIN, 0};
        poll(&wait, 1, static_cast<int>(left));
    }
    return true;
}

} // namespace platform

#include "platform/windows/desktop/clipboard_owner.h"

#include <algorithm>
#include <mutex>
#include <poll.h>
#include <vector>

#include "platform/windows/desktop/x_line.h"

namespace platform {
namespace {

// Kept to the program's end, with its windows: an owner that comes back to itself still answers the
// old questions, and some programs do not survive that the window that asked is gone.
class Asker {
public:
    Asker() : line_(xcb_connect(nullptr, nullptr)) {
        if (xcb_connection_has_error(line_.get()))
            return;
        clipboard_ = Atom(line_.get(), "CLIPBOARD");
        formats_ = Atom(line_.get(), "TARGETS");
    }

    // Also when there is nobody to wait for.
    bool Answers(std::chrono::milliseconds patience) {
        // Pasting once can mean several questions. Who has just been waited for in vain is not
        // waited for again.
        constexpr std::chrono::milliseconds of_one_paste(300);
        if (steady_clock::now() < gave_up_at_ + of_one_paste && !IsBroken() && !HasAnswer())
            return false;
        const steady_clock::time_point end = steady_clock::now() + patience;
        if (!IsBroken())
            Ask();
        while (!IsBroken() && !HasAnswer()) {
            const auto left =
                std::chrono::ceil<std::chrono::milliseconds>(end - steady_clock::now()).count();
            if (left <= 0) {
                gave_up_at_ = steady_clock::now();
                return false;
            }
            pollfd wait = {xcb_get_file_descriptor(line_.get()), POLLIN, 0};
            poll(&wait, 1, static_cast<int>(left));
        }
        return true;
    }

private:
    using steady_clock = std::chrono::steady_clock;

    bool IsBroken() const { return xcb_connection_has_error(line_.get()) != 0; }
    // From a window that waits for nothing else: a late answer to an old question says nothing
    // about how the owner is now.
    void Ask() {
        if (idle_.empty())
            idle_.push_back(MakeUnseenWindow(line_.get()));
        asking_ = idle_.back();
        waiting_.push_back(asking_);
        idle_.pop_back();
        xcb_convert_selection(line_.get(), asking_, clipboard_, formats_, formats_,
                              XCB_CURRENT_TIME);
        xcb_flush(line_.get());
    }
    bool HasAnswer() {
        constexpr int sent_by_program = 0x80;
        while (const OwnedByX<xcb_generic_event_t> event{xcb_poll_for_event(line_.get())}) {
            if ((event->response_type & ~sent_by_program) != XCB_SELECTION_NOTIFY)
                continue;
            const auto& answer = reinterpret_cast<const xcb_selection_notify_event_t&>(*event);
            if (std::erase(waiting_, answer.requestor) != 0)
                idle_.push_back(answer.requestor);
        }
        return std::ranges::count(waiting_, asking_) == 0;
    }

    const OwnedByX<xcb_connection_t> line_;
    xcb_atom_t clipboard_ = 0;
    xcb_atom_t formats_ = 0;
    xcb_window_t asking_ = 0; // For the newest answer. The others wait for earlier ones.
    std::vector<xcb_window_t> waiting_;
    std::vector<xcb_window_t> idle_;
    steady_clock::time_point gave_up_at_;
};

} // namespace

bool ClipboardOwnerAnswers(std::chrono::milliseconds patience) {
    static std::mutex one_at_a_time;
    const std::lock_guard lock(one_at_a_time);
    static Asker asker;
    return asker.Answers(patience);
}

} // namespace platform

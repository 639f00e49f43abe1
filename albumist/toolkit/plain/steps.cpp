#include "albumist/toolkit/plain/steps.h"

#include <algorithm>
#include <chrono>
#include <exception>

#include "albumist/toolkit/plain/progress_dialog.h"
#include "platform/base/scoped_value.h"
#include "platform/classes/thread.h"
#include "platform/classes/usual_parent.h"
#include "platform/objects/threads.h"

using namespace platform;

namespace {

using Clock = std::chrono::steady_clock;

// For a few steps, or for a moment, a dialog would only flash.
bool IsWorthADialog(Clock::duration taken, int timed_steps, int left) {
    constexpr int few_steps = 8, many_steps = 100;
    constexpr std::chrono::milliseconds long_enough_to_judge{20}, shortest_showing{200};
    if (left >= many_steps)
        return true;
    return left >= few_steps && timed_steps > 0 && taken >= long_enough_to_judge &&
           taken / timed_steps * left >= shortest_showing;
}

// Without a dialog the person could change what the steps work on, so input waits for their end.
void PaintWindows() {
    for (Message message; PeekMessage(message, true, 0, WM_PAINT, WM_PAINT);)
        DispatchMessage(message);
}

// What was typed before a dialog came up is not meant for its buttons.
void ForgetKeys() {
    const auto peek = [](Message& message, bool remove) {
        return PeekMessage(message, remove, 0, WM_KEYFIRST, WM_KEYLAST);
    };
    for (Message message; peek(message, false) && message.message != WM_QUIT;)
        peek(message, true);
}

// Of the windows. Waits that follow each other are one to whoever sits before them.
struct Standstill {
    Clock::time_point start = {};
    Clock::time_point end = {};

    std::chrono::milliseconds TimeWithoutDialog() {
        constexpr std::chrono::milliseconds longest{1000}, shortest{300}, between{50};
        const Clock::time_point now = Clock::now();
        if (now - end > between)
            start = now;
        return std::max(
            shortest, longest - std::chrono::duration_cast<std::chrono::milliseconds>(now - start));
    }
};

class StepsDialog : public DLG_ProgressDialog {
public:
    using DLG_ProgressDialog::DLG_ProgressDialog;

    // Calls `turn` whenever no message waits, until it answers false. False when cancelled.
    bool DoModalWith(const std::function<bool()>& turn) {
        const auto dialog = LoadDialog(template_id());
        if (!dialog)
            return false;
        ForgetKeys();
        std::exception_ptr failure; // The dialog must go, and its owner be enabled, first.
        const auto idle = [&](int) {
            try {
                const WhileWaiting answering([this] { HandleMessages(); });
                const ScopedValue<const StepsDialog*> running(running_, this);
                if (!turn())
                    EndDialog(IDOK);
            } catch (...) {
                failure = std::current_exception();
                EndDialog(IDABORT);
            }
            return true;
        };
        const intptr_t result = DialogBox(
            *dialog, {.parent = UsualParent(), .procedure = MakeProcedure()}, {Filter, idle});
        if (failure)
            std::rethrow_exception(failure);
        return result == IDOK && !cancelled_;
    }

    // Whether the person has given up what now runs under such a dialog.
    static bool IsGivenUp() { return running_ && running_->cancelled_; }

private:
    static bool Filter(Message& message) {
        return CWinThread::Current().PreTranslateMessage(message);
    }

    void HandleMessages() {
        for (Message message; !cancelled_ && PeekMessage(message);) {
            if (message.message == WM_QUIT) {
                PostQuitMessage(static_cast<int>(message.wparam)); // It is for the main loop.
                OnCancel();
            } else if (!Filter(message)) {
                TranslateMessage(message);
                DispatchMessage(message);
            }
        }
    }

    // This may come in the middle of a step, even of the last.
    void OnCancel() override {
        cancelled_ = true;
        EndDialog(IDCANCEL);
    }

    static inline const StepsDialog* running_ = nullptr;
    bool cancelled_ = false;
};

} // namespace

bool DLG_RunSteps(const std::string& title, const std::string& text, int count,
                  const std::function<bool(int)>& step) {
    Clock::time_point start;
    int done = 0;
    while (!IsWorthADialog(Clock::now() - start, done - 1, count - done)) {
        if (done == count)
            return true;
        const WhileWaiting painting(PaintWindows);
        if (!step(done++))
            return false;
        if (done == 1) // The first step prepares the others, and says nothing about their speed.
            start = Clock::now();
    }

    const auto progress = RC_Make<UT_ProgressClient>();
    bool sound = true;
    const auto turn = [&] {
        sound = step(done++);
        progress->Report(100 * done / count, "", "");
        return sound && done < count;
    };
    return StepsDialog(0, title, text, progress).DoModalWith(turn) && sound;
}

bool DLG_WaitFor(std::shared_future<void> work, const std::string& title, const std::string& text) {
    const auto is_done_within = [&](std::chrono::milliseconds time) {
        return work.wait_for(time) == std::future_status::ready;
    };
    constexpr std::chrono::milliseconds now{0}, until_next_messages{10};
    constexpr int until_next_look = 20;
    const auto is_done_without_dialog = [&](std::chrono::milliseconds time) {
        const Clock::time_point end = Clock::now() + time;
        do {
            if (is_done_within(until_next_messages))
                return true;
            WhileWaiting::HandleMessages();
        } while (Clock::now() < end && !StepsDialog::IsGivenUp());
        return is_done_within(now);
    };
    const auto turn = [&] {
        WaitMessage(until_next_look);
        return !is_done_within(now);
    };
    static Standstill standstill;
    if (!is_done_without_dialog(standstill.TimeWithoutDialog())) {
        if (StepsDialog::IsGivenUp())
            return false;
        if (!StepsDialog(0, title, text, nullptr).DoModalWith(turn))
            return false;
        standstill = {};
    }
    standstill.end = Clock::now();
    work.get();
    return true;
}

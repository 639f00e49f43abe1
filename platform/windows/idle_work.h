// What a message loop does while no message waits, such as bringing commands up to date, or the
// steps of long work. It has its turn also where thousands of pictures come without a pause.
#pragma once

#include <functional>

#include "platform/windows/types.h"

namespace platform {

class IdleWork {
public:
    // Is called with 0 after a message, and then with a growing number until it answers false.
    // While messages come without a pause, it is called with 0 now and then.
    explicit IdleWork(std::function<bool(int)> work);

    // Before a message is fetched. False when it is the messages' turn, or all is done.
    bool TakeTurn();
    // Each message that was fetched. Most may have changed something, and there is work again.
    void Renew(const Message& message);

private:
    bool MayChangeSomething(const Message& message);

    std::function<bool(int)> work_;
    bool wanted_ = true;
    int count_ = 0;
    uint64_t busy_since_;
    Message last_move_; // Of the mouse, which reports one place again and again.
};

} // namespace platform

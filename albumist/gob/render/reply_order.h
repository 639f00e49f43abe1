// Pictures are rendered side by side, and a small one overtakes a large one. Whoever asked for
// several must still get them as one worker would have sent them. So each request takes a turn when
// it is made, and its reply waits here until the earlier turns are over. No thread ever waits.
#pragma once

#include <deque>
#include <memory>
#include <mutex>

#include "albumist/foundation/message.h"

class BGD_ReplyOrder {
public:
    // A place in the order. One that is destroyed without a reply lets the later ones pass.
    class Turn {
    public:
        explicit Turn(std::shared_ptr<BGD_ReplyOrder> order);
        Turn(const Turn&) = delete;
        ~Turn() { Reply({}, nullptr); }

        void Reply(const AS_Address& to, std::unique_ptr<AS_Message> reply);

    private:
        std::shared_ptr<BGD_ReplyOrder> order_; // None once the turn is over.
        uint64_t number_;
    };

private:
    struct Place {
        bool over = false;
        AS_Address to;
        std::unique_ptr<AS_Message> reply;
    };

    std::mutex mutex_;
    std::deque<Place> places_;
    uint64_t first_number_ = 0;
};

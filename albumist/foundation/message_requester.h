// Somebody on the program's thread who gets replies from workers. They come through a hidden
// window, one for each message of the program's loop, so that input and painting have their turn
// between them.
//
// Once a requester is deleted nothing more reaches it: replies in its queue are deleted, and those
// that workers still send to its address are dropped.
#pragma once

#include "albumist/foundation/message.h"

class AS_ReplyWindow;

class AS_MessageRequester : public AS_Handler {
public:
    AS_MessageRequester(); // On the program's thread, like the destructor.
    ~AS_MessageRequester() override;

protected:
    // Takes the first reply out of the queue and processes it.
    virtual void ProcessOne();

private:
    friend class AS_ReplyWindow;
    std::shared_ptr<AS_ReplyWindow> window_;
    uintptr_t number_ = 0; // Names this requester in the window's messages.
};

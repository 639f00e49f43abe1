#include "albumist/foundation/reference.h"

#include "platform/windows/message_queue.h"

void RC_ThreadObject::LastReferenceGone() const {
    // Once its thread has ended nothing there can be disturbed any more.
    if (std::this_thread::get_id() == home_ ||
        !platform::RunOnThread(home_, [this] { delete this; }))
        delete this;
}

#include "albumist/gob/render/rx_callback.h"

#include "albumist/foundation/thread_handler.h"
#include "rxapi11/rxapi11.h"

namespace {

thread_local BGD_RXCallback* installed_callback = nullptr;

} // namespace

BGD_RXCallback::BGD_RXCallback(const AS_ThreadHandler* worker, bool interruptible)
    : worker_(worker), interruptible_(interruptible) {
    if (!worker_)
        return;
    installed_callback = this;
    RX_set_callback(OnProgress);
}

BGD_RXCallback::BGD_RXCallback(const AS_Handler& worker, bool interruptible)
    : BGD_RXCallback(dynamic_cast<const AS_ThreadHandler*>(&worker), interruptible) {}

BGD_RXCallback::~BGD_RXCallback() {
    if (installed_callback != this)
        return;
    RX_set_callback(nullptr);
    installed_callback = nullptr;
}

int BGD_RXCallback::SetProgressRange(RC_Ptr<UT_ProgressClient> receiver, int from, int to) {
    receiver_ = std::move(receiver);
    from_ = from;
    return length_ = to - from;
}

int BGD_RXCallback::OnProgress(int percent, const char* library_text) {
    BGD_RXCallback& self = *installed_callback;
    if (self.worker_->IsCurrentCancelled()) {
        self.cancelled_ = true;
        return 0;
    }
    if (self.interruptible_ && self.worker_->IsCurrentInterrupted()) {
        self.interrupted_ = true;
        return 0;
    }
    if (self.receiver_)
        self.receiver_->Report(self.from_ + percent * self.length_ / 100,
                               library_text ? library_text : "", self.text_);
    return 1;
}

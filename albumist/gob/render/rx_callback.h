// How a render in the background is stopped, and how it tells of its progress.
//
//     void Process(AS_Handler& worker) override {
//         BGD_RXCallback callback(worker, false);
//         if (!RX_parse(...) && !callback.cancelled())
//             ReportTheError();
//     }
//
// While one lives, the composition library asks it on this thread whether to go on. Other threads
// have their own and notice nothing.
#pragma once

#include <string>

#include "albumist/foundation/progress.h"

class AS_Handler;
class AS_ThreadHandler;

class BGD_RXCallback {
public:
    // The render stops when the worker's current message is cancelled, and if `interruptible` also
    // when a more urgent one arrives. Without a worker nothing is installed.
    BGD_RXCallback(const AS_ThreadHandler* worker, bool interruptible);
    BGD_RXCallback(const AS_Handler& worker, bool interruptible);
    BGD_RXCallback(const BGD_RXCallback&) = delete;
    ~BGD_RXCallback();

    // The library's 0 to 100 become `from` to `to` of the receiver. Answers the length of that.
    int SetProgressRange(RC_Ptr<UT_ProgressClient> receiver, int from, int to);
    void SetProgressText(std::string text) { text_ = std::move(text); }

    // Why this callback stopped the render. The library's error then says nothing worth showing.
    bool cancelled() const { return cancelled_; }
    bool interrupted() const { return interrupted_; }

private:
    static int OnProgress(int percent, const char* library_text);

    const AS_ThreadHandler* const worker_;
    const bool interruptible_;
    bool cancelled_ = false;
    bool interrupted_ = false;
    RC_Ptr<UT_ProgressClient> receiver_;
    int from_ = 0;
    int length_ = 100;
    std::string text_;
};

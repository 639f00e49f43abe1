#include "albumist/gob/render/image_worker.h"

#include <algorithm>
#include <climits>

#include "albumist/foundation/message_requester.h"
#include "albumist/gob/render/screen_render.h"
#include "pixread/pixread.h"
#include "rxapi11/rxapi11.h"

namespace {

constexpr int image_request_priority = 3;

BGD_PixreadHandler* current_image_worker = nullptr;

int WholePixels(double length) {
    return length >= 1 ? static_cast<int>(std::min<double>(length, INT_MAX)) : 1;
}

BGD_Frame FrameOf(const UT_Rect& area, const UT_Rect& fitted) {
    return {area, WholePixels(fitted.Width()), WholePixels(fitted.Height())};
}

} // namespace

class BGD_ImageReply : public AS_Message {
public:
    BGD_ImageReply(BGD_Outcome outcome, const std::shared_ptr<BGD_ReplyOrder>& order)
        : AS_Message(0), outcome_(std::move(outcome)), order_(order) {}

    void Process(AS_Handler& requester) override {
        auto& listener = dynamic_cast<BGD_ImageReplyListener&>(requester);
        if (listener.wanted_ && listener.wanted_ == order_.lock())
            listener.OnImage(std::move(outcome_.picture), outcome_.error_text);
    }

    // What the listener's new requests belong to.
    static const std::shared_ptr<BGD_ReplyOrder>& OrderOf(AS_MessageRequester& requester) {
        auto& listener = dynamic_cast<BGD_ImageReplyListener&>(requester);
        if (!listener.wanted_)
            listener.wanted_ = std::make_shared<BGD_ReplyOrder>();
        return listener.wanted_;
    }

private:
    BGD_Outcome outcome_;
    const std::weak_ptr<BGD_ReplyOrder> order_;
};

BGD_PixreadHandler::BGD_PixreadHandler() {
    current_image_worker = this;
}

BGD_PixreadHandler::~BGD_PixreadHandler() {
    if (current_image_worker == this)
        current_image_worker = nullptr;
}

BGD_PixreadHandler* BGD_PixreadHandler::Current() {
    return current_image_worker;
}

bool BGD_PixreadHandler::Init() {
    return PXR_init();
}

void BGD_ImageReplyListener::WithdrawImageRequests() {
    const std::shared_ptr<BGD_ReplyOrder> withdrawn = std::move(wanted_);
    if (!withdrawn || !current_image_worker)
        return;
    const auto is_withdrawn = [&](const AS_Message& message) {
        const auto* request = dynamic_cast<const BGD_ImageRequest*>(&message);
        return request && request->order_ == withdrawn;
    };
    while (current_image_worker->CancelIf(is_withdrawn)) {
    }
}

BGD_ImageRequest::BGD_ImageRequest(AS_MessageRequester& listener, const UT_Rect& target)
    : AS_Message(image_request_priority, listener.address()), target_(target),
      order_(BGD_ImageReply::OrderOf(listener)), turn_(order_) {}

void BGD_ImageRequest::Process(AS_Handler& handler) {
    BGD_Outcome outcome = Render(handler);
    // A small picture may be finished before the library has asked whether to go on.
    if (!static_cast<AS_ThreadHandler&>(handler).IsCurrentCancelled())
        SendReply(std::move(outcome));
}

void BGD_ImageRequest::SendReply(BGD_Outcome outcome) {
    turn_.Reply(requester(), std::make_unique<BGD_ImageReply>(std::move(outcome), order_));
}

UT_Rect BGD_ImageRequest::FitRect(double width, double height) const {
    const double scale = std::min(target_.Width() / width, target_.Height() / height);
    const double x = target_.Width() > 0 ? (target_.Width() - scale * width) / 2 : 0;
    const double y = target_.Height() > 0 ? (target_.Height() - scale * height) / 2 : 0;
    return {
        .xmin = x, .xmax = x + scale * width + 0.5, .ymin = y, .ymax = y + scale * height + 0.5};
}

BGD_Outcome BGD_ImageFile2ImageRequest::Render(AS_Handler& worker) {
    RX_clear_error();
    RX_ImageInfo info;
    if (!RX_image_file_info(path_.c_str(), &info))
        return BGD_Outcome::OfLibraryError();
    const UT_Rect area = {.xmax = info.width_mm, .ymax = info.height_mm};
    return BGD_RenderFile(worker, FrameOf(area, FitRect(info.width_mm, info.height_mm)), path_);
}

BGD_Outcome BGD_Script2ImageRequest::Render(AS_Handler& worker) {
    const UT_Rect fitted = FitRect(source_.Width(), source_.Height());
    return BGD_RenderTurnedScript(worker, FrameOf(source_, fitted), {script_}, -angle_);
}

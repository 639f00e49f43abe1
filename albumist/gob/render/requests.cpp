#include "albumist/gob/render/requests.h"

#include "albumist/gob/render/manager.h"
#include "platform/classes/exception.h"

namespace {

constexpr int section_priority = 3;
constexpr int picture_reply_priority = 2;

GOD_SectionId newest_section = 0;

AS_Address ManagerAddress() {
    const GOD_Manager* manager = GOD_Manager::Current();
    return manager ? manager->address() : AS_Address();
}

// A request always answers, also when the memory has run out.
template <class Render>
BGD_Outcome RenderOrFail(Render render) {
    try {
        return render();
    } catch (const std::bad_alloc&) {
        return {BGD_Outcome::Status::failed, {}, platform::CMemoryException().what()};
    }
}

// After a cancelled render it does nothing but bring the reference to the proxy home: if that is
// the last one, the proxy leaves its record's list, which only the program's thread may touch.
class GOD_ProxyDataInserter : public AS_Message {
public:
    GOD_ProxyDataInserter(RC_Ptr<GOD_Proxy> proxy, BGD_Outcome outcome)
        : AS_Message(outcome.status == BGD_Outcome::Status::failed ? 0 : picture_reply_priority),
          proxy_(std::move(proxy)), outcome_(std::move(outcome)) {}

    void Process(AS_Handler&) override {
        if (outcome_.status == BGD_Outcome::Status::done)
            proxy_->gob().InsertProxyData(*proxy_, std::move(outcome_.picture));
        else if (outcome_.status == BGD_Outcome::Status::failed)
            proxy_->ReportError(outcome_.error_text);
    }

private:
    const RC_Ptr<GOD_Proxy> proxy_;
    BGD_Outcome outcome_;
};

class GOD_RXSectionReply : public AS_Message {
public:
    GOD_RXSectionReply(GOD_SectionCallback callback, void* data, BGD_Outcome outcome)
        : AS_Message(0), callback_(callback), data_(data), outcome_(std::move(outcome)) {}
    void Process(AS_Handler&) override { callback_(data_, std::move(outcome_)); }

private:
    const GOD_SectionCallback callback_;
    void* const data_;
    BGD_Outcome outcome_;
};

} // namespace

GOD_RenderRequest::GOD_RenderRequest(GOD_Proxy& proxy, int priority,
                                     std::shared_ptr<BGD_ReplyOrder> order)
    : AS_Message(priority, ManagerAddress()), proxy_(&proxy), meant_(&proxy),
      turn_(std::move(order)) {}

void GOD_RenderRequest::Process(AS_Handler& handler) {
    const BGD_Frame frame = {proxy_->rect(), proxy_->width(), proxy_->height()};
    BGD_Outcome outcome = RenderOrFail([&] { return Render(handler, frame, proxy_->rotation()); });
    turn_.Reply(requester(),
                std::make_unique<GOD_ProxyDataInserter>(std::move(proxy_), std::move(outcome)));
}

GOD_RXSectionRequest::GOD_RXSectionRequest(RC_Ptr<UT_StringBuffer> script, const BGD_Frame& frame,
                                           GOD_SectionCallback callback, void* data)
    : AS_Message(section_priority, ManagerAddress()), id_(++newest_section),
      script_(std::move(script)), frame_(frame), callback_(callback), data_(data) {}

void GOD_RXSectionRequest::Process(AS_Handler& handler) {
    BGD_Outcome outcome =
        RenderOrFail([&] { return BGD_RenderScript(handler, frame_, script_->GetPieces()); });
    requester().Post(std::make_unique<GOD_RXSectionReply>(callback_, data_, std::move(outcome)));
}

GOD_RendrixGob::GOD_RendrixGob(RC_Ptr<UT_StringBuffer> script, const UT_Rect& bounds)
    : GOD_Gob(bounds), script_(std::move(script)), reply_order_(std::make_shared<BGD_ReplyOrder>()),
      later_reply_order_(std::make_shared<BGD_ReplyOrder>()) {}

std::unique_ptr<AS_Message> GOD_RendrixGob::MakeRenderRequest(GOD_Proxy& proxy, int priority) {
    const auto& order = priority == GOD_later_pictures ? later_reply_order_ : reply_order_;
    return std::make_unique<GOD_RXScriptRenderRequest>(proxy, priority, order, script_);
}

GOD_SectionId GOD_RendrixGob::RequestSection(GOD_SectionCallback callback, void* data,
                                             const UT_Rect& rect, int width, int height) {
    auto request = std::make_unique<GOD_RXSectionRequest>(script_, BGD_Frame{rect, width, height},
                                                          callback, data);
    const GOD_SectionId id = request->id();
    if (GOD_Manager* manager = GOD_Manager::Current())
        manager->worker().Post(std::move(request));
    return id;
}

void GOD_RendrixGob::CancelSection(GOD_SectionId request) {
    if (GOD_Manager* manager = GOD_Manager::Current())
        manager->worker().CancelIf([request](const AS_Message& message) {
            const auto* section = dynamic_cast<const GOD_RXSectionRequest*>(&message);
            return section && section->id() == request;
        });
}

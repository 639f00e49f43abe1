// What records ask of the background renderer.
#pragma once

#include <string>

#include "albumist/foundation/message.h"
#include "albumist/gob/render/record.h"
#include "albumist/gob/render/reply_order.h"
#include "albumist/gob/render/screen_render.h"

// Makes the picture of a proxy. Those of one record arrive in the order they were asked for, or a
// picture for the meantime could come after the exact one and take its place.
class GOD_RenderRequest : public AS_Message {
public:
    void Process(AS_Handler& handler) override;
    bool CanInterrupt() const override { return priority() >= 2; }
    bool RunsSideBySide() const override { return true; }

    const void* subject() const override { return meant_; }

protected:
    GOD_RenderRequest(GOD_Proxy& proxy, int priority, std::shared_ptr<BGD_ReplyOrder> order);
    virtual BGD_Outcome Render(AS_Handler& worker, const BGD_Frame& frame, double rotation) = 0;

private:
    RC_Ptr<GOD_Proxy> proxy_; // Until the reply takes it home.
    const GOD_Proxy* const meant_;
    BGD_ReplyOrder::Turn turn_;
};

class GOD_RXScriptRenderRequest : public GOD_RenderRequest {
public:
    GOD_RXScriptRenderRequest(GOD_Proxy& proxy, int priority, std::shared_ptr<BGD_ReplyOrder> order,
                              RC_Ptr<UT_StringBuffer> script)
        : GOD_RenderRequest(proxy, priority, std::move(order)), script_(std::move(script)) {}

private:
    BGD_Outcome Render(AS_Handler& worker, const BGD_Frame& frame, double rotation) override {
        return BGD_RenderTurnedScript(worker, frame, script_->GetPieces(), rotation);
    }

    const RC_Ptr<UT_StringBuffer> script_;
};

class GOD_RXSectionRequest : public AS_Message {
public:
    GOD_RXSectionRequest(RC_Ptr<UT_StringBuffer> script, const BGD_Frame& frame,
                         GOD_SectionCallback callback, void* data);
    void Process(AS_Handler& handler) override;

    GOD_SectionId id() const { return id_; }

private:
    const GOD_SectionId id_;
    const RC_Ptr<UT_StringBuffer> script_;
    const BGD_Frame frame_;
    const GOD_SectionCallback callback_;
    void* const data_;
};

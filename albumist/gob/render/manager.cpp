#include "albumist/gob/render/manager.h"

namespace {

constexpr int state_priority = 2;

GOD_Manager* current_manager = nullptr;

} // namespace

// It waits in the renderer's own requester, so it cannot outlive the renderer.
class GOD_BackgroundRenderer::GOD_RendererState : public AS_Message {
public:
    GOD_RendererState(const GOD_BackgroundRenderer& renderer, bool busy)
        : AS_Message(state_priority), renderer_(renderer), busy_(busy) {}

    void Process(AS_Handler&) override {
        if (renderer_.indicator_)
            renderer_.indicator_->SetBackgroundBusy(busy_);
    }

private:
    const GOD_BackgroundRenderer& renderer_;
    const bool busy_;
};

void GOD_BackgroundRenderer::SetBusy(bool busy) {
    if (busy_.exchange(busy) != busy)
        state_requester_.Post(std::make_unique<GOD_RendererState>(*this, busy));
}

GOD_Manager::GOD_Manager(GOD_BackgroundRenderer& worker) : worker_(worker) {
    current_manager = this;
    O_GetServices().renderer = this;
}

GOD_Manager::~GOD_Manager() {
    if (current_manager != this)
        return;
    current_manager = nullptr;
    O_GetServices().renderer = nullptr;
}

GOD_Manager* GOD_Manager::Current() {
    return current_manager;
}

RC_Ptr<GOD_RendrixGob> GOD_Manager::AddGob(RC_Ptr<UT_StringBuffer> script, const UT_Rect& bounds) {
    return RC_Make<GOD_RendrixGob>(std::move(script), bounds);
}

RC_Ptr<GOD_RendrixGob> GOD_Manager::AddScript(std::string_view text, const UT_Rect& bounds) {
    auto script = RC_Make<UT_StringBuffer>();
    script->AppendBytes(text.data(), text.size());
    return AddGob(std::move(script), bounds);
}

#include "albumist/LustraEffects/Lfx/document.h"

#include <atomic>

#include "albumist/LustraEffects/Lfx/library.h"
#include "platform/windows/message_queue.h"

std::unique_ptr<LFX_EffectDocument> LFX_EffectDocument::Clone() const {
    auto copy = std::make_unique<LFX_EffectDocument>();
    copy->path = path;
    if (layers_)
        copy->layers_ = layers_->Clone();
    if (GetPicture())
        copy->SetPicture(*GetPicture());
    return copy;
}

bool LFX_EffectDocument::EnsureLayerSet() {
    if (layers_)
        return false;
    layers_ = std::make_unique<LFX_LayerSet>();
    return true;
}

void LFX_EffectDocument::AppendLayersOf(const LFX_EffectDocument& other) {
    EnsureLayerSet();
    if (other.layers_)
        layers_->AppendFrom(*other.layers_);
}

bool LFX_EffectDocument::SetOutline(RC_Ptr<LFX_Outline> outline) {
    if (layers_)
        layers_->SetOutline(std::move(outline));
    return layers_ != nullptr;
}

RC_Ptr<LFX_Box> LFX_EffectDocument::GetLayerBox(int index) const {
    const LFX_Layer* layer = layers_ ? layers_->GetLayer(index) : nullptr;
    return layer ? layer->box : nullptr;
}

bool LFX_EffectDocument::MakeThumbnail() {
    static std::atomic<unsigned> newest_request;
    const unsigned request = ++newest_request;
    LFX_RenderThread& thread = LFX_Library::Instance()->GetRenderThread();
    if (!GetPicture())
        SetPicture(LFX_ImageData());

    const auto generated = [](LFX_RenderJob&, LFX_State state) {
        if (state == LFX_State::failed || state == LFX_State::cancelled)
            LFX_Errors().SetAround(LFX_error_generating, "");
        return true;
    };
    const auto rendered = [request, &thread](LFX_RenderJob& job, LFX_State state) {
        const platform::WindowHandle window = thread.GetNotifyWindow();
        if (state == LFX_State::done && request == newest_request && window)
            platform::PostMessage(window, LFX_WM_THUMBNAIL,
                                  reinterpret_cast<platform::WParam>(job.document));
        if (state == LFX_State::failed)
            LFX_Errors().SetAround(LFX_error_rendering, "");
        return true;
    };
    constexpr double side = LFX_preview_size / LFX_screen_resolution;
    return thread.QueueGenerate(nullptr, *this, LFX_all_layers, generated) &&
           thread.QueueRender(*this, LFX_all_layers, LFX_JobKind::thumbnail,
                              {.area = {{0, 0}, {side, side}}}, false, rendered);
}

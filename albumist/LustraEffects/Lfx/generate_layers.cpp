#include "albumist/LustraEffects/Lfx/document.h"
#include "albumist/LustraEffects/Lfx/render_job.h"

namespace {

// An outline is about 1 large. Whatever parameters do to it, it stays where the next generator and
// the composition library can still count with it.
constexpr double farthest_coordinate = 1e4;

LFX_State RunGenerator(const LFX_EffectParams& params, LFX_LayerWork& work) {
    const LFX_EffectModule* module = LFX_Modules().GetModule(params.module_index);
    if (!module) {
        LFX_Errors().Set(LFX_error_generating, ": No effect modules loaded");
        return LFX_State::failed;
    }
    return module->generate(params, work);
}

LFX_State RunGenerators(const LFX_Layer& layer, LFX_LayerWork& work) {
    LFX_State answer = LFX_State::running;
    work.shape.Confine(farthest_coordinate);
    for (int index = 1; index < layer.GetEffectParamsCount(); index++) {
        answer = RunGenerator(*layer.GetEffectParams(index), work);
        if (answer != LFX_State::done)
            return answer;
        work.shape.Confine(farthest_coordinate);
        work.shape.UpdateSize();
    }
    work.shape.GetBox(*work.box);
    const LFX_EffectParams* fill = layer.GetEffectParams(0);
    return fill ? RunGenerator(*fill, work) : answer;
}

// Answers `running` when the layer needs nothing.
LFX_State GenerateLayer(const LFX_RenderJob& job, int index, const LFX_Progress& progress) {
    const LFX_LayerSet& layers = *job.document->GetLayerSet();
    LFX_Layer* layer = layers.GetLayer(index);
    if (!layer || !layer->enabled || layer->text)
        return LFX_State::running;
    const LFX_EdgeShape* shape = layers.GetLayerShape(index);
    if (!shape) {
        LFX_Errors().Set(LFX_error_generating, "without an outline");
        return LFX_State::failed;
    }
    LFX_LayerWork work = {*shape, job.images, progress};
    const LFX_State answer = RunGenerators(*layer, work);
    if (answer == LFX_State::done) {
        job.document->SetLayerText(index, work.text);
        job.document->SetLayerBox(index, work.box);
    }
    return answer;
}

} // namespace

LFX_State LFX_GenerateLayers(LFX_RenderJob& job, const LFX_Progress& progress) {
    const int count = job.document->GetLayerCount();
    if (count < 1)
        return LFX_State::running;
    if (job.layer != LFX_all_layers)
        return GenerateLayer(job, job.layer, progress);

    LFX_State result = LFX_State::running;
    job.steps = count;
    for (int index = 0; index < count; index++) {
        const LFX_State answer = GenerateLayer(job, index, progress);
        job.steps_done = index + 1;
        if (answer == LFX_State::cancelled || !progress(0, {}))
            return LFX_State::cancelled;
        if (answer != LFX_State::running && result != LFX_State::failed)
            result = answer;
    }
    return result;
}

#include "albumist/artwork/effects/lustrifier.h"

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/artwork/effects/image_info_listener.h"
#include "albumist/artwork/effects/particle_effect_delegate.h"
#include "albumist/artwork/effects/particle_files.h"
#include "platform/base/number.h"
#include "platform/classes/application.h"

namespace {

L4A_Lustrifier* current_lustrifier = nullptr;

constexpr double generation_extent = 100; // The engine's measure of an outline's longer side.

struct StoredLayers : O_EffectLayers {
    L4A_EffectInfoArray infos;
};

// `ng` is the empty drawing of every page text.
O_GeneratedEffect WriteFallbackScript(const UT_Rect& bounds) {
    return {"save_matrix();\nauto objs;\nobjs=struct();\nobjs[\"layer\"]=ng;\nrestore_matrix();\n",
            "objs[\"layer\"]", bounds};
}

RC_Ptr<LFX_Outline> MakeOutline(const O_EffectRequest& request) {
    const bool is_text = request.line_count > 0;
    const auto convert = [](const O_ReshapeablePoint& point) {
        const UT_Point position = point.GetPosition();
        return LFX_Point{position.x, position.y};
    };
    std::vector<LFX_Edge_s> converted;
    for (const O_Edge& edge : request.edges) {
        LFX_Edge_s copy{.glyph_key = is_text ? static_cast<int>(converted.size()) : 0,
                        .open = edge.open};
        for (const O_CtrlPt& point : edge.points)
            copy.AppendVertex({convert(point.in), convert(point.point), convert(point.out)});
        converted.push_back(std::move(copy));
    }
    LFX_EdgeShape shape(converted);
    if (request.baseline_span > 0 && request.baseline_span < request.bounds.Height())
        shape.SetLineShare(1 - request.baseline_span / request.bounds.Height());
    auto outline = RC_Make<LFX_Outline>();
    if (!outline->SetSource(LFX_Outline::stock, std::move(shape), "lusa_shape"))
        return nullptr;
    outline->SetKind(LFX_Outline::stock);
    return outline;
}

// Shadows, rims and scattered pictures reach beyond the shape. The engine's outlines begin at 0.
UT_Rect DrawnRect(const LFX_EffectDocument& document, const UT_Rect& shape, double scale) {
    UT_Rect drawn = shape;
    for (int index = 0; index < document.GetLayerCount(); index++)
        if (const RC_Ptr<LFX_Box> box = document.GetLayerBox(index))
            drawn = drawn.Union({.xmin = shape.xmin + scale * box->min.x,
                                 .xmax = shape.xmin + scale * box->max.x,
                                 .ymin = shape.ymin + scale * box->min.y,
                                 .ymax = shape.ymin + scale * box->max.y});
    return drawn;
}

bool LoadEffectDocument(const O_EffectRequest& request, L4A_ParticleEffectDelegate& effect,
                        PAR_GenOrchestrator& files) {
    if (!effect.LoadEffectFile(request.file))
        return false;
    const auto* stored = dynamic_cast<const StoredLayers*>(request.layers);
    if (!stored || !L4A_DescribesEffect(stored->infos, request.file))
        return true;
    L4A_EffectInfoArray infos = stored->infos;
    for (L4A_EffectInfo& info : infos)
        for (PAR_ParticleInfo& particle : info.particles)
            files.AddParticle(particle);
    if (!request.in_a_hurry)
        files.WaitAll();
    effect.ApplyEffectInfos(std::move(infos));
    return true;
}

// One job of the engine. The wait for it ends with the job, whatever that reports.
class Generation {
public:
    explicit Generation(LFX_EffectDocument& document) : document_(document) {}

    // Null unless some layer drew something.
    RC_Ptr<LFX_TextBuffer> GenerateEffectScript() {
        StartGeneration();
        engine_.WaitUntilIdle();
        return is_done_ ? FetchLayerScript() : nullptr;
    }

private:
    void StartGeneration() {
        engine_.QueueGenerate(&images_, document_, LFX_all_layers,
                              std::bind_front(&Generation::OnGenerationEvent, this));
    }
    bool OnGenerationEvent(LFX_RenderJob&, LFX_State state) { // On the engine's thread.
        is_done_ = state == LFX_State::done;
        return true;
    }
    RC_Ptr<LFX_TextBuffer> FetchLayerScript() const {
        RC_Ptr<LFX_TextBuffer> script = document_.GetLayerScript(LFX_all_layers);
        if (!script)
            platform::AfxMessageBox("couldn't get rendrix obj");
        return script && !script->name.empty() ? script : nullptr;
    }

    LFX_RenderThread& engine_ = LFX_Library::Instance()->GetRenderThread();
    LFX_EffectDocument& document_;
    L2AB_ImageInfoListener images_;
    bool is_done_ = false;
};

} // namespace

L4A_Lustrifier::L4A_Lustrifier() {
    LFX_Library::Instance()->Initialise();
    O_GetServices().effects = current_lustrifier = this;
}

L4A_Lustrifier::~L4A_Lustrifier() {
    O_GetServices().effects = current_lustrifier = nullptr;
    LFX_Library::Instance()->Shutdown();
}

L4A_Lustrifier& L4A_Lustrifier::Current() {
    return *current_lustrifier;
}

PAR_FileRenderer& L4A_Lustrifier::particle_files() {
    if (!particle_files_)
        particle_files_ = std::make_unique<PAR_FileRenderer>();
    return *particle_files_;
}

RC_Ptr<const O_EffectLayers> L4A_Lustrifier::ReadLayers(const ici::Value& array) {
    auto layers = RC_Make<StoredLayers>();
    layers->infos = L4A_ReadEffectInfoArray(array);
    return layers;
}

O_GeneratedEffect L4A_Lustrifier::GenerateEffect(const O_EffectRequest& request) {
    const UT_Rect& bounds = request.bounds;
    if (request.edges.empty())
        return WriteFallbackScript(bounds);
    const RC_Ptr<LFX_Outline> outline = MakeOutline(request);
    L4A_ParticleEffectDelegate effect;
    PAR_GenOrchestrator files;
    if (!outline || !LoadEffectDocument(request, effect, files) ||
        !effect.document().SetOutline(outline))
        return WriteFallbackScript(bounds);
    const RC_Ptr<LFX_TextBuffer> script = Generation(effect.document()).GenerateEffectScript();
    if (!script)
        return WriteFallbackScript(bounds);

    using platform::NumberF;
    const double extent = outline->GetSource(LFX_Outline::stock)->scale();
    const std::string scale = NumberF(extent / generation_extent);
    return {"save_matrix();\nconcat_matrix([struct a=" + scale + ",b=0.000000,c=0.000000,d=" +
                scale + ",tx=" + NumberF(bounds.xmin) + ",ty=" + NumberF(bounds.ymin) +
                ",]);\nauto objs;\nobjs=struct();\n" + script->text + "restore_matrix();\n",
            script->name, DrawnRect(effect.document(), bounds, extent), 1, files.GetPendingFiles()};
}

#include "albumist/artwork/effects/lustrifier.h"

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/artwork/effects/effect_file.h"
#include "albumist/artwork/effects/particle_files.h"
#include "platform/base/number.h"

namespace {

constexpr double generation_extent = 100; // The engine's measure of an outline's longer side.

struct StoredLayers : O_EffectLayers {
    L4A_EffectInfoArray infos;
};

// `ng` is the empty drawing of every page text.
O_GeneratedEffect FallbackEffect(const UT_Rect& bounds) {
    return {"save_matrix();\nauto objs;\nobjs=struct();\nobjs[\"layer\"]=ng;\nrestore_matrix();\n",
            "objs[\"layer\"]", bounds};
}

RC_Ptr<LFX_Outline> MakeOutline(std::span<const O_Edge> edges, bool is_text) {
    const auto convert = [](const O_ReshapeablePoint& point) {
        const UT_Point position = point.GetPosition();
        return LFX_Point{position.x, position.y};
    };
    std::vector<LFX_Edge_s> converted;
    for (const O_Edge& edge : edges) {
        LFX_Edge_s copy{.glyph_key = is_text ? static_cast<int>(converted.size()) : 0,
                        .open = edge.open};
        for (const O_CtrlPt& point : edge.points)
            copy.AppendVertex({convert(point.in), convert(point.point), convert(point.out)});
        converted.push_back(std::move(copy));
    }
    auto outline = RC_Make<LFX_Outline>();
    if (!outline->SetSource(LFX_Outline::stock, LFX_EdgeShape(converted), "lusa_shape"))
        return nullptr;
    outline->SetKind(LFX_Outline::stock);
    return outline;
}

bool LoadEffectDocument(const O_EffectRequest& request, LFX_EffectDocument& document) {
    if (!L4A_ReadEffectFile(request.file, document))
        return false;
    const auto* stored = dynamic_cast<const StoredLayers*>(request.layers);
    if (stored && L4A_DescribesEffect(stored->infos, request.file)) {
        L4A_EffectInfoArray infos = stored->infos;
        PAR_GenerateParticles(infos);
        L4A_ApplyEffectInfos(infos, document);
    }
    return true;
}

// Null unless some layer drew something.
RC_Ptr<LFX_TextBuffer> GenerateAllLayers(LFX_EffectDocument& document) {
    LFX_RenderThread& engine = LFX_Library::Instance()->GetRenderThread();
    bool is_done = false;
    engine.QueueGenerate(nullptr, document, LFX_all_layers, [&](LFX_RenderJob&, LFX_State state) {
        is_done = state == LFX_State::done;
        return true;
    });
    engine.WaitUntilIdle();
    RC_Ptr<LFX_TextBuffer> script = is_done ? document.GetLayerScript(LFX_all_layers) : nullptr;
    return script && !script->name.empty() ? script : nullptr;
}

} // namespace

L4A_Lustrifier::L4A_Lustrifier() {
    LFX_Library::Instance()->Initialise();
    O_GetServices().effects = this;
}

L4A_Lustrifier::~L4A_Lustrifier() {
    O_GetServices().effects = nullptr;
    LFX_Library::Instance()->Shutdown();
}

RC_Ptr<const O_EffectLayers> L4A_Lustrifier::ReadLayers(const ici::Value& array) {
    auto layers = RC_Make<StoredLayers>();
    layers->infos = L4A_ReadEffectInfoArray(array);
    return layers;
}

O_GeneratedEffect L4A_Lustrifier::GenerateEffect(const O_EffectRequest& request) {
    const UT_Rect& bounds = request.bounds;
    if (request.edges.empty())
        return FallbackEffect(bounds);
    const RC_Ptr<LFX_Outline> outline = MakeOutline(request.edges, request.line_count > 0);
    LFX_EffectDocument document;
    if (!outline || !LoadEffectDocument(request, document) || !document.SetOutline(outline))
        return FallbackEffect(bounds);
    const RC_Ptr<LFX_TextBuffer> script = GenerateAllLayers(document);
    if (!script)
        return FallbackEffect(bounds);

    using platform::NumberF;
    const std::string scale =
        NumberF(outline->GetSource(LFX_Outline::stock)->scale() / generation_extent);
    return {"save_matrix();\nconcat_matrix([struct a=" + scale + ",b=0.000000,c=0.000000,d=" +
                scale + ",tx=" + NumberF(bounds.xmin) + ",ty=" + NumberF(bounds.ymin) +
                ",]);\nauto objs;\nobjs=struct();\n" + script->text + "restore_matrix();\n",
            script->name, bounds};
}

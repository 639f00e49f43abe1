// Particles of ever smaller size are packed into a word of ten letters, and such a job is
// cancelled.
#include <benchmark/benchmark.h>

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/LustraEffects/Lfx/packer.h"
#include "platform/fonts/font_cache.h"

static void PackWord(benchmark::State& state) {
    const auto font = platform::OpenFontOrSubstitute({"Arial", 700});
    LFX_EdgeShape word(LFX_TextShape(*font, "Photoalbum")->edges());
    word.Scale(LFX_page_units, LFX_page_units);
    LFX_ParticleValues values;
    values.packing.min_size = static_cast<double>(state.range(0));
    values.packing.max_size = 2.5 * values.packing.min_size;
    values.graphics.resize(1);
    LFX_Packer packer([](int, std::string_view) { return true; });
    for (auto _ : state)
        packer.Pack(word, values);
    state.counters["particles"] = static_cast<double>(packer.particles().size());
}
BENCHMARK(PackWord)->Arg(14)->Arg(10)->Arg(5)->Arg(3)->Unit(benchmark::kMillisecond);

// From the request until the job has ended, at ever later moments of a generation.
static void CancelJob(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    LFX_Library::Instance()->Initialise();
    LFX_RenderThread& thread = LFX_Library::Instance()->GetRenderThread();
    auto params = std::make_unique<LFX_ParticleParams>();
    params->packing.min_size = params->packing.max_size = 1;
    params->graphics.resize(1);
    LFX_EffectDocument document;
    document.EnsureLayerSet();
    document.GetLayerSet()->AddLayer().AddEffectParams(std::move(params));
    const auto outline = RC_Make<LFX_Outline>();
    outline->LoadDefaults();
    outline->SetKind(LFX_Outline::stock);
    document.SetOutline(outline);
    std::chrono::milliseconds delay{0};
    double longest = 0;
    for (auto _ : state) {
        document.SetLayerText(LFX_all_layers, nullptr);
        const LFX_RenderJob* job = thread.QueueGenerate(nullptr, document, LFX_all_layers, {});
        std::this_thread::sleep_for(delay += std::chrono::milliseconds(4));
        const auto asked = Clock::now();
        thread.Cancel(job);
        thread.WaitUntilIdle();
        const double seconds = std::chrono::duration<double>(Clock::now() - asked).count();
        state.SetIterationTime(seconds);
        longest = std::max(longest, seconds);
    }
    state.counters["longest_ms"] = longest * 1000;
}
BENCHMARK(CancelJob)->Iterations(30)->UseManualTime()->Unit(benchmark::kMillisecond);

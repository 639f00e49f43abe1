// Particles of ever smaller size are packed into a word of ten letters, and jobs that generate
// and render many are cancelled.
#include <benchmark/benchmark.h>

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "albumist/LustraEffects/Lfx/packer.h"
#include "platform/base/path.h"
#include "platform/fonts/font_cache.h"
#include "platform/testing/source_path.h"

using namespace std::chrono_literals;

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

// A circle full of the smallest particles, each of which is a sample photo.
static void FillWithDust(LFX_EffectDocument& document) {
    auto params = std::make_unique<LFX_ParticleParams>();
    params->packing.min_size = params->packing.max_size = 1;
    params->graphics.emplace_back().image.Load(
        platform::ProgramPath(platform::SourcePath("data/samples/photos/alps.jpg")));
    document.EnsureLayerSet();
    document.GetLayerSet()->AddLayer().AddEffectParams(std::move(params));
    const auto outline = RC_Make<LFX_Outline>();
    outline->LoadDefaults();
    outline->SetKind(LFX_Outline::stock);
    document.SetOutline(outline);
}

// From the request until the job has ended, at ever later moments of the job.
template <class Queue>
static void TimeCancelling(benchmark::State& state, std::chrono::milliseconds step, Queue queue) {
    using Clock = std::chrono::steady_clock;
    LFX_Library::Instance()->Initialise();
    LFX_RenderThread& thread = LFX_Library::Instance()->GetRenderThread();
    LFX_EffectDocument document;
    FillWithDust(document);
    thread.QueueGenerate(nullptr, document, LFX_all_layers, {});
    thread.WaitUntilIdle();
    std::chrono::milliseconds delay{0};
    double longest = 0;
    for (auto _ : state) {
        const LFX_RenderJob* job = queue(thread, document);
        std::this_thread::sleep_for(delay += step);
        const auto asked = Clock::now();
        thread.Cancel(job);
        thread.WaitUntilIdle();
        const double seconds = std::chrono::duration<double>(Clock::now() - asked).count();
        state.SetIterationTime(seconds);
        longest = std::max(longest, seconds);
        state.counters["cancelled"] += job->state == LFX_State::cancelled;
    }
    state.counters["longest_ms"] = longest * 1000;
}

static void CancelJob(benchmark::State& state) {
    TimeCancelling(state, 2ms, [](LFX_RenderThread& thread, LFX_EffectDocument& document) {
        document.SetLayerText(LFX_all_layers, nullptr);
        return thread.QueueGenerate(nullptr, document, LFX_all_layers, {});
    });
}
BENCHMARK(CancelJob)->Iterations(30)->UseManualTime()->Unit(benchmark::kMillisecond);

static void CancelRender(benchmark::State& state) {
    TimeCancelling(state, 7ms, [](LFX_RenderThread& thread, LFX_EffectDocument& document) {
        return thread.QueueRender(document, LFX_all_layers, LFX_JobKind::picture,
                                  {.area = {{0, 0}, {600, 600}}}, false, {});
    });
}
BENCHMARK(CancelRender)->Iterations(30)->UseManualTime()->Unit(benchmark::kMillisecond);

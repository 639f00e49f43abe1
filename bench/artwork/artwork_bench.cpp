// From the click on a frame until the photo shows it, in the whole program with a window of
// 1280 x 800. A frame of particles is to take less than 0.2 s; a plain frame stands beside them.
#include <benchmark/benchmark.h>

#include "albumist/artwork/orchestrator/art_orchestrator.h"
#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/foundation/script_value.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "platform/base/path.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/source_path.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

void PutFrameOn(benchmark::State& state, const std::string& name) {
    const PrivateFolders folders;
    MemoryHost::Install();
    const TestPrinters printers;
    DrivenApp app;
    app.Start({SourcePath("data/samples/photos/alps.jpg")});
    MoveWindow(*GetMainFrame(), {0, 0, 1280, 800});
    app.Settle();

    AB_AlbumDoc& album = *GetActiveAlbumDoc();
    AO_ArtOrchestrator& art = *AO_ArtOrchestrator::Current();
    const ici::Root photos[] = {
        ICI_Hold(album.pages().PagePhotos(album.pages().GetPages()->at(0))->at(0))};
    const auto put_on = [&](const std::string& kit) {
        art.ApplyArtwork(*art.FindArtworkByPath(ArtKind::photo_frame, kit), photos);
        app.Settle();
    };
    for (auto _ : state) {
        put_on("frames\\classic\\" + name + ".kit");
        state.PauseTiming();
        put_on("");
        state.ResumeTiming();
    }
}

// The work is spread over the engine's thread and the renderer's.
void OfAllThreads(benchmark::internal::Benchmark* run) {
    run->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK_CAPTURE(PutFrameOn, plain, "black")->Apply(OfAllThreads);
BENCHMARK_CAPTURE(PutFrameOn, leaves, "leaves")->Apply(OfAllThreads);
BENCHMARK_CAPTURE(PutFrameOn, hearts, "hearts")->Apply(OfAllThreads);
BENCHMARK_CAPTURE(PutFrameOn, daisies, "daisies")->Apply(OfAllThreads);
BENCHMARK_CAPTURE(PutFrameOn, snow, "snow")->Apply(OfAllThreads);

} // namespace

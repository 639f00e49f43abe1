// The photo editor with a photo of 24 megapixels on a screen of 1920 x 1080, at both densities, and
// the analysis of a folder of photos beside vipsthumbnail on the same cores.
#include <benchmark/benchmark.h>

#include <sys/times.h>
#include <thread>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/gob/render/services.h"
#include "albumist/language/photo_editor.h"
#include "albumist/photoedit/correction/orchestrator.h"
#include "albumist/photoedit/photo_frame.h"
#include "albumist/photoedit/photo_view.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "bench/background/photo_folder.h"
#include "bench/background/vips.h"
#include "bench/densities.h"
#include "platform/base/path.h"
#include "platform/draw/density.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

void Pause() {
    std::this_thread::sleep_for(std::chrono::microseconds(500));
}

// Of all threads and of the programs that have ended. It says more than the clock on a busy
// machine.
double ProcessorMilliseconds() {
    tms used;
    times(&used);
    const clock_t ticks = used.tms_utime + used.tms_stime + used.tms_cutime + used.tms_cstime;
    return 1000.0 * static_cast<double>(ticks) / static_cast<double>(sysconf(_SC_CLK_TCK));
}

class ProcessorCounter {
public:
    explicit ProcessorCounter(benchmark::State& state) : counter_(state.counters["processor_ms"]) {}
    ~ProcessorCounter() {
        counter_ = {counter_.value + ProcessorMilliseconds() - start_,
                    benchmark::Counter::kAvgIterations};
    }

private:
    benchmark::Counter& counter_;
    const double start_ = ProcessorMilliseconds();
};

struct Studio {
    explicit Studio(int64_t density) {
        SetDensity(static_cast<int>(density));
        program.Start();
        const AB_PhotoToAdd photos[] = {{folders.home() + "large.jpg"}};
        WritePhoto(photos[0].path, 6000, 4000);
        album().AddPhoto(photos);
        program.Settle();
    }

    AB_AlbumDoc& album() { return GetMainFrame()->GetActiveAlbumDoc(); }
    AB_PhotoView& view() { return *editor->view(); }
    Point InView(Point point) { return ClientToScreen(view(), point); }

    void Open() {
        const ici::Root photos = album().pages().PagePhotos(album().pages().GetPages()->at(0));
        editor = PV_Frame::CreatePhotoEditor(*GetMainFrame(), album(), photos->at(0), true);
        WaitUntilSharp();
    }
    void WaitUntilSharp() {
        for (host.RunUntilIdle(); view().image().pending(); host.RunUntilIdle())
            Pause();
    }
    // As large as the window gets, with a crop frame in it.
    void OpenZoomedAndCropped() {
        Open();
        for (int step = 0; step < 4; ++step) {
            editor->SendMessage(WM_COMMAND, ID_ZOOM_IN);
            host.Click(InView({400, 300}));
            program.Settle();
        }
        editor->SendMessage(WM_COMMAND, ID_CROP);
        host.Drag(InView({100, 100}), InView({1000, 600}));
        program.Settle();
    }

    PrivateFolders folders;
    TestPrinters printers;
    MemoryHost& host = MemoryHost::Install({1920, 1080});
    DrivenApp program;
    PV_Frame* editor = nullptr;
};

// Each time in a new program, which has kept nothing of the editor's picture.
void OpenSharp(benchmark::State& state) {
    for (auto _ : state) {
        Studio studio(state.range());
        const ProcessorCounter counter(state);
        const auto start = std::chrono::steady_clock::now();
        studio.Open();
        state.SetIterationTime(
            std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
}

void DragFrame(benchmark::State& state) {
    Studio studio(state.range());
    studio.OpenZoomedAndCropped();
    const Point start = studio.InView({500, 300});
    studio.host.MovePointer(start);
    studio.host.Press();
    int step = 0;
    for (auto _ : state) {
        step = (step + 7) % 300;
        studio.host.MovePointer(start + Point{step, step / 3});
        studio.host.RunUntilIdle();
    }
}

// One frame, with the strips that have come since the last.
void ScrollPhoto(benchmark::State& state) {
    Studio studio(state.range());
    studio.OpenZoomedAndCropped();
    int step = 0;
    for (auto _ : state) {
        studio.view().OnScrollBy({step++ % 100 < 50 ? 20 : -20, 0});
        studio.host.RunUntilIdle();
    }
}

void StripAfterScroll(benchmark::State& state) {
    Studio studio(state.range());
    studio.OpenZoomedAndCropped();
    int step = 0;
    for (auto _ : state) {
        studio.view().SendMessage(WM_HSCROLL, step++ % 10 < 5 ? SB_LINEDOWN : SB_LINEUP);
        studio.WaitUntilSharp();
    }
}

void AnalyseFolder(benchmark::State& state) {
    MemoryHost& host = MemoryHost::Install();
    const BGD_Services services;
    const PhotoFolder folder;
    const ProcessorCounter counter(state);
    for (auto _ : state) {
        PZ_Orchestrator service([] { return PZ_Analyser::no_media; });
        service.LoadCorrectionLibrary(FindModule("lumafix.dll"));
        for (const std::string& photo : folder.photos)
            service.ConsiderPath(photo, 1);
        for (; !services.image_worker.IsQuiet(); host.RunUntilIdle())
            Pause();
        host.RunUntilIdle();
        if (service.GetAdjustment(folder.photos.back()).empty())
            state.SkipWithError("a photo was not analysed");
    }
}

void ShrinkFolderWithVips(benchmark::State& state) {
    const PhotoFolder folder;
    const ProcessorCounter counter(state);
    for (auto _ : state)
        if (!ShrinkWithVips(folder.photos, 230))
            state.SkipWithError("vipsthumbnail failed");
}

BENCHMARK(OpenSharp)->Apply(BothDensities)->Iterations(3)->UseManualTime();
BENCHMARK(DragFrame)->Apply(BothDensities)->Iterations(200)->UseRealTime();
BENCHMARK(ScrollPhoto)->Apply(BothDensities)->Iterations(200)->UseRealTime();
BENCHMARK(StripAfterScroll)->Apply(BothDensities)->Iterations(20)->UseRealTime();
BENCHMARK(AnalyseFolder)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(ShrinkFolderWithVips)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace

// How the views feel with 500 photos on 125 pages in a window of 1920 x 1080. The photos are the
// samples, or the files in the folder that ALBUMIST_BENCH_PHOTOS names.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "albumist/document/album_doc.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/views/album_view.h"
#include "albumist/views/animation_manager.h"
#include "albumist/views/page_manager.h"
#include "albumist/views/render_node.h"
#include "platform/base/path.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/source_path.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

struct Desk {
    Desk() {
        const char* folder = std::getenv("ALBUMIST_BENCH_PHOTOS");
        std::vector<std::string> files;
        for (const auto& entry : std::filesystem::directory_iterator(
                 folder ? std::string(folder) : SourcePath("data/samples/photos")))
            files.push_back(ProgramPath(entry.path().string()));
        std::ranges::sort(files);
        std::vector<AB_PhotoToAdd> photos;
        for (size_t i = 0; i < 500; i++)
            photos.push_back({files[i % files.size()]});

        program.Start();
        MoveWindow(*GetMainFrame(), {0, 0, 1920, 1080});
        view().document().AddPhoto(photos);
        Rest();
    }

    AB_AlbumView& view() { return *GetMainFrame()->GetAlbumView(); }
    AV_PageManager& pages() { return *view().page_manager(); }

    void Rest() {
        program.Settle();
        host.AdvanceClock(ANIM_duration);
        const ANIM_Lock lock(view());
        view().animations().StepAll();
        view().Redraw();
    }

    bool IsSharp() {
        bool sharp = true;
        for (const RC_Ptr<AV_Page>& page : pages().pages())
            if (pages().IsInView(*page))
                page->ForEachItem([&](const AV_SelectableItem& item) {
                    sharp &= !item.picture() || !item.picture()->IsRendering();
                });
        return sharp;
    }

    Point FirstPhoto() {
        const AV_Photo& photo = *pages().GetPage(1)->photos().at(0);
        const UT_Point p =
            photo.own_unit_square().Multiply(photo.view_matrix()).Transform({0.5, 0.5});
        return ClientToScreen(view(), Point{static_cast<int>(p.x), static_cast<int>(p.y)});
    }

    PrivateFolders folders;
    TestPrinters printers;
    MemoryHost& host = MemoryHost::Install({1920, 1080});
    DrivenApp program;
};

double ResidentMegabytes() {
    size_t size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return static_cast<double>(resident) * 4096 / 1e6;
}

// One frame, with the pictures that have come since the last.
void Scroll(benchmark::State& state) {
    Desk desk;
    for (auto _ : state) {
        desk.view().OnScrollBy({0, 40});
        desk.host.RunUntilIdle();
    }
}

void Drag(benchmark::State& state) {
    Desk desk;
    const Point start = desk.FirstPhoto();
    desk.host.MovePointer(start);
    desk.host.Press();
    int step = 0;
    for (auto _ : state) {
        step = (step + 7) % 600;
        desk.host.MovePointer(start + Point{step, -step / 4});
        desk.host.RunUntilIdle();
    }
}

void Click(benchmark::State& state) {
    Desk desk;
    for (auto _ : state) {
        desk.host.Click(desk.FirstPhoto());
        desk.host.RunUntilIdle();
        desk.host.AdvanceClock(1000);
    }
}

// From opening the album until all that is in sight is sharp.
void FirstScreen(benchmark::State& state) {
    Desk desk;
    const std::string path = desk.folders.home() + "large.album";
    desk.view().document().DoSave(path, false);
    for (auto _ : state) {
        state.PauseTiming();
        desk.view().document().OnNewDocument();
        desk.view().document().RefreshViews();
        desk.Rest();
        state.ResumeTiming();
        desk.view().document().OnOpenDocument(path);
        desk.view().document().RefreshViews();
        while (!desk.IsSharp()) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            desk.host.RunUntilIdle();
        }
    }
}

void WholeAlbum(benchmark::State& state) {
    Desk desk;
    for (auto _ : state)
        for (int page = 1; desk.pages().GetPage(page); page += 2) {
            desk.view().ScrollToPage(page);
            desk.program.Settle();
        }
    state.counters["pages"] = static_cast<double>(desk.pages().pages().size());
    state.counters["resident_MB"] = ResidentMegabytes();
}

BENCHMARK(Scroll)->Iterations(1000)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Drag)->Iterations(300)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(Click)->Iterations(50)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(FirstScreen)->Iterations(3)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(WholeAlbum)->Iterations(1)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace

// How long an export takes, how long it ever keeps the program's thread from its windows, and what
// memory it needs beyond that of the open album.
#include <benchmark/benchmark.h>

#include <ctime>

#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/document/album_settings.h"
#include "albumist/export/orchestrator.h"
#include "albumist/shell/unattended_album.h"
#include "bench/background/photo_folder.h"
#include "bench/memory.h"
#include "platform/base/path.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/source_path.h"
#include "platform/windows/memory_host.h"
#include "platform/windows/windows.h"

namespace {

constexpr int best_quality = 2;
constexpr int four_photos_layout = 11;

double ThreadMilliseconds() {
    timespec time = {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

std::string Sample(int index) {
    constexpr const char* names[] = {"alps", "dawn", "dunes", "evening"};
    return platform::SourcePath("data/samples/photos/" + std::string(names[index % 4]) + ".jpg");
}

struct Workshop {
    void Add(const std::vector<AB_PhotoToAdd>& photos) {
        doc.AddPhoto(photos);
        program.Settle();
    }

    void Export(benchmark::State& state, EW_Orchestrator::Kind kind) {
        EW_Orchestrator job(doc);
        job.SetFolder(folders.home() + "export");
        job.SetExporterIndex(kind);
        job.SetLevel(best_quality);

        const double memory_before = ResidentMegabytes();
        double most_memory = 0, longest_wait = 0;
        const auto watch = [&](const auto& work) {
            const double start = ThreadMilliseconds();
            work();
            longest_wait = std::max(longest_wait, ThreadMilliseconds() - start);
            most_memory = std::max(most_memory, ResidentMegabytes());
        };
        watch([&] { job.StartExport(); });
        for (platform::Message message; job.IsStarted() && platform::GetMessage(message);)
            watch([&] { platform::DispatchMessage(message); });

        state.counters["pages"] = doc.printing().GetNumPrintablePages();
        state.counters["longest_wait_ms"] = longest_wait;
        state.counters["more_MB"] = most_memory - memory_before;
    }

    platform::PrivateFolders folders;
    platform::TestPrinters printers;
    platform::MemoryHost& host = platform::MemoryHost::Install();
    UnattendedAlbum program;
    AB_AlbumDoc& doc = program.document();
};

void PageOfFourLargePhotos(benchmark::State& state) {
    Workshop shop;
    shop.doc.stored_settings().SetCovers(ASG_ItemState::off, ASG_ItemState::off);
    shop.doc.stored_settings().UpdateToNewSettings();
    shop.doc.pages().SetPageLayout(shop.doc.pages().GetPages()->at(0), four_photos_layout);
    std::vector<AB_PhotoToAdd> photos;
    for (const char* name : {"1.jpg", "2.jpg", "3.jpg", "4.jpg"}) {
        photos.push_back({shop.folders.home() + name});
        WritePhoto(photos.back().path);
    }
    shop.Add(photos);
    for (auto _ : state)
        shop.Export(state, EW_Orchestrator::pictures);
}

void WholeAlbum(benchmark::State& state, EW_Orchestrator::Kind kind) {
    Workshop shop;
    std::vector<AB_PhotoToAdd> photos;
    for (int i = 0; i < state.range(0); i++)
        photos.push_back({platform::ProgramPath(Sample(i))});
    shop.Add(photos);
    for (auto _ : state)
        shop.Export(state, kind);
}

// A second round would find the photos in the library's cache.
void Once(benchmark::internal::Benchmark* run) {
    run->Iterations(1)->MeasureProcessCPUTime()->UseRealTime()->Unit(benchmark::kMillisecond);
}

BENCHMARK(PageOfFourLargePhotos)->Apply(Once);
BENCHMARK_CAPTURE(WholeAlbum, pictures, EW_Orchestrator::pictures)->Arg(50)->Arg(500)->Apply(Once);
BENCHMARK_CAPTURE(WholeAlbum, web, EW_Orchestrator::web_album)->Arg(50)->Arg(500)->Apply(Once);

} // namespace

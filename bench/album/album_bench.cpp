// What a person waits for in an album of 500 photos, and of 5,000. Times are those of the program's
// own thread; the album is a new one as it comes, with covers and page numbers.
#include <benchmark/benchmark.h>

#include <cmath>
#include <filesystem>

#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/foundation/script_call.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/shell/unattended_album.h"
#include "platform/base/path.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/source_path.h"
#include "platform/windows/memory_host.h"

namespace {

struct Workshop {
    explicit Workshop(int64_t count) {
        std::vector<std::string> samples;
        for (const auto& entry :
             std::filesystem::directory_iterator(platform::SourcePath("data/samples/photos")))
            samples.push_back(platform::ProgramPath(entry.path().string()));
        std::ranges::sort(samples);
        for (size_t i = 0; i < static_cast<size_t>(count); i++)
            photos.push_back({samples[i % samples.size()]});
    }

    // The quick way, as when the album is saved while photos are still coming.
    void Fill() {
        doc.AddPhoto(photos);
        doc.WaitForImports();
    }

    // All photos on one page.
    void MakeContactSheet() {
        const int side = static_cast<int>(std::ceil(std::sqrt(photos.size())));
        ASG_Orchestrator& settings = *doc.settings();
        settings.SetAlbumType(ASG_AlbumType::contact_sheet);
        settings.SetContactRows(side);
        settings.SetContactColumns(side);
        settings.CommitSettings();
    }

    // One photo in the middle of the album is turned, which lays its page out again.
    void Edit() {
        const ici::Root pages = doc.pages().GetPages();
        doc.photos().PhotoFixRotation(doc.pages().PagePhotos(pages->at(pages->size() / 2))->at(0),
                                      M_PI / 2);
    }

    platform::PrivateFolders folders;
    platform::TestPrinters printers;
    platform::MemoryHost& host = platform::MemoryHost::Install();
    UnattendedAlbum program;
    AB_AlbumDoc& doc = program.document();
    std::vector<AB_PhotoToAdd> photos;
    const std::string path = folders.home() + "large.album";
};

// A page or two at a time, as when the person watches.
void Place(benchmark::State& state) {
    Workshop shop(state.range(0));
    for (auto _ : state) {
        shop.doc.OnNewDocument();
        shop.doc.AddPhoto(shop.photos);
        shop.program.Settle();
    }
}

void Open(benchmark::State& state) {
    Workshop shop(state.range(0));
    shop.Fill();
    shop.doc.DoSave(shop.path);
    for (auto _ : state)
        shop.program.Open(shop.path);
}

void Save(benchmark::State& state) {
    Workshop shop(state.range(0));
    shop.Fill();
    for (auto _ : state)
        shop.doc.DoSave(shop.path);
}

void Checkpoint(benchmark::State& state) {
    Workshop shop(state.range(0));
    shop.Fill();
    for (auto _ : state) {
        shop.Edit();
        shop.doc.Checkpoint();
    }
}

void PlaceOnContactSheet(benchmark::State& state) {
    Workshop shop(state.range(0));
    for (auto _ : state) {
        shop.doc.OnNewDocument();
        shop.MakeContactSheet();
        shop.Fill();
    }
}

void EditContactSheet(benchmark::State& state) {
    Workshop shop(state.range(0));
    shop.MakeContactSheet();
    shop.Fill();
    for (auto _ : state) {
        shop.Edit();
        shop.doc.Checkpoint();
    }
}

// All photos behind the first one move up.
void TakeFromContactSheet(benchmark::State& state) {
    Workshop shop(state.range(0));
    shop.MakeContactSheet();
    shop.Fill();
    for (auto _ : state) {
        shop.doc.photos().PhotoRemove(
            shop.doc.pages().PagePhotos(shop.doc.pages().GetPages()->at(0))->at(0));
        shop.doc.Checkpoint();
    }
}

void UndoStep(benchmark::State& state) {
    Workshop shop(state.range(0));
    shop.Fill();
    shop.Edit();
    shop.doc.Checkpoint();
    for (auto _ : state)
        shop.doc.IsRedoAvailable() ? shop.doc.Redo() : shop.doc.Undo();
}

// Each theme of the art folder in its turn, with the reading of its kits and a new layout.
void ChangeTheme(benchmark::State& state) {
    Workshop shop(state.range(0));
    shop.Fill();
    const auto names = script::call<ici::Root>("ART_themes_get_theme_names");
    if (names->size() < 2)
        state.SkipWithError("The art folder has no themes.");
    size_t turn = 0;
    for (auto _ : state) {
        script::call("ART_kill_loaded_art_cache");
        shop.doc.SetCurrentTheme(names->at(turn++ % names->size()).text(), true, false);
        shop.doc.Checkpoint();
    }
}

void ReadArtSummary(benchmark::State& state) {
    Workshop shop(0);
    script::call("ART_cache_get");
    for (auto _ : state) {
        script::call("ART_cache_init");
        script::call("ART_cache_get");
    }
}

void Sizes(benchmark::internal::Benchmark* run) {
    run->Arg(500)->Arg(5000)->Unit(benchmark::kMillisecond);
}

BENCHMARK(Place)->Arg(500)->Unit(benchmark::kMillisecond);
BENCHMARK(Open)->Apply(Sizes);
BENCHMARK(Save)->Apply(Sizes);
BENCHMARK(Checkpoint)->Apply(Sizes);
BENCHMARK(PlaceOnContactSheet)->Arg(2500)->Unit(benchmark::kMillisecond);
BENCHMARK(EditContactSheet)->Arg(2500)->Unit(benchmark::kMillisecond);
BENCHMARK(TakeFromContactSheet)->Arg(2500)->Unit(benchmark::kMillisecond);
BENCHMARK(UndoStep)->Apply(Sizes);
BENCHMARK(ChangeTheme)->Arg(500)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadArtSummary)->Unit(benchmark::kMillisecond);

} // namespace

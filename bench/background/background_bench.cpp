// The album's workers: thumbnails of a folder beside vipsthumbnail on the same cores, the sizes of
// many files, and how soon a cancelled render lets go of its thread.
#include <benchmark/benchmark.h>

#include <cstring>
#include <filesystem>
#include <thread>
#include <unistd.h>

#include "albumist/gob/render/screen_render.h"
#include "albumist/gob/render/services.h"
#include "albumist/screen/device/screen_device.h"
#include "bench/background/photo_folder.h"
#include "bench/background/vips.h"
#include "platform/windows/memory_host.h"
#include "platform/windows/message_queue.h"
#include "rxapi11/rxapi11.h"

namespace {

namespace fs = std::filesystem;

constexpr double thumbnail_side = 400;

const PhotoFolder& Folder() {
    static const PhotoFolder folder;
    return folder;
}

struct Program {
    template <class Condition>
    void RunUntil(Condition condition) {
        for (host.RunUntilIdle(); !condition(); host.RunUntilIdle())
            platform::WaitMessage(1);
    }

    platform::MemoryHost& host = platform::MemoryHost::Install();
    BGD_Services services;
};

void Thumbnails(benchmark::State& state) {
    struct Counter : AS_MessageRequester, BGD_ImageReplyListener {
        void OnImage(VWDX_Pixels picture, const std::string&) override {
            answers++;
            failed |= picture.empty();
        }
        int answers = 0;
        bool failed = false;
    };
    Program program;
    Folder();
    for (auto _ : state) {
        Counter counter;
        for (const std::string& photo : Folder().photos)
            program.services.image_worker.Post(std::make_unique<BGD_ImageFile2ImageRequest>(
                counter, photo, UT_Rect{.xmax = thumbnail_side, .ymax = thumbnail_side}));
        program.RunUntil([&] { return counter.answers == photo_count; });
        if (counter.failed)
            state.SkipWithError("a photo could not be read");
    }
}
BENCHMARK(Thumbnails)->UseRealTime()->Unit(benchmark::kMillisecond);

void ThumbnailsWithVips(benchmark::State& state) {
    Folder();
    for (auto _ : state)
        if (!ShrinkWithVips(Folder().photos, int(thumbnail_side)))
            state.SkipWithError("vipsthumbnail failed");
}
BENCHMARK(ThumbnailsWithVips)->UseRealTime()->Unit(benchmark::kMillisecond);

void SizesOf500Files(benchmark::State& state) {
    struct Counter : IID_InfoClient {
        void OnSuccess(const IID_ImageInfo&) override { answers++; }
        void OnFailure(const std::string&) override { answers++; }
        size_t answers = 0;
    };
    constexpr size_t files = 500;
    Program program;
    Folder();
    for (auto _ : state) {
        const auto counter = RC_Make<Counter>();
        for (size_t i = 0; i < files; i++)
            program.services.image_info.PostImageInfoRequest(counter,
                                                             Folder().photos[i % photo_count]);
        program.RunUntil([&] { return counter->answers == files; });
    }
}
BENCHMARK(SizesOf500Files)->UseRealTime()->Unit(benchmark::kMillisecond);

// From the cancellation of a whole photo, which has been rendered for a moment, to its answer.
void CancelledRender(benchmark::State& state) {
    using Clock = std::chrono::steady_clock;
    Program program;
    const UT_Rect area = {.xmax = photo_width / 10.0, .ymax = photo_height / 10.0};
    const auto record = GOD_Manager::AddScript(
        "rotate(0.1); page = d(image(\"" + Folder().photos[0] + "\"));", area);
    for (auto _ : state) {
        bool answered = false;
        const GOD_SectionId request = record->RequestSection(
            [](void* data, BGD_Outcome) { *static_cast<bool*>(data) = true; }, &answered, area,
            photo_width, photo_height);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        const Clock::time_point start = Clock::now();
        record->CancelSection(request);
        const auto patience = start + std::chrono::seconds(1); // It may not have begun.
        program.RunUntil([&] { return answered || Clock::now() > patience; });
        state.SetIterationTime(std::chrono::duration<double>(Clock::now() - start).count());
    }
}
BENCHMARK(CancelledRender)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);

template <bool premultiply>
void Row(benchmark::State& state) {
    const std::vector<uint8_t> from(4 * photo_width, 0x80);
    std::vector<uint32_t> to(photo_width);
    for (auto _ : state) {
        if constexpr (premultiply)
            VWDX_PremultiplyRow(from.data(), to);
        else
            std::memcpy(to.data(), from.data(), from.size());
        benchmark::DoNotOptimize(to.data());
    }
}
BENCHMARK(Row<true>)->Name("PremultiplyRow");
BENCHMARK(Row<false>)->Name("CopyRow");

} // namespace

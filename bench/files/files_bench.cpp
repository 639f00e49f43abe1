// The photo picker: a folder of 5,000 files listed and shown (the aim is 0.3 s), the first screen
// of thumbnails of 12-megapixel photos (1 s), and a step of scrolling while none has come yet.

#include <benchmark/benchmark.h>

#include <fstream>

#include "albumist/foundation/message_requester.h"
#include "albumist/gob/render/services.h"
#include "albumist/toolkit/files/select_photos_dialog.h"
#include "bench/background/photo_folder.h"
#include "platform/base/module.h"
#include "platform/base/test_folder.h"
#include "platform/dialogs/resource_module.h"
#include "platform/draw/density.h"
#include "platform/windows/memory_host.h"

using namespace platform;

namespace {

constexpr int many_files = 5000;

// Has the image worker make every picture; nothing is cancelled here.
class Worker : public VQK_Services, public AS_MessageRequester, public BGD_ImageReplyListener {
public:
    void RequestPicture(uint64_t, const VQK_PictureOrder& order, VQK_PictureReply reply) override {
        replies.push_back(std::move(reply));
        const UT_Rect box = {.xmax = 1.0 * order.box.width, .ymax = 1.0 * order.box.height};
        BGD_PixreadHandler::Current()->Post(
            std::make_unique<BGD_ImageFile2ImageRequest>(*this, order.path, box));
    }
    void OnImage(VWDX_Pixels picture, const std::string& error) override {
        made += !picture.empty();
        replies.front()(std::move(picture), error);
        replies.pop_front();
    }

    std::deque<VQK_PictureReply> replies;
    int made = 0;
};

struct Silence : VQK_Services {
    void RequestPicture(uint64_t, const VQK_PictureOrder&, VQK_PictureReply) override {}
};

// A benchmark's argument is the screen's density.
struct Picker {
    Picker(const benchmark::State& state, VQK_Services* services = nullptr) {
        SetDensity(static_cast<int>(state.range(0)));
        std::error_code error;
        SetResourceModule(Resources::Load(FindModule("Albumist_9.dll"), error));
        VQK_SetServices(services);
        dialog.emplace(FD_FileDialogParams{.flags = FD_RESTORE_DIRECTORY | FD_SEVERAL_FILES,
                                           .filter = *LoadString(IDS_PHOTO_FILE_TYPES)});
        dialog->Create(IDD_FILES);
        ShowWindow(*dialog, SW_SHOW);
        host.RunUntilIdle();
    }
    ~Picker() {
        dialog.reset();
        VQK_SetServices(nullptr);
    }

    void Show(const std::string& system_path) {
        dialog->GetFolderTree().SelectPath(ProgramPath(system_path), true);
        host.RunUntilIdle();
    }
    void ShowNothing(benchmark::State& state) {
        state.PauseTiming();
        Show(empty.system());
        state.ResumeTiming();
    }

    MemoryHost& host = MemoryHost::Install();
    TestFolder empty;
    std::optional<FD_SelectPhotosDialog> dialog;
};

struct LargeFolder : TestFolder {
    LargeFolder() {
        for (int i = 0; i < many_files; i++)
            std::ofstream(system() + "/IMG_" + std::to_string(i * 7919 % 10007) + ".JPG") << i;
    }
};

void ListFiveThousandFiles(benchmark::State& state) {
    const LargeFolder folder;
    Silence silence;
    Picker picker(state, &silence);
    for (auto _ : state) {
        picker.ShowNothing(state);
        picker.Show(folder.system());
    }
    if (picker.dialog->GetFileView().GetItemCount() != many_files)
        state.SkipWithError("files are missing");
}
BENCHMARK(ListFiveThousandFiles)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

void ScrollWithoutThumbnails(benchmark::State& state) {
    const LargeFolder folder;
    Silence silence;
    Picker picker(state, &silence);
    picker.Show(folder.system());
    bool down = false;
    for (auto _ : state) {
        down = !down;
        picker.dialog->GetFileView().SendMessage(WM_VSCROLL, down ? SB_PAGEDOWN : SB_PAGEUP);
        picker.host.RunUntilIdle();
    }
}
BENCHMARK(ScrollWithoutThumbnails)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

void FirstScreenOfThumbnails(benchmark::State& state) {
    Picker picker(state);
    const BGD_Services services;
    const PhotoFolder folder;
    Worker worker;
    VQK_SetServices(&worker);
    for (auto _ : state) {
        picker.ShowNothing(state);
        for (picker.Show(folder.place); !worker.replies.empty(); picker.host.RunUntilIdle())
            WaitMessage(1);
    }
    state.counters["thumbnails"] = {1.0 * worker.made, benchmark::Counter::kAvgIterations};
}
BENCHMARK(FirstScreenOfThumbnails)->Arg(1)->Arg(2)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace

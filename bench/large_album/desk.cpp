#include "bench/large_album/desk.h"

#include <filesystem>

#include "albumist/document/album_doc.h"
#include "albumist/foundation/script_call.h"
#include "albumist/shell/application/app.h"
#include "albumist/shell/frame/main_frame.h"
#include "albumist/views/album_view.h"
#include "albumist/views/page_manager.h"
#include "albumist/views/render_node.h"
#include "bench/pictures/camera_photo.h"
#include "platform/base/path.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_display.h"
#include "platform/testing/private_folders.h"
#include "platform/windows/desktop/desktop.h"
#include "platform/windows/painting.h"

using namespace platform;
using namespace std::chrono_literals;

namespace {

constexpr Rect screen = {0, 0, 1920, 1080};
constexpr uint32_t work_message = WM_USER;

Desk* the_desk = nullptr;

// The program shows what it has printed or exported; here nobody looks.
void OpenNothing(const std::string& folder) {
    const std::string opener = folder + "/xdg-open";
    std::filesystem::create_symlink("/bin/true", opener);
    setenv("PATH", (folder + ":" + std::getenv("PATH")).c_str(), true);
}

} // namespace

int Desk::Run(int argc, char** argv, const std::function<void()>& person) {
    const PrivateFolders folders;
    const TestPrinters printers;
    const PrivateDisplay display(folders.system_home(), screen.width(), screen.height());
    OpenNothing(folders.system_home());
    Desk desk(folders.home());
    the_desk = &desk;
    return RunOnDesktop(argc, argv, [&] { return desk.RunProgram(person); });
}

Desk& Desk::Get() {
    return *the_desk;
}

Desk::Desk(std::string home) : home_(std::move(home)) {
    const std::jthread upright(write_photo, SystemPath(home_ + "upright"), 3000, 4000);
    write_photo(SystemPath(home_ + "lying"), 4000, 3000);
    write_photo(SystemPath(home_ + "small upright"), 900, 1200);
    write_photo(SystemPath(home_ + "small lying"), 1200, 900);
}

std::vector<std::string> Desk::NewBox(size_t count, const std::string& kind) {
    const std::string folder = home_ + "box" + std::to_string(++boxes_) + "\\";
    std::filesystem::create_directory(SystemPath(folder));
    std::vector<std::string> photos;
    for (size_t i = 0; i < count; i++) {
        photos.push_back(folder + std::to_string(i) + ".jpg");
        std::filesystem::create_hard_link(
            SystemPath(home_ + kind + (i % 5 == 2 ? "upright" : "lying")),
            SystemPath(photos.back()));
    }
    return photos;
}

// ---- The two threads

int Desk::RunProgram(const std::function<void()>& person) {
    program_thread_ = std::this_thread::get_id();
    pthread_setname_np(pthread_self(), "program"); // For profiles.
    std::jthread in_front;
    AB_App program({.meets_others = false});
    if (!program.StartWith({}))
        return program.ExitInstance();
    MoveWindow(*GetMainFrame(), screen);
    MakeProbe();
    in_front = std::jthread([&] {
        pthread_setname_np(pthread_self(), "person");
        WaitUntil([] { return GetWindowRect(*GetMainFrame()) == screen; });
        person();
        Do([] {
            document().SetModifiedFlag(false);
            PostMessage(*GetMainFrame(), WM_CLOSE);
        });
    });
    return program.Run();
}

void Desk::MakeProbe() {
    const auto procedure = [this](WindowHandle window, uint32_t message, WParam w, LParam l) {
        if (message == work_message) {
            // Whoever waits for it is gone as soon as it is done.
            std::packaged_task<void()> work = std::move(*reinterpret_cast<decltype(work)*>(l));
            work();
        } else if (message == WM_PAINT) {
            ValidateRect(window);
            painted_.release();
        } else {
            return DefWindowProc(window, message, w, l);
        }
        return LResult{0};
    };
    RegisterClass({.name = "Probe", .procedure = procedure});
    probe_ = CreateWindow({.class_name = "Probe",
                           .style = WS_CHILD | WS_VISIBLE,
                           .width = 1,
                           .height = 1,
                           .parent = view()});
}

void Desk::Do(const std::function<void()>& work) {
    std::packaged_task<void()> task(work);
    std::future<void> done = task.get_future();
    PostMessage(probe_, work_message, 0, AsLParam(&task));
    done.get();
}

void Desk::RunOnProgramThread(std::function<void()> work) {
    RunOnThread(program_thread_, std::move(work));
}

void Desk::WaitUntil(const std::function<bool()>& holds) {
    while (!Ask(holds))
        std::this_thread::sleep_for(5ms);
}

void Desk::WaitForAnswer() {
    while (painted_.try_acquire()) { // It is also painted whenever the view is.
    }
    InvalidateRect(probe_, nullptr, false);
    painted_.acquire();
}

double Desk::ProcessorSeconds() {
    timespec time = {};
    Ask([&] { clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time); });
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// ---- What there is to see

AB_AlbumDoc& Desk::document() {
    return GetMainFrame()->GetActiveAlbumDoc();
}

AB_AlbumView& Desk::view() {
    return *GetMainFrame()->GetAlbumView();
}

bool Desk::IsSharp() {
    const AV_PageManager& manager = *view().page_manager();
    bool sharp = true;
    for (const RC_Ptr<AV_Page>& page : manager.pages())
        if (manager.IsInView(*page))
            page->ForEachItem([&](const AV_SelectableItem& item) {
                sharp &= !item.picture() || !item.picture()->IsRendering();
            });
    return sharp;
}

bool Desk::IsImporting() {
    return script::call<int>("ALB_get_num_importing_photos", document().album()) > 0;
}

SilenceMeter::SilenceMeter()
    : thread_([this](const std::stop_token& stop) {
          while (!stop.stop_requested()) {
              const Stopwatch waited;
              Desk::Get().WaitForAnswer();
              longest_ = std::max(longest_, waited.Seconds());
              std::this_thread::sleep_for(2ms);
          }
      }) {}

double SilenceMeter::Stop() {
    thread_.request_stop();
    thread_.join();
    return longest_;
}

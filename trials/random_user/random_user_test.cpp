#include <execinfo.h>
#include <filesystem>
#include <gtest/gtest.h>
#include <map>
#include <unistd.h>

#include "albumist/language/application.h"
#include "albumist/language/files.h"
#include "albumist/language/panel.h"
#include "albumist/language/settings.h"
#include "albumist/shell/application/driven_app.h"
#include "albumist/shell/frame/main_frame.h"
#include "platform/base/path.h"
#include "platform/base/patience.h"
#include "platform/dialogs/resource_module.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/private_folders.h"
#include "platform/testing/seed.h"
#include "platform/testing/silent_disk.h"
#include "platform/testing/source_path.h"
#include "trials/random_user/album_checks.h"
#include "trials/random_user/random_user.h"

using namespace platform;

namespace {

// Of a text with places such as %1 and %d.
std::string LongestPlainPart(const std::string& text) {
    std::string longest;
    for (size_t from = 0, to = 0; to != text.npos && from < text.size(); from = to + 2) {
        to = text.find('%', from);
        if (const std::string part = text.substr(from, to - from); part.size() > longest.size())
            longest = part;
    }
    return longest;
}

// Questions are in order. A box that only tells something must be one that the person asked for.
class WatchedApp : public DrivenApp {
public:
    int DoMessageBox(std::string_view text, uint32_t type, uint32_t help_context,
                     const std::function<bool()>& until) override {
        constexpr uint32_t kind_of_box = 0xF;
        if ((type & kind_of_box) == MB_OK && !IsAskedFor(text))
            ADD_FAILURE() << "The program says: " << text;
        return DrivenApp::DoMessageBox(text, type, help_context, until);
    }

private:
    static bool IsAskedFor(std::string_view text) {
        constexpr unsigned answers[] = {IDS_NO_SUCH_FILE,
                                        IDS_ARTWORK_DETAILS,
                                        IDS_SETTINGS_ADJUSTED,
                                        IDS_AT_LEAST,
                                        IDS_AT_MOST,
                                        IDS_COUNT_OUT_OF_RANGE,
                                        IDS_MARGIN_OUT_OF_RANGE,
                                        text_need_integer_between};
        return std::ranges::any_of(answers, [&](unsigned id) {
            return text.find(LongestPlainPart(LoadString(id).value())) != text.npos;
        });
    }
};

// Copies, so that the person finds nothing but photos beside them.
std::vector<std::string> CopySamplePhotos(const std::string& folder) {
    std::vector<std::string> photos;
    for (const auto& sample :
         std::filesystem::directory_iterator(SourcePath("data/samples/photos"))) {
        const auto copy = folder / sample.path().filename();
        std::filesystem::copy_file(sample, copy);
        photos.push_back(ProgramPath(copy.string()));
    }
    std::ranges::sort(photos);
    return photos;
}

// Until the person quits, or has made that many gestures in all.
void UseTheProgram(RandomUser& user, int gestures, const std::vector<std::string>& photos,
                   const std::string& home) {
    constexpr int deepest_undo = 100;
    WatchedApp program;
    user.is_program_busy = [&] { return !program.core().AreWorkersQuiet(); };
    ASSERT_TRUE(program.Start(photos));
    program.Settle();
    if (std::getenv("ALBUMIST_DISK_CALLS"))
        SetDiskPatience(DiskPatience(0)); // So that this thread asks by itself.
    while (GetMainFrame() && user.gestures() < gestures && !testing::Test::HasFailure()) {
        user.MakeMove();
        if (user.is_in_a_hurry && !user.OneIn(4))
            program.core().HandleMessages();
        else
            program.Settle();
        // The photo editor keeps the main window disabled.
        if (user.IsInGesture() || !GetMainFrame() || !IsWindowEnabled(*GetMainFrame()))
            continue;
        if (user.OneIn(25))
            CheckUndo(program, user.Below(user.OneIn(4) ? deepest_undo : 4) + 1, home);
        else if (user.OneIn(150))
            CheckSaveAndOpen(program, home);
        if (user.OneIn(10))
            CheckPlaces(program, [&] { user.LookOn(); });
    }
}

// Where the program's thread has asked a disk, for which its windows wait. `disk_calls` reads this.
class DiskReport {
public:
    ~DiskReport() {
        std::vector<std::pair<const Place*, const Calls*>> sorted;
        for (const auto& [place, calls] : places_)
            sorted.emplace_back(&place, &calls);
        std::ranges::sort(sorted, std::greater(),
                          [](const auto& entry) { return entry.second->count; });
        for (const auto& [place, calls] : sorted) {
            std::fprintf(stderr, "%d times %s %s\n", calls->count, calls->example.name.c_str(),
                         calls->example.path.c_str());
            backtrace_symbols_fd(place->data(), static_cast<int>(place->size()), STDERR_FILENO);
        }
    }

private:
    using Place = std::vector<void*>; // The callers, the innermost first.
    struct Calls {
        int count = 0;
        DiskCall example;
    };

    void Note(const DiskCall& call) {
        constexpr int own_frames = 4, frames = 26;
        if (call.thread != thread_)
            return;
        void* callers[frames];
        const int count = backtrace(callers, frames);
        Calls& calls = places_[Place(callers + std::min(own_frames, count), callers + count)];
        if (calls.count++ == 0)
            calls.example = call;
    }

    const std::thread::id thread_ = std::this_thread::get_id();
    std::map<Place, Calls> places_;
    const DiskWatch watch_{"/", [this](const DiskCall& call) { Note(call); }};
};

TEST(RandomUser, CannotBreakTheProgram) {
    const char* long_run = std::getenv("ALBUMIST_GESTURES");
    const int gestures = long_run ? std::atoi(long_run) : 400;
    const PrivateFolders folders;
    const TestPrinters printers;
    const std::vector<std::string> photos = CopySamplePhotos(folders.system_home());

    RandomUser& user = RandomUser::Install(TestSeed(), photos, folders.home());
    user.tells_gestures = long_run;
    // Who does not wait for the workers meets them at other moments in every run.
    user.is_in_a_hurry = TestSeed() % 2 == 0;
    std::optional<DiskReport> disk;
    if (std::getenv("ALBUMIST_DISK_CALLS"))
        disk.emplace();
    while (user.gestures() < gestures && !HasFailure())
        UseTheProgram(user, gestures, photos, folders.home());
}

} // namespace

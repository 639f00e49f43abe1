#include "platform/base/patience.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <map>
#include <mutex>
#include <pthread.h>

#include "platform/base/path.h"

namespace platform {
namespace {

using Clock = std::chrono::steady_clock;

thread_local DiskPatience thread_patience{0};

bool IsWithin(std::string_view path, std::string_view folder) {
    const auto is_separator = [](char c) { return c == '\\' || c == '/'; };
    return path.starts_with(folder) && path.size() > folder.size() && !folder.empty() &&
           (is_separator(folder.back()) || is_separator(path[folder.size()]));
}

// The questions that are being asked, by path. It lives as long as the process, because threads
// that were left behind may come back to it at any time.
class OpenQuestions {
public:
    using Question = std::multimap<std::string, Clock::time_point, std::less<>>::iterator;
    struct Prospect {
        bool is_hopeless = false;
        std::string doubtful_folder = {}; // Which may be on a silent disk, or not.
    };

    static OpenQuestions& Get() {
        static OpenQuestions* const all = new OpenQuestions;
        return *all;
    }

    Question Begin(std::string_view path) {
        const std::lock_guard lock(mutex_);
        return asked_.emplace(path, Clock::now());
    }
    void End(Question question) {
        const std::lock_guard lock(mutex_);
        asked_.erase(question);
    }

    // Whoever still waits for an answer about the path, or about a folder that it is in, need not
    // ask again. A silent neighbour, or something in the folder itself, says less: another disk may
    // be mounted there.
    Prospect Judge(std::string_view path, DiskPatience patience) {
        const std::lock_guard lock(mutex_);
        Prospect prospect;
        for (const auto& [other, since] : asked_) {
            if (Clock::now() - since < patience / 2)
                continue;
            if (other == path || IsWithin(path, other))
                return {.is_hopeless = true};
            if (IsWithin(other, path))
                prospect.doubtful_folder = path;
            else if (PathRemoveFileSpec(other) == PathRemoveFileSpec(path))
                prospect.doubtful_folder = PathRemoveFileSpec(path);
        }
        return prospect;
    }

private:
    std::mutex mutex_;
    std::multimap<std::string, Clock::time_point, std::less<>> asked_;
};

class AskedNow {
public:
    explicit AskedNow(std::string_view path) : question_(OpenQuestions::Get().Begin(path)) {}
    AskedNow(const AskedNow&) = delete;
    ~AskedNow() { OpenQuestions::Get().End(question_); }

private:
    const OpenQuestions::Question question_;
};

// False where the system has no room for another thread. Then whoever wanted one does the work.
// The thread begins detached: `std::thread::detach` looks twice at the system's record of it. When
// a short thread ends in between, the record can belong to another one, and the process dies.
template <class... Work>
bool StartThread(const Work&... work) {
    using Task = std::function<void()>;
    auto task = std::make_unique<Task>([work...] { std::invoke(work...); });
    const auto run = [](void* own) -> void* {
        (*std::unique_ptr<Task>(static_cast<Task*>(own)))();
        return nullptr;
    };
    pthread_attr_t detached;
    pthread_attr_init(&detached);
    pthread_attr_setdetachstate(&detached, PTHREAD_CREATE_DETACHED);
    pthread_t thread;
    const bool is_started = pthread_create(&thread, &detached, run, task.get()) == 0;
    pthread_attr_destroy(&detached);
    if (is_started)
        task.release(); // The thread has it.
    return is_started;
}

// Asks for one other thread, since a new thread for each question would take longer than most
// answers. It ends when it comes back from a question that nobody waits for any more.
class Helper {
public:
    static std::shared_ptr<Helper> Start() {
        const auto helper = std::make_shared<Helper>();
        return StartThread([helper] { helper->Work(); }) ? helper : nullptr;
    }

    // False when there was no answer in time. Then this helper has asked its last question.
    bool Ask(std::function<void()> question, DiskPatience patience) {
        std::unique_lock lock(mutex_);
        question_ = std::move(question);
        is_asked_ = true;
        news_.notify_all();
        int seen;
        do {
            seen = parts_answered;
        } while (!news_.wait_for(lock, patience, [this] { return !is_asked_; }) &&
                 parts_answered != seen);
        is_left_ = is_asked_;
        return !is_left_;
    }
    void Leave() {
        const std::lock_guard lock(mutex_);
        is_left_ = true;
        news_.notify_all();
    }

    std::atomic<int> parts_answered = 0;
    static thread_local Helper* running; // The calling thread's, when that is a helper.

private:
    void Work() {
        running = this;
        std::unique_lock lock(mutex_);
        while (true) {
            news_.wait(lock, [this] { return is_asked_ || is_left_; });
            if (!is_asked_)
                return;
            lock.unlock();
            question_();
            // What it owned may be a file, and closing that takes its time too.
            question_ = nullptr;
            lock.lock();
            is_asked_ = false;
            news_.notify_all();
        }
    }

    std::mutex mutex_;
    std::condition_variable news_;
    std::function<void()> question_; // The helper's own while it is asked.
    bool is_asked_ = false;
    bool is_left_ = false;
};

thread_local Helper* Helper::running = nullptr;

struct OwnHelper {
    ~OwnHelper() {
        Leave();
        thread_patience = DiskPatience(0); // What ends after it must not start another.
    }
    void Leave() {
        if (helper)
            helper->Leave();
        helper.reset();
    }
    std::shared_ptr<Helper> helper;
};
thread_local OwnHelper own;

} // namespace

void SetDiskPatience(DiskPatience patience) {
    thread_patience = patience;
}

DiskPatience GetDiskPatience() {
    return thread_patience;
}

bool WaitsForDisksForEver() {
    return thread_patience.count() == 0;
}

static bool AskHelper(std::string_view path, std::function<void()> question,
                      DiskPatience patience = thread_patience) {
    if (!own.helper)
        own.helper = Helper::Start();
    // Its time begins here, not when the helper comes to it.
    const auto asked = std::make_shared<AskedNow>(path);
    if (!own.helper) {
        question();
        return true;
    }
    const bool answered =
        own.helper->Ask([question = std::move(question), asked] { question(); }, patience);
    if (!answered)
        own.Leave();
    return answered;
}

bool AskDisk(std::string_view path, std::function<void()> question) {
    if (WaitsForDisksForEver()) {
        question();
        return true;
    }
    const auto [is_hopeless, folder] = OpenQuestions::Get().Judge(path, thread_patience);
    if (is_hopeless)
        return false;
    if (!folder.empty()) {
        // The one question that no system answers from memory. Where there is doubt, less time will
        // do.
        if (!AskHelper(
                folder, [folder = folder] { GetDiskFreeSpace(folder); }, thread_patience / 4))
            return false;
    }
    return AskHelper(path, std::move(question));
}

bool IsSilent(std::string_view folder) {
    const auto [is_hopeless, doubtful] = OpenQuestions::Get().Judge(folder, thread_patience);
    return is_hopeless || doubtful == folder;
}

std::future<void> StartDiskWork(std::string path, std::function<void()> work) {
    const auto task = std::make_shared<std::packaged_task<void()>>(
        [path = std::move(path), work = std::move(work)] {
            const AskedNow asked(path);
            work();
        });
    std::future<void> end = task->get_future();
    const auto run = [task] {
        auto own = std::move(*task); // What it owned may be a file, and ends with it.
        own();
    };
    if (!StartThread(run))
        run();
    return end;
}

void NoteDiskAnswer() {
    if (Helper::running)
        ++Helper::running->parts_answered;
}

void AskAboutEach(size_t count, const std::function<void(size_t)>& question) {
    constexpr std::chrono::milliseconds unnoticed{50};
    constexpr size_t most_helpers = 7;
    std::atomic<size_t> next = 0;
    const auto ask = [&](const std::function<bool()>& goes_on) {
        for (size_t i; goes_on() && (i = next++) < count;) {
            question(i);
            NoteDiskAnswer();
        }
    };
    const auto start = Clock::now();
    ask([&] { return Clock::now() - start < unnoticed; });
    const size_t left = count - std::min(count, next.load());

    // They answer for this thread, and are as patient.
    const auto help = [&, asker = Helper::running, patience = thread_patience] {
        Helper::running = asker;
        SetDiskPatience(patience);
        ask([] { return true; });
    };
    std::vector<std::future<void>> helpers;
    for (size_t i = 1; i < left && i <= most_helpers; i++)
        helpers.push_back(std::async(help));
    ask([] { return true; });
    for (std::future<void>& helper : helpers)
        helper.get();
}

struct FileSurvey::State {
    // The files of one folder that are still to be asked about.
    struct Folder {
        std::string path;
        std::vector<size_t> files;
    };

    // One thread begins. The others join when the folder has answered, so that one that never does
    // keeps a single thread.
    static void Ask(const std::shared_ptr<State>& state, const std::shared_ptr<Folder>& folder,
                    bool is_first) {
        constexpr size_t most_helpers = 7;
        while (const std::optional<size_t> file = state->TakeFrom(*folder)) {
            Answer answer{.is_silent = false, .info = std::nullopt};
            {
                const AskedNow asked(state->paths[*file]);
                answer.info = GetFileInfo(state->paths[*file]);
            }
            const size_t left = state->Note(*file, answer, *folder);
            for (size_t i = 0; is_first && i < std::min(left, most_helpers); ++i)
                StartThread(Ask, state, folder, false);
            is_first = false;
        }
    }

    std::optional<size_t> TakeFrom(Folder& folder) {
        const std::lock_guard lock(mutex);
        if (folder.files.empty())
            return std::nullopt;
        const size_t file = folder.files.back();
        folder.files.pop_back();
        return file;
    }

    // The files that are left in the folder.
    size_t Note(size_t file, const Answer& answer, const Folder& folder) {
        const std::lock_guard lock(mutex);
        answers[file] = answer;
        ++answered;
        news.notify_all();
        return folder.files.size();
    }

    std::vector<std::string> paths;
    std::mutex mutex;
    std::condition_variable news;
    std::vector<Answer> answers;
    size_t answered = 0;
};

FileSurvey::FileSurvey(std::vector<std::string> paths) : state_(std::make_shared<State>()) {
    state_->answers.resize(paths.size());
    state_->paths = std::move(paths);
    std::map<std::string, std::shared_ptr<State::Folder>, std::less<>> folders;
    for (size_t i = state_->paths.size(); i-- > 0;) {
        const std::string_view path = PathRemoveFileSpec(state_->paths[i]);
        auto& folder = folders[std::string(path)];
        if (!folder)
            folder = std::make_shared<State::Folder>(State::Folder{std::string(path), {}});
        folder->files.push_back(i);
    }
    for (const auto& [path, folder] : folders)
        if (!StartThread(State::Ask, state_, folder, true))
            State::Ask(state_, folder, true);
}

std::vector<FileSurvey::Answer> FileSurvey::Wait(DiskPatience patience) const {
    std::unique_lock lock(state_->mutex);
    const auto is_complete = [&] { return state_->answered == state_->paths.size(); };
    while (!is_complete()) {
        const size_t before = state_->answered;
        const auto has_news = [&] { return state_->answered != before; };
        if (patience.count() == 0)
            state_->news.wait(lock, has_news);
        else if (!state_->news.wait_for(lock, patience, has_news))
            break;
    }
    return state_->answers;
}

} // namespace platform

#include "platform/base/patience.h"

#include <algorithm>
#include <condition_variable>
#include <map>
#include <mutex>
#include <thread>

#include "platform/base/path.h"

namespace platform {
namespace {

using Clock = std::chrono::steady_clock;

thread_local DiskPatience thread_patience{0};

// The questions that are being asked, by folder. It lives as long as the process, because threads
// that were left behind may come back to it at any time.
class OpenQuestions {
public:
    using Question = std::multimap<std::string, Clock::time_point, std::less<>>::iterator;

    static OpenQuestions& Get() {
        static OpenQuestions* const all = new OpenQuestions;
        return *all;
    }

    Question Begin(std::string_view folder) {
        const std::lock_guard lock(mutex_);
        return asked_.emplace(folder, Clock::now());
    }
    void End(Question question) {
        const std::lock_guard lock(mutex_);
        asked_.erase(question);
    }
    bool IsOverdue(std::string_view folder, DiskPatience patience) {
        const std::lock_guard lock(mutex_);
        const auto [first, last] = asked_.equal_range(folder);
        return std::any_of(first, last, [&](const auto& question) {
            return Clock::now() - question.second >= patience / 2;
        });
    }

private:
    std::mutex mutex_;
    std::multimap<std::string, Clock::time_point, std::less<>> asked_;
};

class AskedNow {
public:
    explicit AskedNow(std::string_view folder) : question_(OpenQuestions::Get().Begin(folder)) {}
    AskedNow(const AskedNow&) = delete;
    ~AskedNow() { OpenQuestions::Get().End(question_); }

private:
    const OpenQuestions::Question question_;
};

// A folder that has just answered is asked directly: most questions come in rows.
struct LastAnswer {
    std::string folder;
    Clock::time_point time;
};
thread_local LastAnswer last_answer;
constexpr DiskPatience answer_holds{200};

} // namespace

void SetDiskPatience(DiskPatience patience) {
    thread_patience = patience;
}

bool AskDisk(std::string_view folder, std::function<void()> question) {
    const bool is_awake =
        last_answer.folder == folder && Clock::now() - last_answer.time < answer_holds;
    if (thread_patience.count() == 0 || is_awake) {
        question();
        return true;
    }
    if (OpenQuestions::Get().IsOverdue(folder, thread_patience))
        return false;

    struct Errand {
        std::mutex mutex;
        std::condition_variable done;
        bool is_done = false;
    };
    const auto errand = std::make_shared<Errand>();
    auto asked = std::make_shared<AskedNow>(folder); // Its time begins here, not with the thread.
    std::thread([errand, question = std::move(question), asked = std::move(asked)]() mutable {
        question();
        asked.reset();
        const std::lock_guard lock(errand->mutex);
        errand->is_done = true;
        errand->done.notify_one();
    }).detach();
    std::unique_lock lock(errand->mutex);
    if (!errand->done.wait_for(lock, thread_patience, [&] { return errand->is_done; }))
        return false;
    last_answer = {std::string(folder), Clock::now()};
    return true;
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
                const AskedNow asked(folder->path);
                answer.info = GetFileInfo(state->paths[*file]);
            }
            const size_t left = state->Note(*file, answer, *folder);
            for (size_t i = 0; is_first && i < std::min(left, most_helpers); ++i)
                std::thread(Ask, state, folder, false).detach();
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
        std::thread(State::Ask, state_, folder, true).detach();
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

// Disks that do not answer. A network drive whose server is away holds up every call that touches
// it, perhaps for good, and such a call cannot be taken back. So it is made on a thread that can
// be left behind.
//
//     SetDiskPatience(2s);  // Once, on the thread of the windows.
//     PathFileExists(path); // From now on false after that time at the latest, and at once for
//                           // more files where an answer is still owed.
//
// SystemPath, which begins every call by name, is where such a thread gives up. Whoever reads what
// may lie anywhere takes a FileReader, which also gives up in the middle.
#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "platform/base/file.h"

namespace platform {

using DiskPatience = std::chrono::milliseconds;

// Of the calling thread. Zero waits for ever, as every thread does at first.
void SetDiskPatience(DiskPatience patience);
DiskPatience GetDiskPatience();
bool WaitsForDisksForEver();

// Runs a question about a file or folder. False when this thread has stopped waiting: then the
// question may still be running, so it must own all that it uses.
bool AskDisk(std::string_view path, std::function<void()> question);

template <class Question>
concept HasAnswer = !std::is_void_v<std::invoke_result_t<Question&>>;

// The same for a question that returns something, which is then the answer.
template <HasAnswer Question>
auto AskDisk(std::string_view path, Question question) {
    const auto answer = std::make_shared<std::optional<decltype(question())>>();
    const bool answered = AskDisk(path, [answer, question] { answer->emplace(question()); });
    return answered ? std::move(*answer) : std::nullopt;
}

// Whether an answer about a folder, or about something in it, has been owed for long.
bool IsSilent(std::string_view folder);

// Starts work on a file that somebody waits for a moment at a time, or leaves behind. It must own
// all that it uses.
std::future<void> StartDiskWork(std::string path, std::function<void()> work);

// For a question of many parts, after each of them: a slow disk is not silent.
void NoteDiskAnswer();

// Asks something about each of many things, by their numbers. One after the other, until that takes
// so long that their disk must be slow; then several at a time.
void AskAboutEach(size_t count, const std::function<void(size_t)>& question);

// Asks about many files at once, folder by folder, so that a slow drive costs little more than one
// question and a silent one holds up no other.
class FileSurvey {
public:
    struct Answer {
        bool is_silent = true; // The disk has not answered so far.
        std::optional<FileInfo> info;
    };

    explicit FileSurvey(std::vector<std::string> paths); // Begins to ask.

    // Waits until every file is known, or no answer has come for that long; zero waits for ever.
    // The answers are in the order of the paths.
    std::vector<Answer> Wait(DiskPatience patience) const;

private:
    struct State;
    std::shared_ptr<State> state_;
};

} // namespace platform

// Work on files that may lie anywhere, also on a drive that is slow or away. It is done on a thread
// of its own. When it takes longer than a second a dialog comes up, and whoever cancels that leaves
// the work behind. So it must own all that it uses.
//
//     const auto files = DLG_AskDisk(folder, [folder] { return ReadAllOf(folder); });
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "platform/base/patience.h"

// For a question about a folder, which a silent disk ends by itself (patience.h). False when the
// person does not want to wait.
bool DLG_AskDisk(const std::string& folder, const std::function<void()>& question);

// The same for a question that returns something, which is then the answer.
template <platform::HasAnswer Question>
auto DLG_AskDisk(const std::string& folder, Question question) {
    const auto answer = std::make_shared<std::optional<decltype(question())>>();
    const bool is_answered =
        DLG_AskDisk(folder, [answer, question] { answer->emplace(question()); });
    return is_answered ? std::move(*answer) : std::nullopt;
}

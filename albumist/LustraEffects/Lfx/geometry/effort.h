// Keeps long work in bounds. Loops tell how many small steps they have made. Now and then the
// progress function is asked whether to go on, and at a limit the work is to end with what it has.
// Steps are counted, not timed, so the result is the same on every machine.
#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

// Is told a percentage or LFX_progress_end, and at times what is being done. False cancels.
using LFX_Progress = std::function<bool(int percent, std::string_view text)>;
constexpr int LFX_progress_end = -1;

class LFX_Effort {
public:
    explicit LFX_Effort(LFX_Progress progress) : progress_(std::move(progress)) {}

    void Renew() { steps_ = asked_at_ = 0; }
    void Spend(size_t steps) {
        steps_ += steps;
        if (steps_ - asked_at_ > steps_between_questions)
            Report(percent_);
    }
    // Whether to go on.
    bool Report(int percent, std::string_view text = {}) {
        percent_ = percent;
        asked_at_ = steps_;
        cancelled_ = cancelled_ || !progress_(percent, text);
        return !cancelled_;
    }

    bool cancelled() const { return cancelled_; }
    bool ended() const { return cancelled_ || steps_ > most_steps; }

private:
    static constexpr uint64_t steps_between_questions = 200'000;
    static constexpr uint64_t most_steps = 500'000'000; // A second or two.

    LFX_Progress progress_;
    uint64_t steps_ = 0;
    uint64_t asked_at_ = 0;
    int percent_ = 0;
    bool cancelled_ = false;
};

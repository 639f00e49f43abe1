// A person without a plan, at a display in memory.
//
// A gesture is a short row of moves (point, press, move, release). They are made one at a time,
// whenever the program has nothing else to do, so the same person works the main window, a menu,
// a dialog and a drag, whichever loop happens to wait for input.
//
// All that is written stays in the home folder: in a file dialog the person only types names there,
// and a field that shows a path is left alone.
#pragma once

#include <atomic>
#include <deque>
#include <functional>
#include <random>
#include <string>
#include <vector>

#include "platform/windows/memory_host.h"
#include "platform/windows/windows.h"

class RandomUser : public platform::MemoryHost {
public:
    // Replaces the host of the process. `photos` and `home` are in the program's form.
    static RandomUser& Install(unsigned seed, std::vector<std::string> photos, std::string home);
    RandomUser(unsigned seed, std::vector<std::string> photos, std::string home);

    void MakeMove();
    bool IsInGesture() const { return !moves_.empty(); }
    int gestures() const { return gestures_; }
    int Below(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }
    bool OneIn(int count) { return Below(count) == 0; }
    void LookOn(); // Until nothing moves any more.

    std::function<bool()> is_program_busy; // Then the person waits, unless in a hurry.
    bool is_in_a_hurry = false;
    bool tells_gestures = false;

    bool Idle() override;
    uint64_t Now() override { return now_; }
    std::optional<int> AnswerMessageBox(const std::string& text, const std::string& caption,
                                        uint32_t flags) override;

private:
    using Window = platform::WindowHandle;
    using Point = platform::Point;
    using Button = platform::host_event::Button;

    template <class List>
    auto AnyOf(const List& list) {
        return list[static_cast<size_t>(Below(static_cast<int>(std::size(list))))];
    }
    Window ChooseWindow();
    Point PointIn(Window window);
    Point PointOfInterest(Window front);
    void Tell(std::string gesture, Point point = {}) const;
    void Add(std::function<void()> move) { moves_.push_back(std::move(move)); }

    void PlanGesture();
    void PlanInFileDialog(Window dialog);
    void PlanClick(Window front);
    void PlanDoubleClick(Window front);
    void PlanContextClick(Window front);
    void PlanDrag(Window front);
    void PlanWheel(Window front);
    void PlanKey(Window front);
    void PlanTyping(Window front);
    void PlanCommand(Window front);
    void PlanDrop(Window front);
    void PlanResize(Window front);
    void PlanPause(Window front);
    void AddClick(Point point, Button button);

    std::mt19937 random_;
    const std::vector<std::string> photos_;
    const std::string home_;
    const std::thread::id thread_ = std::this_thread::get_id();
    std::deque<std::function<void()>> moves_;
    std::atomic<uint64_t> now_ = 1000;
    int gestures_ = 0;
};

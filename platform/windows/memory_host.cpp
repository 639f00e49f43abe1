#include "platform/windows/memory_host.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <utility>

#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/thread_queue.h"

namespace platform {

MemoryHost& MemoryHost::Install(Size screen) {
    auto host = std::make_shared<MemoryHost>(screen);
    SetHost(host);
    SetDensity(1);
    host_event::ModifiersHold(false, false, false);
    host_event::Activated(0);
    return *host;
}

MemoryHost::~MemoryHost() = default;

// ---- Time and work

void MemoryHost::RunUntilIdle() {
    Message message;
    do {
        while (PeekMessage(message) && message.message != WM_QUIT) {
            TranslateMessage(message);
            DispatchMessage(message);
        }
    } while (RunStep());
}

void MemoryHost::AdvanceClock(int milliseconds) {
    ThreadQueue& queue = ThreadQueue::Current();
    RunUntilIdle();
    while (milliseconds > 0) {
        const int timer = queue.TimeToNextTimer();
        const int step = timer < 0 ? milliseconds : std::min(std::max(timer, 1), milliseconds);
        {
            const std::lock_guard lock(mutex_);
            now_ += static_cast<uint64_t>(step);
        }
        milliseconds -= step;
        for (const WindowHandle window : EnumWindows())
            if (const auto other = ThreadQueue::Of(window))
                other->Wake();
        RunUntilIdle();
    }
}

void MemoryHost::Then(std::function<void()> step) {
    const std::lock_guard lock(mutex_);
    steps_.push_back({std::this_thread::get_id(), std::move(step)});
}

size_t MemoryHost::WaitingSteps() {
    const std::lock_guard lock(mutex_);
    return steps_.size();
}

bool MemoryHost::RunStep() {
    Step step;
    {
        const std::lock_guard lock(mutex_);
        const auto next = std::find_if(steps_.begin(), steps_.end(), [](const Step& s) {
            return s.thread == std::this_thread::get_id();
        });
        if (next == steps_.end())
            return false;
        step = std::move(*next);
        steps_.erase(next);
    }
    step.run();
    return true;
}

void MemoryHost::SetPatience(int seconds) {
    const std::lock_guard lock(mutex_);
    patience_ = seconds;
}

uint64_t MemoryHost::Now() {
    const std::lock_guard lock(mutex_);
    return now_;
}

bool MemoryHost::Idle() {
    const std::chrono::milliseconds waited = ThreadQueue::Current().TakeWaitInVain();
    if (RunStep())
        return true;
    const std::lock_guard lock(mutex_);
    if (waited >= std::chrono::seconds(patience_)) {
        std::fprintf(stderr, "A window thread has waited %d seconds for a message.\n", patience_);
        SayWhatIsOpen();
        std::abort();
    }
    return false;
}

void MemoryHost::SayWhatIsOpen() {
    for (const WindowHandle window : order_) {
        const Shown& shown = windows_[window];
        if (!shown.visible)
            continue;
        std::fprintf(stderr, "Open: \"%s\"\n", shown.window.title.c_str());
        if (!message_boxes.empty() && message_boxes.back().caption == shown.window.title)
            std::fprintf(stderr, "The last message box said: %s\n",
                         message_boxes.back().text.c_str());
    }
}

int MemoryHost::WaitTime(int) {
    const std::lock_guard lock(mutex_);
    return patience_ * 1000;
}

// ---- What can be seen

bool MemoryHost::IsShown(WindowHandle window) {
    const std::lock_guard lock(mutex_);
    const auto found = windows_.find(window);
    return found != windows_.end() && found->second.visible;
}

CursorShape MemoryHost::cursor() {
    const std::lock_guard lock(mutex_);
    return cursor_;
}

MemoryHost::Caret MemoryHost::caret() {
    const std::lock_guard lock(mutex_);
    return caret_;
}

void MemoryHost::Watch(WindowHandle window) {
    const std::lock_guard lock(mutex_);
    watched_[window].clear();
    watches_messages = true;
}

std::vector<Message> MemoryHost::TakeMessages(WindowHandle window) {
    const std::lock_guard lock(mutex_);
    return std::exchange(watched_[window], {});
}

void MemoryHost::Received(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) {
    const std::lock_guard lock(mutex_);
    const auto found = watched_.find(window);
    if (found != watched_.end())
        found->second.push_back({window, message, wparam, lparam, 0, {}});
}

// ---- The host itself

void MemoryHost::Create(WindowHandle window, const HostWindow& creation) {
    const std::lock_guard lock(mutex_);
    windows_[window].window = creation;
    order_.insert(order_.begin(), window);
}

void MemoryHost::Destroy(WindowHandle window) {
    const std::lock_guard lock(mutex_);
    windows_.erase(window);
    std::erase(order_, window);
    if (pressed_ == window)
        pressed_ = 0;
    if (grabbed_ == window)
        grabbed_ = 0;
}

void MemoryHost::Show(WindowHandle window, bool show, bool) {
    const std::lock_guard lock(mutex_);
    if (windows_.contains(window))
        windows_[window].visible = show;
}

void MemoryHost::Minimize(WindowHandle window) {
    Show(window, false, false);
}

void MemoryHost::Place(WindowHandle window, const Rect& place, bool) {
    const std::lock_guard lock(mutex_);
    if (windows_.contains(window))
        windows_[window].window.place = place;
}

void MemoryHost::SetTitle(WindowHandle window, const std::string& title) {
    const std::lock_guard lock(mutex_);
    if (windows_.contains(window))
        windows_[window].window.title = title;
}

void MemoryHost::SetShape(WindowHandle window, const Region* shape) {
    const std::lock_guard lock(mutex_);
    const auto found = windows_.find(window);
    if (found == windows_.end())
        return;
    found->second.has_shape = shape;
    found->second.shape = shape ? *shape : Region();
}

void MemoryHost::Raise(WindowHandle) {
    // The layer knows the order, owned windows and all.
    const std::vector<WindowHandle> order = EnumWindows();
    const std::lock_guard lock(mutex_);
    std::erase_if(order_, [&](WindowHandle window) {
        return std::find(order.begin(), order.end(), window) != order.end();
    });
    for (auto window = order.rbegin(); window != order.rend(); ++window)
        if (windows_.contains(*window))
            order_.insert(order_.begin(), *window);
}

void MemoryHost::Activate(WindowHandle window) {
    Raise(window);
}

void MemoryHost::SetCursor(CursorShape shape) {
    const std::lock_guard lock(mutex_);
    cursor_ = shape;
}

void MemoryHost::SetPointer(Point) {}

void MemoryHost::Grab(WindowHandle popup, bool grab) {
    const std::lock_guard lock(mutex_);
    if (grab)
        grabbed_ = popup;
    else if (grabbed_ == popup)
        grabbed_ = 0;
}

void MemoryHost::Present(WindowHandle, const Rect&) {}

void MemoryHost::SetCaret(WindowHandle window, const Rect& caret, bool visible) {
    const std::lock_guard lock(mutex_);
    caret_ = {window, caret, visible};
}

std::vector<Rect> MemoryHost::Screens(bool) {
    std::vector<Rect> screens = {MakeRect({}, screen_)};
    screens.insert(screens.end(), more_screens.begin(), more_screens.end());
    return screens;
}

void MemoryHost::SetClipboard(std::shared_ptr<const DataObject> data) {
    const std::lock_guard lock(mutex_);
    clipboard_ = std::move(data);
    copies++;
}

std::vector<ClipboardFormat> MemoryHost::ClipboardFormats() {
    const std::lock_guard lock(mutex_);
    std::vector<ClipboardFormat> formats;
    if (clipboard_)
        for (const DataBlock& block : clipboard_->blocks)
            formats.push_back(block.format);
    return formats;
}

void MemoryHost::GetClipboard(ClipboardFormat format,
                              std::function<void(std::optional<std::string>)> done) {
    std::shared_ptr<const DataObject> data;
    {
        const std::lock_guard lock(mutex_);
        data = clipboard_;
    }
    const std::string* bytes = data ? data->Find(format) : nullptr;
    done(bytes ? std::optional(*bytes) : std::nullopt);
}

void MemoryHost::Drag(WindowHandle, std::shared_ptr<const DataObject> data, uint32_t allowed,
                      std::function<void(uint32_t effect)> done) {
    const std::lock_guard lock(mutex_);
    drag_ = OutgoingDrag{std::move(data), allowed, std::move(done)};
}

bool MemoryHost::Open(const std::string& target, const std::vector<std::string>& arguments) {
    const std::lock_guard lock(mutex_);
    opened.push_back({target, arguments});
    return true;
}

std::optional<int> MemoryHost::AnswerMessageBox(const std::string& text, const std::string& caption,
                                                uint32_t flags) {
    const std::lock_guard lock(mutex_);
    message_boxes.push_back({text, caption, flags});
    if (message_box_answers.empty())
        return {};
    const auto press = [button = static_cast<WParam>(message_box_answers.front())] {
        SendMessage(GetActiveWindow(), WM_COMMAND, button);
    };
    message_box_answers.pop_front();
    steps_.push_front({std::this_thread::get_id(), press});
    return {};
}

void MemoryHost::Beep() {
    const std::lock_guard lock(mutex_);
    beeps++;
}

} // namespace platform

#include "platform/windows/memory_host.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <png.h>
#include <utility>

#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/windows/input_state.h"
#include "platform/windows/message_queue.h"
#include "platform/windows/thread_queue.h"

namespace platform {
namespace {

// What a key types, as a desktop tells it with the key.
std::string TextOfKey(uint32_t key) {
    const bool control = GetAsyncKeyState(VK_CONTROL) < 0;
    const bool shift = GetAsyncKeyState(VK_SHIFT) < 0;
    if (key >= 'A' && key <= 'Z')
        return std::string(1, static_cast<char>(control ? key - 'A' + 1 : shift ? key : key + 32));
    if ((key >= '0' && key <= '9') || key == VK_SPACE || key == VK_BACK || key == VK_TAB ||
        key == VK_RETURN || key == VK_ESCAPE)
        return std::string(1, static_cast<char>(key));
    return {};
}

} // namespace

MemoryHost& MemoryHost::Install(Size screen) {
    auto host = std::make_shared<MemoryHost>(screen);
    SetHost(host);
    SetDensity(1);
    host_event::KeyboardState(false, false, false);
    host_event::Activated(0);
    return *host;
}

MemoryHost::~MemoryHost() = default;

// ---- What a person does

WindowHandle MemoryHost::WindowAt(Point point) {
    const std::lock_guard lock(mutex_);
    for (const WindowHandle window : order_) {
        const Shown& shown = windows_[window];
        const Point inside = point - shown.window.place.corner();
        if (shown.visible && shown.window.place.Contains(point) &&
            (!shown.has_shape || shown.shape.Contains(inside)))
            return window;
    }
    return 0;
}

void MemoryHost::MovePointer(Point point) {
    const WindowHandle window = WindowAt(point);
    std::optional<OutgoingDrag> drag;
    WindowHandle pressed = 0;
    {
        const std::lock_guard lock(mutex_);
        drag = drag_;
        pressed = pressed_;
    }
    if (drag)
        host_event::DragMoved(window, point, GetMouseKeys(), drag->allowed, drag->data);
    else if (window || pressed)
        host_event::PointerMoved(window ? window : pressed, point);
    else
        host_event::PointerLeft(point);
}

void MemoryHost::SendButton(host_event::Button button, bool pressed) {
    const Point point = GetCursorPos();
    WindowHandle window = WindowAt(point);
    std::optional<OutgoingDrag> drag;
    if (!pressed) {
        const std::lock_guard lock(mutex_);
        drag = std::exchange(drag_, {});
    }
    if (drag)
        drag->done(host_event::Dropped(window, point, GetMouseKeys(), drag->allowed, drag->data));
    {
        // Presses elsewhere belong to other programs, unless a popup has grabbed the pointer;
        // releases come back to whoever saw the press.
        const std::lock_guard lock(mutex_);
        if (window == 0)
            window = pressed ? grabbed_ : pressed_;
        pressed_ = pressed ? window : 0;
    }
    if (window || !pressed)
        host_event::ButtonChanged(window, point, button, pressed);
}

void MemoryHost::Press(host_event::Button button) {
    SendButton(button, true);
}

void MemoryHost::Release(host_event::Button button) {
    SendButton(button, false);
}

void MemoryHost::Click(Point point, host_event::Button button) {
    MovePointer(point);
    Press(button);
    Release(button);
}

void MemoryHost::DoubleClick(Point point) {
    Click(point);
    Press();
    Release();
}

void MemoryHost::Drag(Point from, Point to) {
    MovePointer(from);
    Press();
    MovePointer(to);
    Release();
}

void MemoryHost::Wheel(int notches) {
    host_event::Wheel(WindowAt(GetCursorPos()), GetCursorPos(), notches * 120);
}

void MemoryHost::KeyDown(uint32_t key) {
    host_event::Key(key, true, false, TextOfKey(key));
}

void MemoryHost::KeyUp(uint32_t key) {
    host_event::Key(key, false, false, {});
}

void MemoryHost::Key(uint32_t key) {
    KeyDown(key);
    KeyUp(key);
}

void MemoryHost::Chord(std::vector<uint32_t> modifiers, uint32_t key) {
    for (const uint32_t modifier : modifiers)
        KeyDown(modifier);
    Key(key);
    while (!modifiers.empty()) {
        KeyUp(modifiers.back());
        modifiers.pop_back();
    }
}

void MemoryHost::Type(std::string_view text) {
    for (size_t at = 0; at < text.size();) {
        const size_t start = at;
        const char32_t c = NextCharacter(text, at);
        const bool plain = (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == ' ';
        const uint32_t key = c == '\n' ? VK_RETURN
                             : plain   ? static_cast<uint32_t>(c >= 'a' ? c - 32 : c)
                                       : VK_PACKET;
        const std::string typed(c == '\n' ? "\r" : text.substr(start, at - start));
        host_event::Key(key, true, false, typed);
        host_event::Key(key, false, false, {});
    }
}

void MemoryHost::SwitchAway() {
    host_event::Activated(0);
}

void MemoryHost::SwitchBack() {
    WindowHandle front = 0;
    {
        const std::lock_guard lock(mutex_);
        for (const WindowHandle window : order_)
            if (front == 0 && windows_[window].visible &&
                windows_[window].window.kind != HostWindow::popup)
                front = window;
    }
    host_event::Activated(front);
}

uint32_t MemoryHost::DropFrom(Point point, const DataObject& data, uint32_t allowed) {
    const auto shared = std::make_shared<const DataObject>(data);
    const WindowHandle window = WindowAt(point);
    host_event::DragMoved(window, point, GetMouseKeys(), allowed, shared);
    RunUntilIdle();
    host_event::Dropped(window, point, GetMouseKeys(), allowed, shared);
    RunUntilIdle();
    return NewestDropAnswer();
}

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
            if (const auto other = ThreadQueue::Of(GetWindowThread(window)))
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
    using Clock = std::chrono::steady_clock;
    thread_local Clock::time_point newest_wait;
    if (RunStep()) {
        newest_wait = {};
        return true;
    }
    // A wait that ended by itself lasted for the whole patience: nothing arrived.
    const Clock::time_point now = Clock::now();
    const std::lock_guard lock(mutex_);
    if (newest_wait != Clock::time_point() &&
        now - newest_wait >= std::chrono::seconds(patience_)) {
        std::fprintf(stderr, "A window thread has waited %d seconds for a message.\n", patience_);
        std::abort();
    }
    newest_wait = now;
    return false;
}

int MemoryHost::WaitTime(int) {
    const std::lock_guard lock(mutex_);
    return patience_ * 1000;
}

// ---- What can be seen

uint32_t MemoryHost::Pixel(WindowHandle window, Point point) {
    return DensePixel(window, Scale(point, GetDensity()));
}

uint32_t MemoryHost::DensePixel(WindowHandle window, Point point) {
    std::shared_ptr<Surface> surface;
    {
        const std::lock_guard lock(mutex_);
        const auto found = windows_.find(window);
        if (found == windows_.end())
            return 0;
        surface = found->second.window.surface;
    }
    return surface->PixelAt(point);
}

void MemoryHost::DrawWindow(WindowHandle window, Point origin, Size size,
                            std::vector<uint32_t>& pixels) {
    const std::lock_guard lock(mutex_);
    const Shown& shown = windows_[window];
    const Surface& surface = *shown.window.surface;
    const std::lock_guard surface_lock(surface.mutex());
    const int density = surface.density();
    const Point corner = Scale(shown.window.place.corner() - origin, density);
    const Rect part = Intersect(Move(surface.bounds(), corner), {0, 0, size.width, size.height});
    for (int y = part.top; y < part.bottom; y++)
        for (int x = part.left; x < part.right; x++)
            if (const Point inside = Point{x, y} - corner;
                !shown.has_shape || shown.shape.Contains({inside.x / density, inside.y / density}))
                pixels[static_cast<size_t>(y) * static_cast<size_t>(size.width) +
                       static_cast<size_t>(x)] = surface.row(inside.y)[inside.x] | 0xFF000000u;
}

bool MemoryHost::SavePicture(const std::string& path, WindowHandle window) {
    Rect area = {0, 0, screen_.width, screen_.height};
    std::vector<WindowHandle> windows = {window};
    {
        const std::lock_guard lock(mutex_);
        if (window == 0) {
            windows = order_;
            std::erase_if(windows, [&](WindowHandle w) { return !windows_[w].visible; });
            std::reverse(windows.begin(), windows.end());
        } else if (windows_.contains(window)) {
            area = windows_[window].window.place;
        } else {
            return false;
        }
    }
    const Size size = Scale(area.size(), GetDensity());
    constexpr uint32_t desktop_pixel = 0xFF5C7080;
    std::vector<uint32_t> pixels(static_cast<size_t>(size.width) * static_cast<size_t>(size.height),
                                 desktop_pixel);
    for (const WindowHandle one : windows)
        DrawWindow(one, area.corner(), size, pixels);

    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(size.width);
    image.height = static_cast<png_uint_32>(size.height);
    image.format = PNG_FORMAT_BGRA;
    return png_image_write_to_file(&image, SystemPath(path).c_str(), 0, pixels.data(), 0, nullptr);
}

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

std::vector<uint32_t> MemoryHost::TakeMessageNumbers(WindowHandle window,
                                                     const std::vector<uint32_t>& ignored) {
    std::vector<uint32_t> numbers;
    for (const Message& message : TakeMessages(window))
        if (std::find(ignored.begin(), ignored.end(), message.message) == ignored.end())
            numbers.push_back(message.message);
    return numbers;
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
    clipboard_sequence_++;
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

uint32_t MemoryHost::ClipboardSequence() {
    const std::lock_guard lock(mutex_);
    return clipboard_sequence_;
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
    const int answer = message_box_answers.front();
    message_box_answers.pop_front();
    return answer;
}

void MemoryHost::Beep() {
    const std::lock_guard lock(mutex_);
    beeps++;
}

} // namespace platform

// A display in memory with a clock that stands still: for tests, and for programs that run without
// a screen. A test puts in what a person would do, lets the windows work until nothing is left, and
// looks at pixels and messages.
//
//     MemoryHost& host = MemoryHost::Install();
//     WindowHandle window = CreateWindow(...);
//     host.Click({40, 30});
//     host.RunUntilIdle();
//     EXPECT_EQ(host.Pixel(window, {40, 30}), ...);
//
// A modal loop (a dialog, a menu, a drag) fetches messages itself and returns only when the person
// ends it. What the person does inside is given before, as steps: each runs when the loop has
// nothing left to do.
//
//     host.Then([&] { host.Key(VK_DOWN); });
//     host.Then([&] { host.Key(VK_RETURN); });
//     int command = TrackPopupMenu(...);
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "platform/windows/host.h"
#include "platform/windows/input.h"

namespace platform {

class MemoryHost : public Host {
public:
    // Replaces the host of the process by a fresh one. All windows must be destroyed before. The
    // density is 1 again; a test of a dense screen calls SetDensity(2) next.
    static MemoryHost& Install(Size screen = {1280, 1024});

    // ---- What a person does, with the pointer on the screen.
    void MovePointer(Point point);
    void Press(host_event::Button button = host_event::Button::left);
    void Release(host_event::Button button = host_event::Button::left);
    void Click(Point point, host_event::Button button = host_event::Button::left);
    void DoubleClick(Point point);
    void Drag(Point from, Point to); // Press, move, release.
    void Wheel(int notches);
    void KeyDown(uint32_t key);
    void KeyUp(uint32_t key);
    void Key(uint32_t key);                                    // Down and up.
    void Chord(std::vector<uint32_t> modifiers, uint32_t key); // {VK_CONTROL}, 'C'
    void Type(std::string_view text);
    void SwitchAway(); // To another program,
    void SwitchBack(); // and back.
    // Things from another program are dragged over and dropped. Answers what became of them.
    uint32_t DropFrom(Point point, const DataObject& data,
                      uint32_t allowed = DROPEFFECT_COPY | DROPEFFECT_MOVE);

    // ---- Time and work.
    void AdvanceClock(int milliseconds); // Runs this thread's timers as they come due.
    void RunUntilIdle();                 // Dispatches until this thread has nothing to do.
    void Then(std::function<void()> step);
    size_t WaitingSteps(); // Those that no loop has come to yet.
    // A window thread that waits longer than this (in real seconds) ends the test with a message.
    void SetPatience(int seconds);

    // ---- What can be seen.
    uint32_t Pixel(WindowHandle window, Point point); // From the window's corner: 0xAARRGGBB.
    // The same, but the point counts the pixels of a dense screen.
    uint32_t DensePixel(WindowHandle window, Point point);
    // All visible windows as they lie on the screen, as a PNG file for a person to look at.
    bool SavePicture(const std::string& path, WindowHandle window = 0);
    bool IsShown(WindowHandle window);
    CursorShape cursor();
    struct Caret {
        WindowHandle window = 0; // The top-level one, and the place from its corner.
        Rect place;
        bool visible = false;
    };
    Caret caret();

    void Watch(WindowHandle window); // Remembers the messages that a window receives.
    std::vector<Message> TakeMessages(WindowHandle window);

    struct Opened {
        std::string target;
        std::vector<std::string> arguments;
    };
    std::vector<Opened> opened; // Files, links and programs; none is really opened.
    struct MessageBox {
        std::string text;
        std::string caption;
        uint32_t flags = 0;
    };
    std::vector<MessageBox> message_boxes;
    // The buttons that are pressed, each once its box stands and the windows have nothing left to
    // do. A box without one is ended by a step, like any dialog.
    std::deque<int> message_box_answers;
    int beeps = 0;
    int copies = 0;                 // How often something went onto the clipboard.
    std::vector<Rect> more_screens; // Beside the main one.

    // ---- The host itself.
    explicit MemoryHost(Size screen) : screen_(screen) {}
    ~MemoryHost() override;
    void Create(WindowHandle window, const HostWindow& creation) override;
    void Destroy(WindowHandle window) override;
    void Show(WindowHandle window, bool show, bool activate) override;
    void Minimize(WindowHandle window) override;
    void Place(WindowHandle window, const Rect& place, bool maximized) override;
    void SetTitle(WindowHandle window, const std::string& title) override;
    void SetShape(WindowHandle window, const Region* shape) override;
    void Raise(WindowHandle window) override;
    void Activate(WindowHandle window) override;
    void SetCursor(CursorShape shape) override;
    void SetPointer(Point point) override;
    void Grab(WindowHandle popup, bool grab) override;
    void Present(WindowHandle window, const Rect& changed) override;
    void SetCaret(WindowHandle window, const Rect& caret, bool visible) override;
    std::vector<Rect> Screens(bool work_area) override;
    void SetClipboard(std::shared_ptr<const DataObject> data) override;
    std::vector<ClipboardFormat> ClipboardFormats() override;
    void GetClipboard(ClipboardFormat format,
                      std::function<void(std::optional<std::string>)> done) override;
    void Drag(WindowHandle source, std::shared_ptr<const DataObject> data, uint32_t allowed,
              std::function<void(uint32_t effect)> done) override;
    bool Open(const std::string& target, const std::vector<std::string>& arguments) override;
    std::optional<int> AnswerMessageBox(const std::string& text, const std::string& caption,
                                        uint32_t flags) override;
    void Beep() override;
    uint64_t Now() override;
    bool Idle() override;
    int WaitTime(int milliseconds) override;
    void Received(WindowHandle window, uint32_t message, WParam wparam, LParam lparam) override;

private:
    struct Shown {
        HostWindow window;
        Region shape;
        bool has_shape = false;
        bool visible = false;
    };

    struct Step {
        std::thread::id thread;
        std::function<void()> run;
    };
    struct OutgoingDrag {
        std::shared_ptr<const DataObject> data;
        uint32_t allowed = 0;
        std::function<void(uint32_t effect)> done;
    };

    WindowHandle WindowAt(Point point);
    void SendButton(host_event::Button button, bool pressed);
    bool RunStep();
    void SayWhatIsOpen(); // For a person who wonders why a test hangs.
    void DrawWindow(WindowHandle window, Point origin, Size size, std::vector<uint32_t>& pixels);

    std::mutex mutex_;
    Size screen_;
    std::map<WindowHandle, Shown> windows_;
    std::vector<WindowHandle> order_; // The frontmost first.
    WindowHandle pressed_ = 0;        // Saw the newest press, which was not released yet.
    WindowHandle grabbed_ = 0;        // A popup that gets the presses outside all windows.
    CursorShape cursor_ = CursorShape::arrow;
    uint64_t now_ = 1000;
    int patience_ = 60;
    std::deque<Step> steps_;
    std::optional<OutgoingDrag> drag_;
    Caret caret_;
    std::map<WindowHandle, std::vector<Message>> watched_;
    std::shared_ptr<const DataObject> clipboard_;
};

} // namespace platform

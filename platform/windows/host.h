// What the window layer needs of a display. There are two: the desktop (desktop.h) and one in
// memory for tests (memory_host.h).
//
// The layer calls a host from any thread, never while it holds a lock of its own that an event
// needs. A host reports what happens by the functions at the end of this file; they only store and
// wake, so the thread that runs the display never waits for the program.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "platform/draw/region.h"
#include "platform/draw/surface.h"
#include "platform/windows/data_object.h"
#include "platform/windows/window.h"

namespace platform {

struct HostWindow {
    enum Kind { normal, popup, tool } kind = normal;
    WindowHandle owner = 0; // The window that it stays above.
    Rect place;
    bool sizable = false;
    std::string title;
    std::shared_ptr<Surface> surface; // The window's pixels, which stay the same object.
};

class Host {
public:
    virtual ~Host() = default;

    virtual void Create(WindowHandle window, const HostWindow& creation) = 0;
    virtual void Destroy(WindowHandle window) = 0;
    virtual void Show(WindowHandle window, bool show, bool activate) = 0;
    virtual void Minimize(WindowHandle window) = 0; // Until it is shown again.
    // The place of a maximised window is the work area; a desktop may choose another and report it.
    virtual void Place(WindowHandle window, const Rect& place, bool maximized) = 0;
    // The program goes by this place from now on, which the host has reported.
    virtual void PlaceTaken(WindowHandle, const Rect& /*place*/) {}
    virtual void SetTitle(WindowHandle window, const std::string& title) = 0;
    virtual void SetShape(WindowHandle window, const Region* shape) = 0;
    virtual void SetIcon(WindowHandle, const std::vector<IconHandle>& /*sizes*/) {}
    // How small and how large the person may make a window.
    virtual void SetLimits(WindowHandle, Size /*smallest*/, Size /*largest*/) {}
    virtual void SetTopmost(WindowHandle, bool /*topmost*/) {}
    virtual void Raise(WindowHandle window) = 0;
    virtual void Activate(WindowHandle window) = 0;
    virtual void SetCursor(CursorShape shape) = 0;
    virtual void SetPointer(Point point) = 0;
    virtual void Grab(WindowHandle popup, bool grab) = 0;
    // Shows a changed part of the surface soon, together with other changes.
    virtual void Present(WindowHandle window, const Rect& changed) = 0;

    // Hands moving (edge 0) or sizing (WMSZ_ edge) with the mouse over to the desktop. False when
    // the desktop does not offer that; the layer then follows the mouse itself.
    virtual bool StartMoveSize(WindowHandle, uint32_t /*edge*/) { return false; }
    // Whether it then also gives a maximised window its own size back. Else the layer does before.
    virtual bool PullsMaximizedLoose() { return false; }

    // Where text is being typed: input methods show their choices there. A visible caret blinks;
    // the host draws it over the window's pixels. Without a window no text is wanted.
    virtual void SetCaret(WindowHandle window, const Rect& caret, bool visible) = 0;
    // What an input method was making up is text by now, or given up. It starts anew.
    virtual void EndComposition() {}

    virtual std::vector<Rect> Screens(bool work_area) = 0; // The main one first.

    // The clipboard, and dragging out of a window. Both may take long: `done` is called from any
    // thread. Other programs' formats come by their names.
    virtual void SetClipboard(std::shared_ptr<const DataObject> data) = 0;
    virtual std::vector<ClipboardFormat> ClipboardFormats() = 0;
    virtual void GetClipboard(ClipboardFormat format,
                              std::function<void(std::optional<std::string>)> done) = 0;
    virtual void Drag(WindowHandle source, std::shared_ptr<const DataObject> data, uint32_t allowed,
                      std::function<void(uint32_t effect)> done) = 0;

    // Opens a file, folder or link with the program that the user chose for it, or starts a program
    // with arguments. False when there is none.
    virtual bool Open(const std::string& target, const std::vector<std::string>& arguments) = 0;
    // What a message box answers without being shown; nothing shows it.
    virtual std::optional<int> AnswerMessageBox(const std::string& /*text*/,
                                                const std::string& /*caption*/,
                                                uint32_t /*flags*/) {
        return {};
    }
    virtual void Beep() {}

    // Milliseconds of the clock that timers run by.
    virtual uint64_t Now() = 0;
    // Called by a thread that is about to wait for a message. True when something was done and it
    // should look again.
    virtual bool Idle() { return false; }
    // How long such a thread may really wait when `milliseconds` of the clock are left until its
    // next timer (-1: none); -1 is for ever.
    virtual int WaitTime(int milliseconds) { return milliseconds; }
    // Called with every message that a window receives, when `watches_messages` is set.
    virtual void Received(WindowHandle, uint32_t, WParam, LParam) {}
    bool watches_messages = false;
};

// The host of this process, which must be set before the first window is made. Without one there is
// a memory host that nobody looks at.
Host& GetHost();
void SetHost(std::shared_ptr<Host> host);

// ---- What a host reports. Points are on the screen, in the program's pixels.

namespace host_event {

enum class Button { left, right, middle };

void PointerMoved(WindowHandle window, Point point);
// The pointer is over none of the program's windows any more.
void PointerLeft(Point point);
void ButtonChanged(WindowHandle window, Point point, Button button, bool pressed);
void Wheel(WindowHandle window, Point point, int turn);
// `text` is what the key types, if anything.
void Key(uint32_t key, bool pressed, bool repeated, const std::string& text);
// These modifiers hold now. To be told before every event that says so: the desktop keeps some
// releases to itself, and keyboards on the screen send modifiers without a key.
void ModifiersHold(bool shift, bool control, bool alt);
void Text(const std::string& text);                     // From an input method.
void Composing(const std::string& text, size_t cursor); // Empty at its end.
void LanguageChanged(uint16_t language);

void CloseRequested(WindowHandle window);
void Activated(WindowHandle window); // 0: another program is in front.
// By the desktop or the user.
void Placed(WindowHandle window, const Rect& place, bool maximized);
void Minimized(WindowHandle window, bool minimized);
void MoveSizeEnded(WindowHandle window);
void ScreensChanged();
// Whether the program may end without a question. Until a person has decided, what would be lost is
// kept. `answer` is called once, on any thread.
void AskToEnd(std::function<void(bool may_end)> answer);
// The program is to close as by its close button, and may soon be ended without.
void EndRequested();
// Nobody has answered. As soon as the windows have kept what would be lost, `end` ends the process,
// on the thread of the last one.
void EndUnanswered(std::function<void()> end);
// The display is gone: all windows are asked to end, and nobody will answer a question.
void DisplayLost();

// A drag over a window. The answer is the newest that the program has given.
uint32_t DragMoved(WindowHandle window, Point point, uint32_t keys, uint32_t allowed,
                   const std::shared_ptr<const DataObject>& data);
void DragLeft(WindowHandle window);
uint32_t Dropped(WindowHandle window, Point point, uint32_t keys, uint32_t allowed,
                 const std::shared_ptr<const DataObject>& data);

} // namespace host_event

} // namespace platform

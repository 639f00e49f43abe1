// What all controls have in common. A control is an object that answers the messages of one window;
// its class makes it together with the window, and it lives until the window's last message.
//
// A control draws only in WM_PAINT, so a procedure in front of it that handles WM_PAINT replaces
// its whole look. Whatever it tells its parent may end in its own destruction: the object is still
// there afterwards, its window perhaps not.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <utility>

#include "platform/windows/accessible.h"
#include "platform/windows/windows.h"

namespace platform {

class Control {
public:
    explicit Control(WindowHandle window) : window_(window) {}
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    // A control answers its own messages and leaves the rest to this one, which calls the hooks.
    virtual LResult Handle(uint32_t message, WParam wparam, LParam lparam);

protected:
    // Paints all of the client area; nothing erases it before.
    virtual void Paint(DeviceContext&) {}
    // After the window has taken over the change.
    virtual void FontChanged() {}
    virtual void TextChanged() { Redraw(); }
    virtual void EnableChanged() { Redraw(); }
    virtual void FocusChanged(bool /*has_focus*/) {}
    // Its role, and what it shows. The name is its label by now, and may be taken away.
    virtual void Describe(Accessible&) {}

    // Takes the mouse until its button goes up or another window takes it, which ends in Released.
    // With `repeat`, Repeat is called after a pause and then steadily, as with a key held down.
    void HoldMouse(bool repeat);
    virtual void Repeat() {}
    virtual void Released() {}

    WindowHandle window() const { return window_; }
    WindowHandle parent() const { return GetParent(window_); }
    uint32_t style() const { return GetWindowStyle(window_); }
    bool Has(uint32_t style_bits) const { return (style() & style_bits) == style_bits; }
    bool HasFocus() const { return GetFocus() == window_; }
    bool IsEnabled() const { return !(style() & WS_DISABLED); }
    Rect client() const { return GetClientRect(window_); }
    FontHandle font() const { return GetWindowFont(window_); }
    int LineHeight() const;

    LResult Default(uint32_t message, WParam wparam, LParam lparam) const {
        return DefWindowProc(window_, message, wparam, lparam);
    }
    // How many lines a turn of the wheel goes down, by WM_MOUSEWHEEL.
    static int WheelLines(WParam wparam);
    // What a list adds to its description for an item in sight.
    void AddItem(Accessible& list, std::string name, const Rect& place, bool selected,
                 bool focused) const;
    void Redraw() const { InvalidateRect(window_); }
    void Redraw(const Rect& part) const { InvalidateRect(window_, &part); }

    // WM_COMMAND with a notice, as the older controls tell what happened.
    LResult Command(int notice) const;
    // WM_NOTIFY; fills in the record's first fields.
    template <typename Record>
    LResult Notify(uint32_t code, Record&& record) const {
        record.window = window_;
        record.id = GetDlgCtrlID(window_);
        record.code = code;
        return SendMessage(parent(), WM_NOTIFY, record.id, AsLParam(&record));
    }
    LResult Notify(uint32_t code) const { return Notify(code, NotifyHeader()); }

    // The parent's answer to one of the WM_CTLCOLOR questions.
    BrushHandle AskColours(uint32_t message, DeviceContext& context) const;

private:
    void CompleteDescription(Accessible& object);

    WindowHandle window_;
    bool holds_mouse_ = false;
};

// Notices of WM_NOTIFY that several controls send.
using CommonNotice = uint32_t;
constexpr CommonNotice NM_DBLCLK = static_cast<uint32_t>(-3);
constexpr CommonNotice NM_CUSTOMDRAW = static_cast<uint32_t>(-12); // CustomDraw
constexpr CommonNotice NM_RELEASEDCAPTURE = static_cast<uint32_t>(-16);

// NM_CUSTOMDRAW: a parent takes part in the drawing. It is asked about the whole control first, and
// about each item when it wants to be.
using DrawStage = uint32_t;
constexpr DrawStage CDDS_PREPAINT = 1;
constexpr DrawStage CDDS_ITEM = 0x10000;
constexpr DrawStage CDDS_ITEMPREPAINT = CDDS_ITEM | CDDS_PREPAINT;

using DrawAnswer = uint32_t;
constexpr DrawAnswer CDRF_DODEFAULT = 0;
constexpr DrawAnswer CDRF_SKIPDEFAULT = 4; // The parent has drawn it.
constexpr DrawAnswer CDRF_NOTIFYITEMDRAW = 0x20;

using ItemDrawState = uint32_t;
constexpr ItemDrawState CDIS_SELECTED = 0x01; // Of a header: pressed.
constexpr ItemDrawState CDIS_FOCUS = 0x10;
constexpr ItemDrawState CDIS_HOT = 0x40;

struct CustomDraw : NotifyHeader {
    uint32_t stage = CDDS_PREPAINT;
    DeviceContext* context = nullptr;
    Rect rect;
    uintptr_t item = 0; // Its position; in a tree its handle.
    uint32_t state = 0; // ItemDrawState
    LParam data = 0;
    Colour text_colour = 0; // May be changed.
    Colour background = 0;
};

// Images are shared: a control keeps the list for as long as it shows it. In messages a pointer to
// such a handle travels.
using ImageListHandle = std::shared_ptr<const ImageList>;

// Overlay pictures stand in the state of list and tree items, four bits from here on.
constexpr uint32_t IndexToOverlayMask(int overlay) {
    return static_cast<uint32_t>(overlay) << 8;
}
constexpr int OverlayOf(uint32_t state) {
    return static_cast<int>(state >> 8 & 15);
}

// Registers the class of a control.
template <typename T>
void RegisterControl(std::string_view name, CursorShape cursor = CursorShape::arrow) {
    RegisterClass({.name = std::string(name),
                   .make_procedure = [](WindowHandle window) -> WindowProcedure {
                       return [control = std::make_shared<T>(window)](
                                  WindowHandle, uint32_t message, WParam wparam, LParam lparam) {
                           return control->Handle(message, wparam, lparam);
                       };
                   },
                   .cursor = cursor});
}

} // namespace platform

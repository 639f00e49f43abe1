// Whoever can be given commands: windows, documents, the application. A command goes from one to
// the next until somebody handles it; each says by OnCmdMsg who is asked after itself.
#pragma once

#include <optional>

#include "platform/classes/message_map.h"
#include "platform/classes/object.h"

namespace platform {

// A command or a notice on its way.
struct CommandMessage {
    MessageKind kind = MessageKind::command;
    uint32_t id = 0;
    uint32_t notice = 0;
    CCmdUI* state = nullptr;
    NotifyHeader* header = nullptr;
    LResult* result = nullptr;
    bool only_ask = false; // Whether there is a handler; it is not called.
};

class CCmdTarget : public CObject {
public:
    // True when it was handled.
    virtual bool OnCmdMsg(const CommandMessage& command);

protected:
    virtual const MessageMap& GetMessageMap() const;
};

// Where a command shows: a menu item, a control, a part of the status bar. Update handlers say
// through it whether the command can be given and what it looks like.
class CCmdUI {
public:
    explicit CCmdUI(uint32_t command) : id(command) {}
    virtual ~CCmdUI() = default;

    const uint32_t id;
    // Of a menu item, for handlers that change the menu; its items are then updated from
    // `position`.
    MenuHandle menu = 0;
    int position = 0;

    virtual void Enable(bool on = true) { (void)on; }
    virtual void SetCheck(int check = 1) { (void)check; } // 0 off, 1 on, 2 neither.
    virtual void SetRadio(bool on = true) { SetCheck(on); }
    virtual void SetText(std::string_view text) { (void)text; }

    // Asks the target's handlers. A command that nobody updates is enabled by whether anybody
    // handles it, when `disable` is set.
    bool DoUpdate(CCmdTarget& target, bool disable);
};

// An item of a menu.
class CMenuItemUI : public CCmdUI {
public:
    CMenuItemUI(MenuHandle in_menu, int at, uint32_t command);
    void Enable(bool on) override;
    void SetCheck(int check) override;
    void SetText(std::string_view text) override;
};

// A control that gives a command.
class CControlUI : public CCmdUI {
public:
    CControlUI(WindowHandle control, uint32_t command) : CCmdUI(command), control_(control) {}
    void Enable(bool on) override;
    void SetCheck(int check) override;
    void SetText(std::string_view text) override;

private:
    WindowHandle control_;
};

// Whether a command can be given at this moment.
bool IsCommandEnabled(CCmdTarget& target, uint32_t id);

} // namespace platform

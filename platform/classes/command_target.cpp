#include "platform/classes/command_target.h"

#include "platform/controls/controls.h"

namespace platform {
namespace {

const MessageEntry* FindEntry(const MessageMap& map, const CommandMessage& command) {
    for (const MessageMap* at = &map; at; at = at->base)
        for (const MessageEntry& entry : at->entries)
            if (entry.Fits(command.kind, command.notice, command.id))
                return &entry;
    return nullptr;
}

class EnabledTest : public CCmdUI {
public:
    using CCmdUI::CCmdUI;
    void Enable(bool on) override { enabled = on; }
    bool enabled = true;
};

} // namespace

const MessageMap& CCmdTarget::GetMessageMap() const {
    static constexpr MessageMap map;
    return map;
}

bool CCmdTarget::OnCmdMsg(const CommandMessage& command) {
    const MessageEntry* entry = FindEntry(GetMessageMap(), command);
    if (!entry || command.only_ask)
        return entry != nullptr;
    LResult unused = 0;
    return entry->call(*this, {.id = command.id, .state = command.state, .notice = command.header},
                       command.result ? *command.result : unused);
}

bool CCmdUI::DoUpdate(CCmdTarget& target, bool disable) {
    const bool updated = target.OnCmdMsg({.kind = MessageKind::update, .id = id, .state = this});
    if (!updated && disable)
        Enable(target.OnCmdMsg({.id = id, .only_ask = true}));
    return updated;
}

CMenuItemUI::CMenuItemUI(MenuHandle in_menu, int at, uint32_t command) : CCmdUI(command) {
    menu = in_menu;
    position = at;
}

void CMenuItemUI::Enable(bool on) {
    EnableMenuItem(menu, static_cast<uint32_t>(position), MF_BYPOSITION | (on ? 0 : MF_GRAYED));
}

void CMenuItemUI::SetCheck(int check) {
    CheckMenuItem(menu, static_cast<uint32_t>(position), MF_BYPOSITION | (check ? MF_CHECKED : 0));
}

void CMenuItemUI::SetText(std::string_view text) {
    const auto item = static_cast<uint32_t>(position);
    if (const auto entry = GetMenuItemInfo(menu, item, MF_BYPOSITION))
        ModifyMenu(menu, item, MF_BYPOSITION | entry->state, entry->id, text, entry->data);
}

void CControlUI::Enable(bool on) {
    EnableWindow(control_, on);
}

void CControlUI::SetCheck(int check) {
    if (SendMessage(control_, WM_GETDLGCODE) & DLGC_BUTTON &&
        SendMessage(control_, BM_GETCHECK) != check)
        SendMessage(control_, BM_SETCHECK, static_cast<WParam>(check));
}

void CControlUI::SetText(std::string_view text) {
    if (GetWindowText(control_) != text)
        SetWindowText(control_, text);
}

bool IsCommandEnabled(CCmdTarget& target, uint32_t id) {
    EnabledTest test(id);
    test.DoUpdate(target, false);
    return test.enabled;
}

} // namespace platform

#include "albumist/toolkit/dialog_bar.h"

#include "platform/classes/frame_window.h"
#include "platform/controls/tool_tip.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

VQK_DialogBar::~VQK_DialogBar() {
    DestroyNow();
}

const MessageMap& VQK_DialogBar::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnNotify<&VQK_DialogBar::OnToolTipText>(TTN_NEEDTEXT, 0, UINT32_MAX),
    };
    static const MessageMap map = {entries, &VQK_ChildWindow::GetMessageMap()};
    return map;
}

void VQK_DialogBar::AttachToRoot(VQK_Root& root, const VQK_FrameIds* frame_ids) {
    BuildEmbedded(root, frame_ids);
}

bool VQK_DialogBar::Create(WindowHandle parent, unsigned template_id, uint32_t style,
                           uintptr_t id) {
    if (!CDialogBar::Create(parent, template_id, style, id))
        return false;
    Join(window());
    EnableToolTips();
    return true;
}

void VQK_DialogBar::SetDefaultSize(Size size) {
    size_ = size;
    if (frame())
        frame()->RecalcLayout();
}

bool VQK_DialogBar::OnToolTipText(NotifyHeader& notice) {
    auto& tip = static_cast<ToolTipText&>(notice);
    const auto id = static_cast<unsigned>(tip.flags & TTF_IDISHWND ? GetDlgCtrlID(tip.id) : 0);
    const std::optional<std::string> text = id ? LoadString(id) : std::nullopt;
    // The text of a command is its line for the status bar, and then its tip.
    if (text)
        tip.text = text->substr(text->find('\n') + 1);
    return text.has_value();
}

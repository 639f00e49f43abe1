#include "albumist/toolkit/controls/rich_edit.h"

#include "albumist/toolkit/scene/child_window.h"
#include "albumist/toolkit/scene/root.h"
#include "albumist/toolkit/scene/scene.h"

using namespace platform;

const MessageMap& VQK_RichEditCtrl::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_WINDOWPOSCHANGED, &VQK_RichEditCtrl::OnWindowPosChanged>(),
        OnMessage<WM_DESTROY, &VQK_RichEditCtrl::OnDestroy>(),
        OnMessage<WM_SYSCOMMAND, &VQK_RichEditCtrl::OnSysCommand>(),
    };
    static const MessageMap map = {entries, &CRichEditCtrl::GetMessageMap()};
    return map;
}

bool VQK_RichEditCtrl::Create(uint32_t style, const Rect& place, WindowHandle parent,
                              uintptr_t id) {
    if (!CRichEditCtrl::Create(style, place, parent, id))
        return false;
    PreSubclassWindow();
    return true;
}

// The scene asks at once, before a window that is being subclassed has messages brought to its map.
void VQK_RichEditCtrl::PreSubclassWindow() {
    AddProcedure(window(), [](WindowHandle own, uint32_t message, WParam wparam, LParam lparam) {
        const auto* edit = dynamic_cast<VQK_RichEditCtrl*>(FromHandle(own));
        if (message == VQK_clip_request && edit)
            edit->CarveOutput(*FromLParam<Region>(lparam));
        return CallNextProcedure(own, message, wparam, lparam);
    });
    carves_ = true;
    RefreshPlacement();
}

void VQK_RichEditCtrl::CarveOutput(Region& area) const {
    if (carves_ && IsWindowVisible(window()))
        area.Subtract(GetWindowRect(window()));
}

void VQK_RichEditCtrl::RefreshPlacement() {
    if (!carves_ || IsIconic(GetAncestor(window(), Ancestor::root)))
        return;
    GetRoot().UpdateOutputArea();
    // Until now the scene may have been drawn over it.
    RedrawWindow(window(), nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME);
}

void VQK_RichEditCtrl::OnWindowPosChanged() {
    Default();
    RefreshPlacement();
}

void VQK_RichEditCtrl::OnDestroy() {
    // A root that is ending has no area to get back.
    if (std::exchange(carves_, false))
        if (VQK_Root* root = VQK_FindAround<VQK_Root>(window()))
            root->UpdateOutputArea();
    Default();
}

void VQK_RichEditCtrl::OnSysCommand(uint32_t command, LParam) {
    if (!VQK_ShowNoKeyMenu(command))
        Default();
}

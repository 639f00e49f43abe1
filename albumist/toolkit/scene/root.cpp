#include "albumist/toolkit/scene/root.h"

#include "albumist/toolkit/scene/scene.h"

using namespace platform;

VQK_Root::~VQK_Root() {
    if (owns_scene_)
        scene_->SetTop(nullptr);
}

void VQK_Root::CreateDisplay(WindowHandle window) {
    if (owns_scene_)
        scene_->SetTop(nullptr); // Of the window that this object had before.
    scene_ = std::make_shared<VQK_Scene>(window);
    owns_scene_ = true;
    Build(*this);
    Show(255);
    scene_->SetTop(GetNode());
}

CWnd* VQK_Root::GetWindow() const {
    return scene_ ? CWnd::FromHandle(scene_->window()) : nullptr;
}

void VQK_Root::LockRedraw() {
    if (scene_)
        scene_->Lock();
}

void VQK_Root::UnlockRedraw() {
    if (scene_)
        scene_->Unlock();
}

void VQK_Root::Expose(const Rect* rect, DeviceContext* target) {
    if (scene_)
        scene_->Expose(rect, target);
}

void VQK_Root::UpdateOutputArea() {
    if (scene_)
        scene_->UpdateOutputArea();
}

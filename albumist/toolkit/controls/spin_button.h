// The two arrows beside a number field. The plain up-down control underneath keeps the value, its
// buddy and the repetition, and tells the parent.
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

class VQK_SpinButtonCtrl : public VQK_ChildWindow<platform::CSpinButtonCtrl> {
public:
    static constexpr int left_gap = 2; // From the window's edge to the arrows.

    // Before the window is subclassed.
    void Init(VQK_Root& root, const VQK_StateIds& up_ids = skins::spin_up_pictures,
              const VQK_StateIds& down_ids = skins::spin_down_pictures);

    const VQK_StateImageSet& up_arrow() const { return *up_; }
    const VQK_StateImageSet& down_arrow() const { return *down_; }

protected:
    void PreSubclassWindow() override { Join(window()); }
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnMouseMove(uint32_t keys, platform::Point point);
    void OnLButtonDown(uint32_t keys, platform::Point point);
    void OnCaptureChanged();
    void OnMouseLeave() { Light(nullptr); }

    VQK_StateImageSet* ArrowAt(platform::Point in_client);
    void Light(const VQK_StateImageSet* under_mouse);

    std::optional<VQK_StateImageSet> up_;
    std::optional<VQK_StateImageSet> down_;
    const VQK_StateImageSet* pressed_ = nullptr;
};

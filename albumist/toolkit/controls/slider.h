// A slider. The plain track bar underneath keeps the position, takes the keys and tells the parent.
// A dragged thumb slides smoothly with the mouse, and snaps to its step when it is let go.
#pragma once

#include "albumist/skins/skins.h"
#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

class VQK_SliderCtrl : public VQK_ChildWindow<platform::CSliderCtrl> {
public:
    // Before the window is subclassed. The standard pictures are those of an upright slider.
    void Init(VQK_Root& root, const VQK_StateIds& thumb_ids = skins::slider_thumb_pictures,
              const VQK_FrameIds& channel_ids = skins::slider_channel_frame);

    const VQK_StateImageSet& thumb() const { return *thumb_; }
    const VQK_FrameSkin& channel() const { return *channel_; }

protected:
    void PreSubclassWindow() override { Join(window()); }
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    platform::LResult OnChange();
    void OnPaintRequest();
    void OnMouseMove();
    void OnLButtonDown(uint32_t keys, platform::Point point);
    void OnCaptureChanged();

    bool IsVertical() const;
    platform::Rect ChannelRect() const;
    platform::Rect ThumbUnder(platform::Point mouse) const;
    platform::Rect ToParent(const platform::Rect& rect) const;
    void UpdateThumb();

    std::optional<VQK_StateImageSet> thumb_;
    std::optional<VQK_FrameSkin> channel_;
    bool has_disabled_thumb_ = false; // The standard one has no such picture.
    bool dragging_ = false;
    bool moved_ = false; // Since the drag began.
};

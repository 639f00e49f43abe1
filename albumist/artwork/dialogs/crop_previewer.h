// A small window with a photo on which a person draws and adjusts a crop frame of any shape. It is
// as large as the photo is when fitted into the window's first size. The frame outlives a change of
// the photo, and moves inside the new one.
#pragma once

#include "albumist/photoedit/cropper/cropper.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/look/picture_loader.h"
#include "albumist/toolkit/scene/child_window.h"

// What the parent is told by WM_NOTIFY.
constexpr uint32_t PAR_CROP_CHANGED = 2024;
constexpr uint32_t PAR_PREVIEW_RESIZED = 2025; // Its window is the parent's to place.

class PAR_CropPreViewer : public VQK_ChildWindow<platform::CWnd> {
public:
    bool Create(VQK_Root& root, platform::Size fitting_area, platform::WindowHandle parent,
                uintptr_t id);

    // The image worker reads it; until then, and if that fails, the mouse does nothing.
    void SetPhoto(const std::string& path, double width_mm, double height_mm);
    void ClearPhoto(); // An empty box of the first size is left.

    platform::Size GetPreviewSize() const { return preview_size_; }
    // In millimetres from the photo's centre, y upwards. Empty until a frame is drawn.
    UT_Rect GetCropRect() const { return crop_.value_or(UT_Rect()); }

protected:
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    using Point = platform::Point;

    void Resize(platform::Size size);
    void FitToArea();
    void ShowPhoto(bool shown);
    void OnPicture(const RC_Ptr<VWDC_Image>& picture);
    void SetCropRect(const std::optional<UT_Rect>& crop);
    void ClampCrop();
    void OnCropChanged();
    void Notify(uint32_t code) const;

    void OnLButtonDown(uint32_t keys, Point point);
    void OnMouseMove(uint32_t keys, Point point);
    void OnLButtonUp(uint32_t keys, Point point);
    void OnMouseLeave();
    void OnCaptureChanged();
    bool OnSetCursor();
    void OnRightButton() {}

    std::optional<AB_PhotoCropper> cropper_;
    VWDX_Node empty_box_;
    VWDX_Node scene_; // Both, in client coordinates.
    VQK_PictureLoader loader_;
    platform::Size fitting_area_;
    platform::Size preview_size_;
    bool photo_shown_ = false;
    UT_Rect limits_;
    std::optional<UT_Rect> crop_;
    UT_Rect reported_crop_;
};

// Gives a previewer its own size in a layout.
class CL_CropPreviewerLayout : public CL_Control {
public:
    explicit CL_CropPreviewerLayout(const PAR_CropPreViewer& previewer)
        : CL_Control(previewer.window()), previewer_(previewer) {}

    platform::Size Measure() override { return measured_ = previewer_.GetPreviewSize(); }
    platform::Size Arrange(platform::Size) override { return arranged_ = Measure(); }

private:
    const PAR_CropPreViewer& previewer_;
};

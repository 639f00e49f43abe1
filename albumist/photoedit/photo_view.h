// The photo editor's view of one photo. It changes nothing itself: a command or a finished drag
// goes to the album, and the album's update comes back and is shown.
#pragma once

#include "albumist/photoedit/cropper/cropper.h"
#include "albumist/photoedit/display_image.h"
#include "albumist/toolkit/view.h"

class AB_AlbumDoc;
class PV_Frame;
struct PV_Adjustment;

class AB_PhotoView : public VQK_View {
public:
    static constexpr std::string_view class_name = "AB_PhotoView";
    const platform::RuntimeClass& GetRuntimeClass() const override;

    void SetPhoto(const ici::Value& photo);
    void OnInitialUpdate() override;
    void OnUpdate(platform::CView*, platform::LParam, platform::CObject*) override;
    bool OnScroll(uint32_t code, int position, bool do_scroll) override;
    void RequestDisplayImage();
    bool IsClosing() const { return closing_; } // The photo cannot be shown any longer.

    // While a slider moves, the photo follows as fast as its pictures come. When it rests, all that
    // becomes one step of undo.
    double GetAdjustment(const PV_Adjustment& adjustment) const;
    void Adjust(const PV_Adjustment& adjustment, int position);
    void FinishAdjusting();

    std::string CommandPrompt(uint32_t command) const; // Empty where the usual one is right.
    std::string ToolStatusText() const; // What to do now, or what the last command has done.
    bool PutToolDown();                 // And what it drags. False when there was none in hand.
    bool ShowToolCursor() const;        // False while no tool waits for a click.
    const PV_Viewport& viewport() const { return viewport_; }
    const PV_DisplayImage& image() const { return image_; }

protected:
    Steps GetSteps(VQK_Axis axis) const override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    enum class Tool { none, zoom_in, crop };

    AB_AlbumDoc& document() const;
    PV_Frame& frame() const;

    // ---- Showing (photo_view.cpp)
    bool IsPhotoInAlbum() const;
    bool IsPhotoGrey() const;
    bool ReadPhotoInfo(); // True when the photo has a new image.
    void FitNewPhoto();
    void FitPhoto(UT_Point centre);
    void ReadCrop(const ici::Value& info);
    void FitFrame(platform::Size room, UT_Point centre);
    void ZoomTo(double zoom, UT_Point centre);
    void RePlace(UT_Point centre);
    void UpdateScrollBars();
    void ShowPixels();
    void ShowPlacement();
    void OnDisplayImageReady(const std::optional<std::string>& error);
    void OnRenderFailed(const std::string& error);
    void CloseWithWarning(unsigned text, const std::string& insert = {});
    void OnSize(uint32_t kind, int width, int height);
    void OnDestroy();

    // ---- Colour and light (photo_view_adjust.cpp)
    void ShowAdjustment();

    // ---- Commands (photo_view_commands.cpp)
    void SetTool(Tool tool);
    void Tell(std::string what_was_done);
    void OnPhotoCommand(uint32_t command);
    void OnUpdatePhotoCommand(platform::CCmdUI& state);
    bool CanDo(uint32_t command) const;
    void SwitchCorrection();
    void SpreadAdjustments(bool whole_album);
    void OnContextMenu(platform::WindowHandle, Point on_screen);

    // ---- The mouse (photo_view_mouse.cpp)
    void SetCropBounds(const UT_Rect& crop);
    void OnLButtonDown(uint32_t keys, Point point);
    void OnMouseMove(uint32_t keys, Point point);
    void OnMouseLeave();
    void OnLButtonUp(uint32_t keys, Point point);
    void OnCaptureChanged();
    void OnTimer(uintptr_t id);
    bool OnSetCursor(platform::WindowHandle under, int hit_code, uint32_t message);

    ici::Root photo_;
    int undo_index_ = 0; // The album's, when the editor opened.
    PV_Viewport viewport_;
    PV_DisplayImage image_{[this](const auto& error) { OnDisplayImageReady(error); }};
    std::optional<AB_PhotoCropper> cropper_; // From the first update on.
    const vwd_image* stand_in_ = nullptr;    // The overview that the cropper has.
    VWDX_Node border_;
    double chosen_zoom_ = 0; // The photo is smaller where the screen has no room for it.
    const PV_Adjustment* adjusting_ = nullptr; // Whose slider is moving,
    double wanted_value_ = 0;                  // where that stands,
    double value_before_ = 0;                  // and where it stood.
    Tool tool_ = Tool::none;
    std::string told_; // By the last command, until something else is done.
    bool auto_clipped_ = false;
    bool placing_ = false; // Changes of size are the view's own doing.
    bool closing_ = false;
};

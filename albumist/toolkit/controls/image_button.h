// A button that shows a picture from a file, which the image worker reads meanwhile. Its state
// pictures, a check mark say, stand beside that once they are switched on.
#pragma once

#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/look/picture_loader.h"

class VQK_ImageButton : public VQK_Button {
public:
    void ShowImage(bool show); // The state pictures.
    void SetImageAlignment(VQK_Align horizontal, VQK_Align vertical);
    // Keeps room for a picture of these proportions that has not come yet.
    void SetPictureSize(platform::Size size);

    void LoadImageFile(const std::string& path); // An empty path hides the picture.
    void CancelLoad() { loader_.Cancel(); }
    bool IsPictureShown() const { return photo_shown_; }

    platform::Rect GetContentRect() const; // The room for the picture.
    platform::Size GetPreferredSize(platform::Size picture) const;
    std::optional<VQK_ImageLayout> GetImageLayout() const override;
    VQK_SizeHint GetSizeHint() const override;

protected:
    void SetImageState(VQK_State state) override;
    void OnPressedChanged(bool pressed) override;
    void PlaceImage(const platform::Rect& rect) override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnRightButton() {}
    void ShowPicture(const RC_Ptr<VWDC_Image>& picture); // Null hides it.

    RC_Ptr<VWDC_Image> photo_;
    VWDX_Node photo_leaf_;
    bool photo_shown_ = false;
    bool shows_state_pictures_ = false;
    mutable double first_aspect_ratio_ = 0; // Of the window, before any layout changed it.
    VQK_PictureLoader loader_;
};

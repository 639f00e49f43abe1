// Push buttons, check boxes and radio buttons. The plain button underneath still takes the mouse
// and the keys and tells the parent of clicks; the look and the check are kept here.
//
//     VQK_SkinControl<VQK_Button>(root, dialog, IDOK, GetUIFontDesc(), VQK_push_button);
#pragma once

#include <optional>

#include "albumist/skins/skins.h"
#include "albumist/toolkit/controls/enter_mark.h"
#include "albumist/toolkit/look/font.h"
#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/scene/child_window.h"
#include "platform/classes/control_objects.h"

struct VQK_ButtonLook {
    const VQK_FrameIds* frame = nullptr;
    const VQK_StateIds* pictures = nullptr;
    VQK_StateColours colours = skins::plain_colours;
    // Of the pictures; the text keeps clear of those that lie at an edge.
    VQK_Align horizontal = VQK_Align::start;
    VQK_Align vertical = VQK_Align::centre;
    VQK_SizeHint hint = {};
    // That of the frame while Enter presses the button and the mouse is elsewhere.
    VQK_State marked = VQK_NORMAL;
};
inline constexpr VQK_ButtonLook VQK_push_button = {
    .frame = &skins::push_button_frame, .colours = skins::panel_colours, .marked = VQK_CHECKED};
inline constexpr VQK_ButtonLook VQK_check_box = {.pictures = &skins::check_pictures};
inline constexpr VQK_ButtonLook VQK_radio_button = {.pictures = &skins::radio_pictures};

class VQK_Button : public VQK_ChildWindow<platform::CButton> {
public:
    // Before the window is subclassed. A button of another style than these three kinds stays
    // plain.
    void Init(VQK_Root& root, const VQK_FontDesc& font, const VQK_ButtonLook& look);
    void SetStateImages(const VQK_StateIds* ids);

    VQK_State state() const { return state_; }
    std::optional<VQK_ImageLayout> GetImageLayout() const override;

protected:
    enum Slot { text_slot, pictures_slot, photo_slot, frame_slot };

    virtual void SetImageState(VQK_State state);
    virtual void OnPressedChanged(bool /*pressed*/) {} // Of a push button.
    virtual void PlaceImage(const platform::Rect& rect);

    void PreSubclassWindow() override;
    void Relayout() override;
    const platform::MessageMap& GetMessageMap() const override;
    void OnMouseMove(uint32_t keys, platform::Point point);
    void OnLButtonDown(uint32_t keys, platform::Point point);
    void OnLButtonDblClk(uint32_t keys, platform::Point point);
    void OnLButtonUp(uint32_t keys, platform::Point point);
    void OnMouseLeave();
    void OnEnable();

    VQK_Align horizontal_ = VQK_Align::start;
    VQK_Align vertical_ = VQK_Align::centre;

private:
    enum class Kind { push, check_box, automatic_check_box, radio };
    static std::optional<Kind> KindOf(uint32_t style);

    void OnCaptureChanged();
    void OnKeyUp(uint32_t key, uint32_t count, uint32_t bits);
    void OnClick();
    platform::LResult OnGetDlgCode();
    void OnSetStyle(platform::WParam style, platform::LParam);
    platform::LResult OnGetObject(platform::WParam, platform::LParam object);
    platform::LResult OnGetCheck();
    void OnSetCheck(platform::WParam check, platform::LParam);
    platform::LResult OnTextChanged();

    void FollowMouse(platform::Point point);
    void ShowState();
    void UpdateText();
    void ChangeCheck();
    void UncheckGroup();

    std::optional<Kind> kind_; // None while it is a plain button.
    platform::FontHandle font_ = nullptr;
    VQK_StateColours colours_ = {};
    VQK_TextLeaf text_;
    std::optional<VQK_StateImageSet> pictures_;
    std::optional<VQK_FrameSkin> frame_skin_;
    VQK_State state_ = VQK_NORMAL;
    VQK_State marked_state_ = VQK_NORMAL; // Of the frame.
    VQK_EnterMark enter_mark_;
    int check_ = 0;
    bool over_ = false;
    bool pressed_ = false;
    bool notify_on_release_ = false;
};

// Whether the mouse, at a point of a control's client area, is on that control and no other window.
bool VQK_IsMouseOn(platform::WindowHandle control, platform::Point point);

// What skinned dialogs and frames have in common: the whole window is their scene. They answer the
// mouse on their own border and caption, and skin the menus that they open.
//
// A dialog that lies in another window has no decoration and leaves all this to the plain dialog.
#pragma once

#include "albumist/toolkit/decoration.h"
#include "albumist/toolkit/menu.h"
#include "albumist/toolkit/scene/root.h"
#include "platform/classes/dialog_object.h"
#include "platform/classes/frame_window.h"

template <class Base>
class VQK_TopWindow : public Base, public VQK_Root {
public:
    using Base::Base;
    // Null before the window is made, and in a dialog that lies in another window.
    const VQK_Decoration* GetDecoration() const { return decoration_.get(); }

protected:
    using Point = platform::Point;

    // Slots of the content.
    enum Slot { caption_slot, menu_bar_slot, children_slot, border_slot };

    virtual VQK_Borders GetBorders() const = 0;
    // The hit code of a point inside the border that is on no caption button, from the outer
    // corner.
    virtual int HitInside(Point point) const = 0;
    virtual void PlaceDecoration(); // For the window's present size.
    // The mouse is on the part of the frame with this code, or has left it.
    virtual void ShowMouse(int hit_code, Point on_screen);

    void Decorate(); // In WM_CREATE, once there is a display and `skin_` is as it should be.
    void SkinMenu(platform::MenuHandle menu);

    const platform::MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnNcPaint(platform::WParam region, platform::LParam);
    bool OnEraseBkgnd() { return true; }
    bool OnNcActivate(bool active);
    platform::LResult OnSetText();
    void OnSettingChange();
    void OnNcCalcSize(platform::NcCalcSizeParams& sizes);
    int OnNcHitTest(Point point);
    bool OnSetCursor() { return this->Default(); }
    void OnNcMouseMove(int hit_code, Point point);
    void OnNcMouseLeave();
    void OnNcLButtonDown(int hit_code, Point point);
    void OnNcLButtonDblClk(int hit_code, Point point);
    void OnMouseMove(uint32_t keys, Point point);
    void OnLButtonUp(uint32_t keys, Point point);
    void OnCaptureChanged();
    void OnExitSizeMove();
    void OnSysCommand(uint32_t command, platform::LParam point);
    platform::LResult OnMeasureItem(uint32_t control, platform::MeasureItem& item);
    platform::LResult OnMenuChar(uint32_t character, uint32_t flags, platform::MenuHandle menu);
    void OnUninitMenuPopup(platform::WParam menu, platform::LParam);
    void OnExitMenuLoop();

    VQK_WindowSkin skin_;

private:
    void ExposeOnScreen(const platform::Rect& rect);

    std::unique_ptr<VQK_Decoration> decoration_;
    std::optional<VQK_CaptionButton> held_;
    bool sizing_ = false;                          // Every step draws all of the window anyway.
    std::vector<std::unique_ptr<VQK_Menu>> menus_; // Those that are open, the newest last.
};

extern template class VQK_TopWindow<platform::CDialog>;
extern template class VQK_TopWindow<platform::CFrameWnd>;

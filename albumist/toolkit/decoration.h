// What a skinned top-level window has in place of the system's frame: a border, a caption with its
// buttons, and a background. All rectangles count from the window's outer corner.
#pragma once

#include "albumist/toolkit/look/frame_skin.h"
#include "albumist/toolkit/look/state_image_set.h"
#include "albumist/toolkit/look/text_leaf.h"
#include "albumist/toolkit/menu_skin.h"
#include "platform/windows/types.h"

enum VQK_CaptionButton {
    VQK_ICON,
    VQK_MINIMIZE,
    VQK_MAXIMIZE,
    VQK_RESTORE,
    VQK_CLOSE,
    VQK_caption_button_count
};

// As it stands it is the look of all of the program's windows.
struct VQK_WindowSkin {
    const VQK_FrameIds* border = &skins::window_border;
    const VQK_FrameIds* background = nullptr; // Of the client area.
    std::array<const VQK_StateIds*, VQK_caption_button_count> buttons =
        std::to_array<const VQK_StateIds*>({&skins::window_icon_pictures, &skins::minimise_pictures,
                                            &skins::maximise_pictures, &skins::restore_pictures,
                                            &skins::close_pictures});
    int corner_size = 16;                        // Twice the radius.
    VQK_FontDesc caption_font = GetUIFontDesc(); // Over the system's font of captions.
    platform::Colour active_caption_colour = skins::caption_text;
    platform::Colour inactive_caption_colour = skins::caption_text;
    VQK_MenuSkin menu = {};
    // Only frames have a menu bar.
    const VQK_FrameIds* menu_bar = &skins::menu_bar;
    const VQK_FrameIds* menu_bar_highlight = &skins::menu_bar_highlight;
};

// How much of a window is not its client area.
struct VQK_Borders {
    int border = 0;
    int caption = 0; // The heights of these two.
    int menu_bar = 0;
    int text_inset = 0; // Of the caption's text from the edges.
    bool sizable = false;

    platform::Rect ClientArea(const platform::Rect& window) const;
    platform::Rect ButtonCell(VQK_CaptionButton button, int window_width) const;
    platform::Rect CaptionBand(int window_width) const;
    // The hit code of the border at a point; HTNOWHERE outside the window, HTCLIENT further in.
    int HitBorder(const platform::Rect& window, platform::Point point) const;
};

// Gives a window round corners for its present size.
void VQK_RoundWindow(platform::WindowHandle window, int corner_size);

class VQK_Decoration {
public:
    VQK_Decoration(const VWDX_Display& display, platform::WindowHandle window,
                   const VQK_WindowSkin& skin);

    VWDX_Node& GetFront() { return front_; } // Lies over the window's controls,
    VWDX_Node& GetBack() { return back_; }   // and under them.

    void Place(const VQK_Borders& borders); // For the window's size and style.
    void UpdateCaptionText();
    void SetActive(bool active);

    std::optional<VQK_CaptionButton> ButtonAt(platform::Point point) const;
    std::optional<VQK_CaptionButton> ButtonOf(int hit_code) const;
    static int HitCodeOf(VQK_CaptionButton button);
    VQK_State GetButtonState(VQK_CaptionButton button) const { return buttons_[button].state(); }
    // Lights what has this hit code; while a button is held, only that one.
    void ShowMouse(int hit_code, std::optional<VQK_CaptionButton> held);

private:
    bool HasButton(VQK_CaptionButton button) const;

    platform::WindowHandle window_;
    VQK_WindowSkin skin_;
    VQK_Borders borders_;
    bool active_ = true;
    std::vector<VQK_StateImageSet> buttons_;
    VQK_TextLeaf caption_;
    std::optional<VQK_FrameSkin> background_;
    std::optional<VQK_FrameSkin> border_;
    VWDX_Node front_;
    VWDX_Node back_;
};

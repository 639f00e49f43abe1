// The base of the program's frames: a skinned top-level window with a menu bar of its own. It has
// the program's look unless BuildSkins changes `skin_`.
#pragma once

#include "albumist/toolkit/top_window.h"

class VQK_MenuBar;

// The hit code of a title of the menu bar.
constexpr int VQK_HTMENUBAR = 100;

// A table without the keys that edit a text: Ctrl with A, C, V, X, Z or Insert, Shift with Insert.
// Where nothing was typed yet there is nothing to undo, and that key can stay.
platform::AcceleratorTable VQK_FilterEditAccelerators(const platform::AcceleratorTable& table,
                                                      bool keep_undo = false);

class VQK_FrameWnd : public VQK_TopWindow<platform::CFrameWnd> {
public:
    static constexpr std::string_view class_name = "VQK_FrameWnd";

    VQK_FrameWnd();
    ~VQK_FrameWnd() override;
    const platform::RuntimeClass& GetRuntimeClass() const override;

    // While a person types into a field, the keys that edit are the field's.
    platform::AcceleratorTable GetDefaultAccelerator() override;

    // Both on the screen.
    int HitTestMenuBar(Point point) const; // -1 for no title.
    platform::Rect GetMenuBarCell(int item) const;
    // Opens a menu of the bar, and those that the person slides on to. Returns when all are closed.
    void TrackMenuBarPopup(int item);

protected:
    virtual void BuildSkins() {}

    VQK_Borders GetBorders() const override;
    int HitInside(Point point) const override;
    void PlaceDecoration() override;
    void ShowMouse(int hit_code, Point on_screen) override;

    const platform::MessageMap& GetMessageMap() const override;
    int OnCreate(platform::CreateStruct& creation);
    void OnSize(uint32_t kind, int width, int height);
    void OnNcPaint(platform::WParam region, platform::LParam);
    void OnNcLButtonDown(int hit_code, Point point);
    platform::LResult OnGetObject(platform::WParam, platform::LParam object);
    void OnInitMenuPopup(platform::MenuHandle menu, int position);

private:
    void LayoutMenuBar();

    std::unique_ptr<VQK_MenuBar> menu_bar_;
    bool menu_open_ = false;
    platform::AcceleratorTable keys_while_typing_, keys_before_typing_;
};

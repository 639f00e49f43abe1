// Skinned menus. The system layer still opens a menu, follows mouse and keys and sends the command;
// for as long as a menu is open its items are owner-drawn, and a VQK_MenuWnd draws them.
#pragma once

#include <memory>
#include <vector>

#include "albumist/toolkit/menu_skin.h"
#include "platform/classes/menu_object.h"

class VQK_MenuWnd;

// One opening of one menu. At its end every item has its text and flags back.
class VQK_Menu : public platform::CMenu {
public:
    VQK_Menu();
    ~VQK_Menu() override;

    void Prepare(platform::MenuHandle menu, const VQK_MenuSkin& skin);
    void MeasureItem(platform::MeasureItem& item) override;
    void DrawItem(platform::DrawItem& item) override;
    // The answer to WM_MENUCHAR: the first item that can be chosen and has this very mnemonic.
    platform::LResult OnMenuChar(char32_t character) const;

private:
    static platform::WindowHandle FindPopupWindow();

    VQK_MenuSkin skin_;
    std::vector<platform::MenuEntry> items_; // As they were.
    std::unique_ptr<VQK_MenuWnd> popup_;
};

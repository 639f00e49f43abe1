// A menu as an object, which can draw the menu's items itself.
#pragma once

#include "platform/classes/object.h"
#include "platform/dialogs/menu.h"
#include "platform/windows/message_records.h"

namespace platform {

class CMenu : public CObject {
public:
    static constexpr std::string_view class_name = "CMenu";

    CMenu() = default;
    ~CMenu() override { Detach(); }
    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CMenu>(); }

    operator MenuHandle() const { return menu_; }

    // Makes this the object of a menu. The menu itself stays its owner's.
    bool Attach(MenuHandle menu);
    MenuHandle Detach();
    static CMenu* FromHandle(MenuHandle menu); // Null when it has none.

    // Of owner-drawn items.
    virtual void MeasureItem(platform::MeasureItem&) {}
    virtual void DrawItem(platform::DrawItem&) {}

    // Lets the object of the menu answer its owner's WM_MEASUREITEM or WM_DRAWITEM. False when
    // there is none.
    static bool AnswerOwnerDraw(uint32_t message, LParam lparam);

private:
    MenuHandle menu_ = 0;
};

// The menu, or the one below it, that holds an item directly; for items that open a menu its handle
// is the id. 0 without one.
MenuHandle FindMenuOwning(MenuHandle menu, uint32_t id);

} // namespace platform

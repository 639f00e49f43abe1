// The window behind both kinds of list boxes.
#pragma once

#include "platform/controls/control.h"
#include "platform/controls/list_items.h"
#include "platform/controls/typed_start.h"

namespace platform {

class ListBox : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

protected:
    // Who measures and draws the items, and in whose name they are asked.
    struct Owner {
        WindowHandle asked = 0;
        WindowHandle control = 0;
        uint32_t type = 0; // OwnerDrawType
    };
    virtual Owner GetOwner() const;
    virtual BrushHandle AskListColours(DeviceContext& context) const;

    const ListItems& items() const { return items_; }
    int current() const { return current_; }
    int ItemAt(int y) const; // -1 below the last one.
    // Selects an item as a person does, without telling anybody.
    void MoveCurrent(int index);

private:
    bool IsOwnerDrawn() const;
    bool HasTexts() const;
    bool HasSeveral() const;

    std::optional<LResult> HandleItems(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleSelection(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleInput(uint32_t message, WParam wparam, LParam lparam);

    void Create();
    int Insert(int index, LParam text);
    int Remove(int index);
    void Reset();
    void TellDeleted(int index) const;
    int AskHeight(int index, uintptr_t data) const;

    int HeightOf(int index) const;
    Rect PlaceOf(int index) const; // Far outside for an item that is far away.
    int LastTop() const;           // The top item when the list is scrolled to its end.
    int PageSize() const;
    void SetTop(int index);
    void ShowItem(int index);
    void UpdateScrollBar();
    void Scroll(WParam wparam);

    int CountSelected() const;
    bool SelectCurrent(int index);
    void SelectOnly(int first, int last);
    void TellChoice();

    void Press(Point point, uint32_t keys);
    void Drag(Point point);
    void Release();
    bool PressKey(uint32_t key);
    void FindTyped();
    void MoveFocus(int index, bool extend);

    // Shows changed items: at once through their owner, and with the next WM_PAINT.
    void Changed(int first, int last, uint32_t action);
    void Contents();
    void DrawOne(DeviceContext& context, int index, uint32_t action) const;
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void FocusChanged(bool focused) override;
    void FontChanged() override;
    void EnableChanged() override;

    ListItems items_;
    int current_ = -1; // The selected item, or of several the one with the focus.
    int anchor_ = 0;   // Where a selection with Shift begins.
    int top_ = 0;
    int item_height_ = 0;
    TypedStart typed_;
    bool redraw_ = true;
    bool pressed_ = false;
};

} // namespace platform

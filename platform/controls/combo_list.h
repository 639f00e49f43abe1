// The list that a combo box opens. It tells its combo box by WM_COMMAND: LBN_SELCHANGE when an item
// was chosen, LBN_SELCANCEL when the list is to close without a choice.
#pragma once

#include "platform/controls/list_box_window.h"

namespace platform {

class ComboList : public ListBox {
public:
    using ListBox::ListBox;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

protected:
    Owner GetOwner() const override;
    BrushHandle AskListColours(DeviceContext& context) const override;

private:
    void Tell(int notice) const;
    void Press(Point point);
    void UseScrollBar(Point on_screen);
    void Release(Point point);

    WindowHandle combo_ = 0;
    bool pressed_outside_items_ = false; // Until the button goes up.
    bool scrolling_ = false;
};

} // namespace platform

// A list of rows that is a child window: what the list box and the check list have in common.
#pragma once

#include "albumist/toolkit/lists/row_list.h"
#include "albumist/toolkit/scene/child_window.h"

template <class Base>
class VQK_RowListWindow : public VQK_ChildWindow<Base>, public VQK_RowList {
protected:
    void Relayout() override { LayOutRows(); }
    void BeforeDraw() override { LayOutRowsIfDue(); }
    platform::Rect GetListRect() const override { return this->RectInParent(); }

    platform::LResult WindowProc(uint32_t message, platform::WParam wparam,
                                 platform::LParam lparam) override {
        return HandleRows(message, wparam, lparam, [&] {
            return VQK_ChildWindow<Base>::WindowProc(message, wparam, lparam);
        });
    }
};

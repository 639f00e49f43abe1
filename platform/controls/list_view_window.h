// The window of a list view. Its parts stand in files of their own: list_view.cpp has the items and
// their states, list_view_layout.cpp where everything is, list_view_input.cpp the mouse and the
// keyboard, list_view_paint.cpp the drawing.
#pragma once

#include "platform/controls/list_view.h"
#include "platform/controls/typed_start.h"

namespace platform {

class ListView : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    struct Item {
        std::vector<std::optional<std::string>> texts; // By column; nothing: ask the parent.
        bool asks_for_columns = false; // The texts behind the first were left open with it.
        int image = I_IMAGENONE;
        uint32_t state = 0;
        LParam data = 0;
    };

    int count() const { return static_cast<int>(items_.size()); }
    bool HasItem(int index) const { return index >= 0 && index < count(); }
    Item& At(int index) { return *items_[static_cast<size_t>(index)]; }
    const Item& At(int index) const { return *items_[static_cast<size_t>(index)]; }
    bool IsReport() const { return (style() & 3) == LVS_REPORT; }
    bool IsSelected(int index) const { return At(index).state & LVIS_SELECTED; }
    bool HasSeveral() const { return !Has(LVS_SINGLESEL); }

    // ---- Items
    std::optional<LResult> HandleItems(uint32_t message, WParam wparam, LParam lparam);
    std::optional<LResult> HandleColumns(uint32_t message, WParam wparam, LParam lparam);
    int Insert(const ListViewItem& item);
    bool Get(ListViewItem& item);
    void DeleteAll();
    void Sort(const ListViewCompare& compare);
    std::string TextOf(int index, int column);
    int ImageOf(int index);
    void Ask(int index, ListViewDisplayInfo& info);
    void SetState(int index, uint32_t state, uint32_t mask);
    void SetFocused(int index);
    void SelectOnly(int first, int last);
    LResult Tell(uint32_t code, int index, Point point = {}, int column = 0);

    // ---- Places, in the client area
    void Arrange();
    void UpdateScrollBars();
    int HeaderHeight() const;
    Rect View() const; // Without the header.
    Size CellSize() const;
    int PerRow() const;
    int TotalWidth() const;
    Rect CellOf(int index) const;
    Rect PartOf(int index, int part);
    Rect ColumnOf(int index, int column) const;
    int ItemAt(Point point) const;
    std::pair<int, int> ItemsIn(const Rect& rect) const; // The first one and the one behind.
    void ShowItem(int index);
    void ScrollTo(int left, int top);
    void Scroll(int bar, WParam wparam);
    void RedrawItem(int index);

    // ---- Input
    std::optional<LResult> HandleInput(uint32_t message, WParam wparam, LParam lparam);
    void Press(Point point, uint32_t keys);
    void Move(Point point);
    void Release();
    void PressRight(Point point);
    bool PressKey(uint32_t key);
    void MoveFocus(int index);
    void FindTyped();
    void SetHot(int index);
    void RelayToTip(uint32_t message, WParam wparam, LParam lparam);
    std::string TipText();

    // ---- Drawing
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void FocusChanged(bool) override { Redraw(); }
    void FontChanged() override;
    void PaintItem(DeviceContext& context, int index);
    void PaintRow(DeviceContext& context, int index);
    void PaintIcon(DeviceContext& context, int index);
    void PaintImage(DeviceContext& context, int index, Point corner, const ImageList& list);

    std::vector<std::unique_ptr<Item>> items_;
    ImageListHandle images_[2]; // LVSIL_
    WindowHandle header_ = 0;
    WindowHandle tip_ = 0;
    uint32_t extended_ = 0;
    bool arranged_as_report_ = false;

    int top_ = 0; // Scrolled by, in pixels.
    int left_ = 0;
    int focused_ = -1;
    int anchor_ = 0; // Where a selection with Shift begins.
    int hot_ = -1;
    TypedStart typed_;

    int pressed_ = -1;
    Point pressed_at_;
    bool change_at_release_ = false; // The press was on a selected item, which may be dragged.
    bool with_control_ = false;
};

} // namespace platform

// The skin of a plain list box, which goes on keeping the texts, the selection and the top row.
// This class follows it, works the scroll bar in whole rows, and asks the class that derives from
// it to show the rows in sight: the list box, the check list and the list of a combo box.
#pragma once

#include <functional>
#include <span>
#include <string>

#include "albumist/toolkit/lists/list_pane.h"
#include "platform/draw/font.h"

struct VQK_Row {
    int index = 0;
    platform::Rect rect; // From the corner of the list's area.
    std::string text;
};

// The arithmetic of a bar that scrolls by rows.
struct VQK_RowScale {
    int count = 0;
    int visible = 0; // Whole rows.
    int track = 0;

    int ThumbLength() const;
    int ThumbOffset(int top) const;
    // The top row for a thumb that was dragged there; none when the thumb has no room to move.
    std::optional<int> TopFor(int thumb_offset, bool round_up) const;
};

// Ascent and descent of a font together.
double VQK_LineHeight(const VWDX_Display& display, platform::FontHandle font);
// Of a row with one line of text.
int VQK_TextRowHeight(const VWDX_Display& display, platform::FontHandle font);

class VQK_RowList : public VQK_Scrolled {
public:
    virtual ~VQK_RowList() = default;
    const VQK_ScrollBar& GetScrollBar() { return pane_->bar(); }

protected:
    void InitRows(VQK_Control& control, const VQK_FrameIds& frame_ids,
                  const VQK_ScrollBarIds& bar_ids, int margin);
    void FollowList(platform::WindowHandle list);
    // Around the window's own handling of each message.
    platform::LResult HandleRows(uint32_t message, platform::WParam wparam, platform::LParam lparam,
                                 const std::function<platform::LResult()>& handle);
    void LayOutRows();
    void LayOutRowsLater();
    void LayOutRowsIfDue();
    VQK_ListPane& pane() { return *pane_; }

    virtual platform::Rect GetListRect() const = 0; // In the coordinates of the nodes.
    virtual void ShowRows(std::span<const VQK_Row> rows) = 0;
    virtual VQK_State GetBarState() const { return VQK_NORMAL; } // While there is a bar.
    virtual void OnRowInserted(int /*index*/) {}
    virtual void OnRowsRemoved(int /*first*/, int /*count*/) {}

private:
    bool IsDropDown() const;
    std::vector<VQK_Row> RowsInSight() const;
    void NoteChange(uint32_t message, platform::WParam wparam, platform::LResult result,
                    int count_before);

    platform::Point FromScreen(platform::Point point) const;
    int HitPart(platform::Point on_screen);
    void FollowMouse(uint32_t message, platform::LParam lparam);
    int GetBarPosition(VQK_Axis axis) const override;
    void StepBar(VQK_Axis axis, VQK_ScrollPart part) override;
    void DragBar(VQK_Axis axis, int start, int distance) override;
    void ScrollTo(int top);

    VQK_Control* control_ = nullptr;
    std::optional<VQK_ListPane> pane_;
    int margin_ = 0;
    platform::WindowHandle list_ = 0;
    VQK_RowScale scale_;
};

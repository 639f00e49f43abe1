// A view of something larger than its window, in pixels.
#pragma once

#include "platform/classes/view.h"

namespace platform {

class CScrollView : public CView {
public:
    static constexpr std::string_view class_name = "CScrollView";

    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CScrollView>(); }

    // How large the whole is, and how far a page and a line go. Where a page or a line is 0 it
    // becomes a tenth of the whole or of the page.
    void SetScrollSizes(Size total, Size page = {}, Size line = {});
    Point GetScrollPosition() const;

    // One step of a bar: the low byte of `code` is for the horizontal one, the high byte for the
    // vertical one, and 0xFF means that a bar stays. Without `do_scroll` the numbers change and the
    // window is painted anew. True when anything moved.
    bool OnScroll(uint32_t code, int position, bool do_scroll = true) override;
    bool OnScrollBy(Size by, bool do_scroll = true) override;

protected:
    // Shows the bars that are needed for the size of the window and keeps the position inside.
    virtual void UpdateBars();
    // Whatever is drawn moves with the position; a view that moves its contents itself overrides
    // it.
    virtual void ScrollContents(Size by);

    void OnPrepareDC(DeviceContext& context) override;
    const MessageMap& GetMessageMap() const override;
    void OnSize(uint32_t kind, int width, int height);
    void OnHScroll(uint32_t code, int position, WindowHandle bar);
    void OnVScroll(uint32_t code, int position, WindowHandle bar);
    bool OnMouseWheel(uint32_t keys, int turn, Point point);

    Size total_;
    Size page_;
    Size line_;

private:
    void SetPosition(int bar, int position);
    bool updating_ = false;
};

} // namespace platform

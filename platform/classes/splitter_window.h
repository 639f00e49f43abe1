// A window in rows and columns of views, with bars between them that can be dragged.
#pragma once

#include "platform/classes/document_template.h"
#include "platform/classes/window_object.h"

namespace platform {

class CSplitterWnd : public CWnd {
public:
    static constexpr std::string_view class_name = "CSplitterWnd";

    const RuntimeClass& GetRuntimeClass() const override { return RuntimeClassOf<CSplitterWnd>(); }

    // All panes get their views by CreateView before the splitter is shown.
    virtual bool CreateStatic(WindowHandle parent, int rows, int columns,
                              uint32_t style = WS_CHILD | WS_VISIBLE, uintptr_t id = 59648);
    bool CreateView(int row, int column, const RuntimeClass& view, Size size,
                    const CCreateContext* context);
    WindowHandle GetPane(int row, int column) const;

    // A row takes `ideal` as long as there is room, the last one what is left; one that would get
    // less than `minimum` vanishes.
    void SetRowInfo(int row, int ideal, int minimum);
    struct Track {
        int ideal = 0;
        int minimum = 0;
        int current = 0;
    };
    const Track& GetRowInfo(int row) const { return rows_[static_cast<size_t>(row)]; }

    virtual void RecalcLayout();

protected:
    enum class SplitPart { box, bar, intersection, border };
    // Also called after each layout, without a context: the part has a new place.
    virtual void OnDrawSplitter(DeviceContext* context, SplitPart part, const Rect& rect);

    const MessageMap& GetMessageMap() const override;
    void OnPaint();
    void OnSize(uint32_t kind, int width, int height);
    void OnLButtonDown(uint32_t keys, Point point);
    void OnMouseMove(uint32_t keys, Point point);
    void OnLButtonUp(uint32_t keys, Point point);
    bool OnSetCursor(WindowHandle under, int hit_code, uint32_t message);
    bool OnMouseWheel(uint32_t keys, int turn, Point point);

    int bar_width_ = 6; // Between two panes.
    int border_ = 1;    // Around all of them.

private:
    void DrawParts(DeviceContext* context);
    struct Bar {
        bool between_rows = false;
        size_t index = 0; // Of the row or column before it.
        Rect place;
    };
    std::vector<Bar> Bars() const;
    const Bar* BarAt(const std::vector<Bar>& bars, Point point) const;

    std::vector<Track> rows_;
    std::vector<Track> columns_;
    std::optional<Bar> dragged_;
    int grabbed_ = 0; // How far the pointer is from the edge that moves.
};

} // namespace platform

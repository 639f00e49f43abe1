// The main window's two rows: the large view above the page row, which keeps its height while the
// window is resized.
#pragma once

#include "albumist/toolkit/splitter.h"

class AB_SplitterWnd : public VQK_SplitterWnd {
public:
    enum Row { main_row, page_row };

    void RecalcLayout() override;
    // What the large view leaves free: a page row of this height, the bar and the borders.
    int SpanOfPageRow(int height) const { return height + bar_width_ + 2 * border_; }

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    void OnSize(uint32_t kind, int width, int height);

    int last_height_ = 0;
    int bottom_span_ = 0;
    bool measures_ = true; // Not after a resizing, which may squeeze the page row for a while.
};

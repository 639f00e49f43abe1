#include "albumist/shell/frame/splitter.h"

const platform::MessageMap& AB_SplitterWnd::GetMessageMap() const {
    static constexpr platform::MessageEntry entries[] = {
        platform::OnMessage<platform::WM_SIZE, &AB_SplitterWnd::OnSize>(),
    };
    static const platform::MessageMap map = {entries, &VQK_SplitterWnd::GetMessageMap()};
    return map;
}

void AB_SplitterWnd::RecalcLayout() {
    VQK_SplitterWnd::RecalcLayout();
    if (std::exchange(measures_, true))
        bottom_span_ = SpanOfPageRow(GetRowInfo(page_row).current);
}

void AB_SplitterWnd::OnSize(uint32_t kind, int width, int height) {
    if (kind != platform::SIZE_MINIMIZED && width > 0 && height > 0) {
        if (last_height_ > 0) {
            SetRowInfo(main_row, std::max(0, height - bottom_span_), 0);
            SetRowInfo(page_row, bottom_span_, 0);
            measures_ = false;
        }
        last_height_ = height;
    }
    VQK_SplitterWnd::OnSize(kind, width, height);
}

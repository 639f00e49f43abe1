#include "platform/controls/progress_bar.h"

#include <utility>

#include "platform/controls/control.h"
#include "platform/controls/theme.h"

namespace platform {
namespace {

class ProgressBar : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    LResult SetRange(int minimum, int maximum);
    int SetPosition(int position);
    void Paint() override;

    int minimum_ = 0;
    int maximum_ = 100;
    int position_ = 0;
};

LResult ProgressBar::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case PBM_SETRANGE:
        return SetRange(LowWord(static_cast<uintptr_t>(lparam)),
                        HighWord(static_cast<uintptr_t>(lparam)));
    case PBM_SETRANGE32:
        return SetRange(static_cast<int>(wparam), static_cast<int>(lparam));
    case PBM_SETPOS:
        return SetPosition(static_cast<int>(wparam));
    case PBM_GETPOS:
        return position_;
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

LResult ProgressBar::SetRange(int minimum, int maximum) {
    const LResult old = MakeLong(minimum_, maximum_);
    minimum_ = minimum;
    maximum_ = std::max(minimum, maximum);
    position_ = std::clamp(position_, minimum_, maximum_);
    Redraw();
    return old;
}

int ProgressBar::SetPosition(int position) {
    const int old = std::exchange(position_, std::clamp(position, minimum_, maximum_));
    if (old != position_) {
        Redraw();
        UpdateWindow(window()); // Whoever works may not fetch messages for a while.
    }
    return old;
}

void ProgressBar::Paint() {
    const PaintStruct paint = BeginPaint(window());
    if (!paint.context)
        return;
    const Theme& theme = GetTheme();
    const Rect all = client();
    paint.context->FillRect(all, theme.field);
    paint.context->FrameRect(all, CreateSolidBrush(theme.line));
    Rect done = Inflate(all, -2, -2);
    const int64_t range = std::max<int64_t>(int64_t{maximum_} - minimum_, 1);
    const int64_t part = int64_t{position_} - minimum_;
    if (Has(PBS_VERTICAL))
        done.top = done.bottom - static_cast<int>(done.height() * part / range);
    else
        done.right = done.left + static_cast<int>(done.width() * part / range);
    paint.context->FillRect(done, theme.accent);
}

} // namespace

void RegisterProgressBar() {
    RegisterControl<ProgressBar>("msctls_progress32");
}

} // namespace platform

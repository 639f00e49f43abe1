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
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;

    int minimum_ = 0;
    int maximum_ = 100;
    int position_ = 0;
};

LResult ProgressBar::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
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

void ProgressBar::Describe(Accessible& object) {
    object.role = AccessibleRole::progress;
    object.range = {minimum_, maximum_, position_};
}

void ProgressBar::Paint(DeviceContext& context) {
    constexpr int thickness = 8;
    const auto draw_rod = [&](const Rect& rect, Colour colour) {
        context.SelectPen({.kind = Pen::none});
        context.SelectBrush(CreateSolidBrush(colour));
        context.RoundRect(rect, thickness, thickness);
    };
    const Rect all = client();
    context.FillRect(all, AskColours(WM_CTLCOLORSTATIC, context));
    Rect rod = Inflate(all, 0, -std::max(all.height() - thickness, 0) / 2);
    draw_rod(rod, GetTheme().faint_line);
    const int64_t range = std::max<int64_t>(int64_t{maximum_} - minimum_, 1);
    const int64_t part = int64_t{position_} - minimum_;
    rod.right = rod.left + static_cast<int>(rod.width() * part / range);
    draw_rod(rod, GetTheme().accent);
}

} // namespace

void RegisterProgressBar() {
    RegisterControl<ProgressBar>("msctls_progress32");
}

} // namespace platform

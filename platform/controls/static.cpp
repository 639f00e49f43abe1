#include "platform/controls/static.h"

#include "platform/controls/control.h"
#include "platform/controls/theme.h"

namespace platform {
namespace {

class Static : public Control {
public:
    using Control::Control;
    LResult Handle(uint32_t message, WParam wparam, LParam lparam) override;

private:
    uint32_t kind() const { return style() & SS_TYPEMASK; }
    void SetIcon(const IconHandle* icon);
    void Describe(Accessible& object) override;
    void Paint(DeviceContext& context) override;
    void PaintIcon(DeviceContext& context) const;
    void PaintText(DeviceContext& context) const;

    IconHandle icon_;
};

LResult Static::Handle(uint32_t message, WParam wparam, LParam lparam) {
    switch (message) {
    case STM_SETICON:
        SetIcon(reinterpret_cast<const IconHandle*>(wparam));
        return 0;
    case WM_NCHITTEST:
        return Has(SS_NOTIFY) ? Default(message, wparam, lparam) : HTTRANSPARENT;
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_LBUTTONDOWN:
        return Command(STN_CLICKED);
    case WM_LBUTTONDBLCLK:
        return Command(STN_DBLCLK);
    default:
        return Control::Handle(message, wparam, lparam);
    }
}

void Static::SetIcon(const IconHandle* icon) {
    icon_ = icon ? *icon : nullptr;
    if (icon_ && !Has(SS_CENTERIMAGE)) {
        const Size size = icon_->size();
        SetWindowPos(window(), 0, 0, 0, size.width, size.height,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    Redraw();
}

void Static::Describe(Accessible& object) {
    if (Has(SS_NOPREFIX))
        object.name = GetWindowText(window());
    object.role = object.name.empty() ? AccessibleRole::picture : AccessibleRole::label;
}

void Static::Paint(DeviceContext& context) {
    context.FillRect(client(), AskColours(WM_CTLCOLORSTATIC, context));
    context.SelectFont(font());
    if (kind() == SS_ICON)
        PaintIcon(context);
    else
        PaintText(context);
}

void Static::PaintIcon(DeviceContext& context) const {
    if (!icon_)
        return;
    const Size size = icon_->size();
    const Rect all = client();
    const Point corner = Has(SS_CENTERIMAGE) ? Point{(all.width() - size.width) / 2,
                                                     (all.height() - size.height) / 2}
                                             : Point();
    context.DrawIcon(corner, *icon_);
}

void Static::PaintText(DeviceContext& context) const {
    uint32_t flags = kind() == SS_CENTER ? DT_CENTER : kind() == SS_RIGHT ? DT_RIGHT : DT_LEFT;
    if (Has(SS_CENTERIMAGE))
        flags |= DT_SINGLELINE | DT_VCENTER;
    else if (kind() != SS_LEFTNOWORDWRAP)
        flags |= DT_WORDBREAK;
    if (Has(SS_NOPREFIX))
        flags |= DT_NOPREFIX;
    if (!IsEnabled())
        context.SetTextColor(GetTheme().grey_text);
    context.SetTransparent(true);
    context.DrawText(GetWindowText(window()), client(), flags | DT_EXPANDTABS);
}

} // namespace

void RegisterStatic() {
    RegisterControl<Static>("Static");
}

} // namespace platform
